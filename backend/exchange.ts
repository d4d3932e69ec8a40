import type { IncomingMessage, ServerResponse } from "node:http";
import { gzipSync } from "node:zlib";
import { errorBody, ServiceError, toServiceError } from "./errors";

/** Answers with fewer characters than this aren't compressed, since they fit into one packet anyway. */
const WORTH_PACKING = 1_400;

const MAX_BODY_BYTES = 64 * 1024 * 1024;

interface ReceivedRequest {
  /** The address of this server, as the caller knows it. */
  origin?: string;
  /** The request's body, when a server in front of this code has already read it. */
  body?: Buffer;
}

/** One HTTP request and its answer. */
export class Exchange {
  readonly url: URL;

  constructor(
    readonly request: IncomingMessage,
    readonly response: ServerResponse,
    private readonly received: ReceivedRequest = {},
  ) {
    const { origin = `http://${request.headers.host ?? "localhost"}` } = received;
    const address = `${origin}${request.url}`;
    if (!URL.canParse(address)) throw new ServiceError("INVALID_ARGUMENT", "The request has no valid address.");
    this.url = new URL(address);
  }

  get method(): string {
    return this.request.method ?? "GET";
  }

  /** The path as it was sent, not decoded: names inside it may hold escaped slashes. */
  get path(): string {
    return this.url.pathname;
  }

  header(name: string): string | undefined {
    const value = this.request.headers[name.toLowerCase()];
    return Array.isArray(value) ? value[0] : value;
  }

  async readBody(): Promise<Buffer> {
    if (this.received.body) return this.received.body;
    const chunks: Buffer[] = [];
    let size = 0;
    try {
      // By default, leaving the loop would close the connection before the refusal is sent.
      for await (const chunk of this.request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
        size += chunk.length;
        if (size > MAX_BODY_BYTES) throw new ServiceError("INVALID_ARGUMENT", "The request is larger than 64 MiB.");
        chunks.push(chunk);
      }
    } catch (error) {
      if (this.request.errored) throw new ServiceError("CANCELLED", "The client went away before it had sent all.");
      throw error;
    }
    return Buffer.concat(chunks);
  }

  async readJson(): Promise<Record<string, unknown>> {
    return parseJsonRecord((await this.readBody()).toString("utf8") || "{}");
  }

  /** Reads the fields of a form that a page has sent. */
  async readForm(): Promise<URLSearchParams> {
    return new URLSearchParams((await this.readBody()).toString("utf8"));
  }

  /** Answers with a page. Browsers don't keep it, since it may be different the next time. */
  answerPage(html: string): void {
    this.response.writeHead(200, { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-store" }).end(html);
  }

  answerJson(body: unknown, status = 200): void {
    const text = JSON.stringify(body) ?? "";
    this.response.setHeader("Content-Type", "application/json; charset=utf-8");
    const isPacked = text.length > WORTH_PACKING && /\bgzip\b/.test(this.header("Accept-Encoding") ?? "");
    if (isPacked) this.response.setHeader("Content-Encoding", "gzip");
    this.response.writeHead(status).end(isPacked ? gzipSync(text) : text);
  }
}

export function answerError(response: ServerResponse, error: unknown): void {
  const refusal = toServiceError(error);
  if (response.headersSent) {
    response.destroy();
    return;
  }
  response.writeHead(refusal.httpCode, { "Content-Type": "application/json; charset=utf-8" });
  response.end(JSON.stringify(errorBody(refusal)));
}

export function parseJsonRecord(text: string): Record<string, unknown> {
  let parsed: unknown;
  try {
    parsed = JSON.parse(text);
  } catch {
    throw new ServiceError("INVALID_ARGUMENT", "The request is not valid JSON.");
  }
  if (!isRecord(parsed)) throw new ServiceError("INVALID_ARGUMENT", "The request must be a JSON object.");
  return parsed;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** One of the four services. It throws a `ServiceError` to refuse, and answers everything else itself. */
export interface Service {
  handle(exchange: Exchange): Promise<void>;
  close?(): void;
}
