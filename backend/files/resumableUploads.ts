import { randomUUID } from "node:crypto";
import { ServiceError } from "../errors";
import type { Exchange } from "../exchange";
import type { Upload } from "./storedFiles";

const MAX_FILE_BYTES = 64 * 1024 * 1024;
const UNUSED_UPLOAD_LIFETIME_MS = 60 * 60 * 1000;

interface ResumableUpload extends Upload {
  chunks: Buffer[];
  receivedSize: number;
  usedAt: number;
  /** What the client is told about the finished file. */
  resource?: object;
}

/**
 * Collects the chunks of large files until the last one has come. They are only kept in memory, so after a restart an
 * upload begins again. A client that lost an answer sends the same chunk again, so bytes that are already known are
 * skipped.
 */
export class ResumableUploads {
  private readonly uploads = new Map<string, ResumableUpload>();

  constructor(private readonly keep: (upload: Upload, bytes: Buffer) => Promise<object>) {}

  /** Starts an upload, and answers with the address that takes the chunks. */
  start(exchange: Exchange, upload: Upload): void {
    const now = Date.now();
    for (const [id, { usedAt }] of this.uploads) {
      if (now - usedAt > UNUSED_UPLOAD_LIFETIME_MS) this.uploads.delete(id);
    }
    const id = randomUUID();
    this.uploads.set(id, { ...upload, chunks: [], receivedSize: 0, usedAt: now });
    const address = new URL(exchange.url);
    address.searchParams.set("upload_id", id);
    exchange.response.setHeader("X-Goog-Upload-URL", address.href);
    exchange.response.setHeader("X-Goog-Upload-Status", "active");
    exchange.answerJson({});
  }

  async continue(exchange: Exchange, id: string): Promise<void> {
    const upload = this.uploads.get(id);
    if (!upload) throw new ServiceError("NOT_FOUND", "This upload is not known any more. Start it again.");
    upload.usedAt = Date.now();
    const commands = exchange.header("X-Goog-Upload-Command")?.split(/\s*,\s*/) ?? [];
    if (commands.includes("upload")) {
      addChunk(upload, Number(exchange.header("X-Goog-Upload-Offset")), await exchange.readBody());
    }
    if (commands.includes("finalize")) {
      upload.resource ??= await this.keep(upload, Buffer.concat(upload.chunks));
      upload.chunks = [];
    }
    if (commands.includes("cancel")) this.uploads.delete(id);

    const status = upload.resource ? "final" : commands.includes("cancel") ? "cancelled" : "active";
    exchange.response.setHeader("X-Goog-Upload-Status", status);
    exchange.response.setHeader("X-Goog-Upload-Size-Received", upload.receivedSize);
    exchange.answerJson(upload.resource ?? {});
  }
}

function addChunk(upload: ResumableUpload, offset: number, chunk: Buffer): void {
  const knownSize = upload.receivedSize - offset;
  if (!(knownSize >= 0)) {
    throw new ServiceError("INVALID_ARGUMENT", `The next byte to send is number ${upload.receivedSize}.`);
  }
  const news = chunk.subarray(knownSize);
  if (upload.receivedSize + news.length > MAX_FILE_BYTES) {
    throw new ServiceError("INVALID_ARGUMENT", "The file is larger than 64 MiB.");
  }
  upload.chunks.push(news);
  upload.receivedSize += news.length;
}
