import { gunzipSync } from "node:zlib";
import type { Exchange } from "../exchange";
import type { StoredFile } from "./storedFiles";

/**
 * Answers with a file's bytes. Strangers wrote them, so the browser has to treat them as the type that they claim to
 * be, and may not run a script in a file that is opened by its address.
 */
export function answerBytes({ request, response }: Exchange, name: string, file: StoredFile, stored: Uint8Array): void {
  const { contentType, cacheControl, contentDisposition, contentLanguage } = file.headers;
  const takesPacked = /\bgzip\b/.test(String(request.headers["accept-encoding"]));
  const bytes = takesPacked ? stored : unpackBytes(file, stored);
  const contentEncoding = bytes === stored ? file.headers.contentEncoding : undefined;
  const fileName = encodeURIComponent(name.slice(name.lastIndexOf("/") + 1));
  response.setHeader("Content-Type", contentType ?? "application/octet-stream");
  response.setHeader("Content-Disposition", contentDisposition ?? `inline; filename*=utf-8''${fileName}`);
  response.setHeader("Cache-Control", cacheControl ?? "private, max-age=0");
  if (contentEncoding) response.setHeader("Content-Encoding", contentEncoding);
  if (contentLanguage) response.setHeader("Content-Language", contentLanguage);
  response.setHeader("X-Content-Type-Options", "nosniff");
  response.setHeader("Content-Security-Policy", "script-src 'none'");
  response.setHeader("Accept-Ranges", "bytes");

  const range = readRange(request.headers.range, bytes.length);
  if (!range) {
    response.writeHead(200, { "Content-Length": bytes.length }).end(bytes);
  } else if (range.start > range.end) {
    response.writeHead(416, { "Content-Range": `bytes */${bytes.length}` }).end();
  } else {
    const part = bytes.subarray(range.start, range.end + 1);
    const contentRange = `bytes ${range.start}-${range.end}/${bytes.length}`;
    response.writeHead(206, { "Content-Range": contentRange, "Content-Length": part.length }).end(part);
  }
}

/** Returns the content of a file, unpacked if it was uploaded compressed. */
export function unpackBytes({ headers }: StoredFile, bytes: Uint8Array): Uint8Array {
  return headers.contentEncoding === "gzip" ? gunzipSync(bytes) : bytes;
}

/** Reads "bytes=0-99", "bytes=100-" or "bytes=-100". Any other header gets the whole file, which is always allowed. */
function readRange(header: string | undefined, size: number): { start: number; end: number } | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (size === 0 || (!first && !last)) return undefined;
  if (!first) return { start: Math.max(0, size - Number(last)), end: size - 1 };
  return { start: Number(first), end: Math.min(last ? Number(last) : size - 1, size - 1) };
}
