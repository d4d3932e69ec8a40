import type { ServerResponse } from "node:http";
import { errorBody, type ServiceError, toServiceError } from "../errors";

/** Sends messages of the service to a client. */
export interface Channel {
  /** Sends one message in JSON. It reaches the client once and in order, whatever happens to connections meanwhile. */
  send(message: string): void;
  /** Tells the client why the stream ends. Afterwards nothing is sent or received. */
  fail(error: ServiceError): void;
}

/** Receives the messages of a client. An error that it throws ends the stream. */
export interface ChannelStream {
  /** `bytes` is the size of the message, as in `IncomingMessage`. */
  receive(message: Record<string, unknown>, bytes: number): void;
  /** Called when the client is gone. */
  close?(): void;
}

/** A message from a client, which numbers its messages. */
export interface IncomingMessage {
  id: number;
  message: Record<string, unknown>;
  /** The size of the message's JSON. */
  bytes: number;
}

interface BackChannel {
  response: ServerResponse;
  /** True for networks that hold an answer back until it is complete. */
  endsAfterChunk: boolean;
  length: number;
}

/** Clients consider a connection dead after 45 seconds of silence. */
const KEEP_ALIVE_MS = 25_000;
/** A client that lost its connection is back within half a minute, or opens a new session. */
const CLIENT_GONE_MS = 60_000;
/** Browsers keep the text of an answer until it ends. So a long answer is ended, and the next one continues it. */
const MAX_ANSWER_LENGTH = 4_000_000;
const MAX_CHUNK_LENGTH = 1_000_000;

/**
 * One client's stream in both directions.
 *
 *   client ─── requests with numbered messages ────▶ stream
 *   client ◀── back channel, one answer at a time ── numbered messages, kept until the client has them
 *
 * When either breaks the client tries again: what it repeats is received once, and what it missed is sent again.
 */
export class ChannelSession implements Channel {
  private stream: ChannelStream | undefined;
  private hasFailed = false;
  private nextIncomingId = 0;

  /**
   * The messages that the client may not have yet. The first `sentCount` were sent through the current back channel.
   */
  private messages: string[] = [];
  private firstMessageId = 1;
  private sentCount = 0;
  private backChannel: BackChannel | undefined;
  private isFlushing = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    openStream: (channel: Channel) => ChannelStream,
    private readonly forget: () => void,
  ) {
    this.guard(() => {
      this.stream = openStream(this);
    });
    this.restartTimer();
  }

  receive({ id, message, bytes }: IncomingMessage): void {
    if (id < this.nextIncomingId) return;
    this.nextIncomingId = id + 1;
    this.guard(() => this.stream?.receive(message, bytes));
  }

  send(message: string): void {
    if (this.hasFailed) return;
    this.messages.push(`[${this.firstMessageId + this.messages.length},[${message}]]`);
    if (this.isFlushing) return;
    // Messages that are sent in one go travel in one chunk.
    this.isFlushing = true;
    queueMicrotask(() => this.flush());
  }

  fail(error: ServiceError): void {
    this.send(JSON.stringify(errorBody(error)));
    this.hasFailed = true;
    this.closeStream();
  }

  acknowledge(messageId: number): void {
    const count = Math.min(Math.max(messageId - this.firstMessageId + 1, 0), this.messages.length);
    this.messages.splice(0, count);
    this.firstMessageId += count;
    this.sentCount = Math.max(this.sentCount - count, 0);
  }

  openBackChannel(response: ServerResponse, endsAfterChunk: boolean): void {
    this.backChannel?.response.end();
    const backChannel = { response, endsAfterChunk, length: 0 };
    this.backChannel = backChannel;
    this.sentCount = 0;
    response.once("close", () => {
      if (this.backChannel === backChannel) this.leaveBackChannel();
    });
    this.restartTimer();
    // If the answer stayed empty at first, the client would think that a proxy holds it back, and stop streaming.
    if (this.messages.length === 0 && !endsAfterChunk) this.send('"noop"');
    this.flush();
  }

  /** The answer to each request. It lets a client notice that it is waiting at a lost back channel. */
  get state(): [isOpen: number, lastMessageId: number, unacknowledgedLength: number] {
    const length = this.messages.reduce((total, message) => total + message.length, 0);
    return [this.backChannel ? 1 : 0, this.firstMessageId + this.sentCount - 1, length];
  }

  /**
   * Ends the session and tells the client. One that still listens then opens a new session at once, instead of trying
   * this one for a while.
   */
  end(): void {
    this.send('"stop"');
    this.flush();
    this.backChannel?.response.end();
    this.backChannel = undefined;
    clearTimeout(this.timer);
    this.closeStream();
    this.forget();
  }

  private flush(): void {
    this.isFlushing = false;
    while (this.backChannel && this.sentCount < this.messages.length) {
      const { backChannel } = this;
      const chunk = frame(this.takeUnsent());
      backChannel.response.write(chunk);
      backChannel.length += chunk.length;
      if (backChannel.endsAfterChunk || backChannel.length > MAX_ANSWER_LENGTH) {
        backChannel.response.end();
        this.leaveBackChannel();
      } else {
        this.restartTimer();
      }
    }
  }

  private takeUnsent(): string {
    const start = this.sentCount;
    let length = 0;
    while (this.sentCount < this.messages.length && length < MAX_CHUNK_LENGTH) {
      length += this.messages[this.sentCount]?.length ?? 0;
      this.sentCount++;
    }
    return `[${this.messages.slice(start, this.sentCount).join(",")}]`;
  }

  private leaveBackChannel(): void {
    this.backChannel = undefined;
    this.sentCount = 0;
    this.restartTimer();
  }

  private restartTimer(): void {
    clearTimeout(this.timer);
    this.timer = this.backChannel
      ? setTimeout(() => this.send('"noop"'), KEEP_ALIVE_MS)
      : setTimeout(() => this.end(), CLIENT_GONE_MS);
  }

  private guard(action: () => void): void {
    try {
      action();
    } catch (error) {
      this.fail(toServiceError(error));
    }
  }

  private closeStream(): void {
    this.stream?.close?.();
    this.stream = undefined;
  }
}

/** Puts the length before a text, counted as JavaScript counts characters. */
export function frame(text: string): string {
  return `${text.length}\n${text}`;
}
