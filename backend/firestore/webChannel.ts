import { randomUUID } from "node:crypto";
import { ServiceError } from "../errors";
import { type Exchange, parseJsonRecord } from "../exchange";
import { type Channel, ChannelSession, type ChannelStream, frame, type IncomingMessage } from "./channelSession";

export type OpenStream = (authorization: string | undefined, channel: Channel) => ChannelStream;

/** The HTTP side of the streaming transport: finds the session that a request belongs to, or opens one. */
export class WebChannel {
  private readonly sessions = new Map<string, ChannelSession>();

  constructor(private readonly openStream: OpenStream) {}

  async handle(exchange: Exchange): Promise<void> {
    const form = new URLSearchParams(exchange.method === "POST" ? (await exchange.readBody()).toString("utf8") : "");
    const messages = readMessages(form);
    const query = exchange.url.searchParams;
    const id = query.get("SID") ?? "";
    exchange.response.setHeader("Content-Type", "text/plain; charset=utf-8");
    if (!id && exchange.method === "POST") {
      this.open(exchange, readInitialHeader(form, "Authorization"), messages);
      return;
    }
    const session = this.sessions.get(id);
    if (query.get("TYPE") === "terminate") {
      session?.end();
      exchange.response.end();
      return;
    }
    // The client recognises these words, and then opens a new session.
    if (!session) throw new ServiceError("INVALID_ARGUMENT", "Unknown SID");
    session.acknowledge(Number(query.get("AID")) || 0);
    if (exchange.method === "GET") {
      session.openBackChannel(exchange.response, query.get("CI") === "1");
    } else {
      for (const message of messages) session.receive(message);
      exchange.response.end(frame(JSON.stringify(session.state)));
    }
  }

  close(): void {
    for (const session of this.sessions.values()) session.end();
  }

  private open(exchange: Exchange, authorization: string | undefined, messages: IncomingMessage[]): void {
    const id = randomUUID();
    const session = new ChannelSession(
      (channel) => this.openStream(authorization ?? exchange.header("Authorization"), channel),
      () => this.sessions.delete(id),
    );
    this.sessions.set(id, session);
    for (const message of messages) session.receive(message);
    exchange.response.setHeader("X-HTTP-Session-Id", id);
    // Sends two versions of the protocol, and the milliseconds after which a silent connection is suspicious.
    exchange.response.end(frame(JSON.stringify([[0, ["c", id, "", 8, 12, 30_000]]])));
  }
}

/** "ofs=4&req0___data__={…}&req1___data__={…}" holds the messages 4 and 5. */
function readMessages(form: URLSearchParams): IncomingMessage[] {
  const offset = Number(form.get("ofs")) || 0;
  return [...form].flatMap(([name, text]): IncomingMessage[] => {
    const index = /^req(\d+)___data__$/.exec(name)?.[1];
    return index
      ? [{ id: offset + Number(index), message: parseJsonRecord(text), bytes: Buffer.byteLength(text) }]
      : [];
  });
}

/**
 * Reads a header of the first request. The client puts its headers into the body, so that the browser doesn't have to
 * ask for permission first.
 */
function readInitialHeader(form: URLSearchParams, name: string): string | undefined {
  const lines = form.get("headers")?.split("\r\n") ?? [];
  const line = lines.find((text) => text.toLowerCase().startsWith(`${name.toLowerCase()}:`));
  return line?.slice(name.length + 1).trim();
}
