import { toText } from "../../core/rules/text";
import { keepBegunRequest, takeBegunRequest } from "../../core/runtime/begunRequests";
import { limitSilence, readParts } from "../../core/runtime/silenceLimit";

export interface SnapshotRequestOptions {
  /**
   * The longest time without any data from a file. There is no limit for the whole file, because a large one takes long
   * on a slow line.
   */
  silenceLimitMs?: number;
  cacheMode?: string;
  fetch?: typeof globalThis.fetch;
}

export type FetchedSnapshotFile = { ok: true; status: "loaded"; json: unknown; url: string } | FailedSnapshotFile;

export interface FailedSnapshotFile {
  ok: false;
  status: "missing" | "http-error" | "invalid-json" | "timeout" | "error";
  /** The status of the answer. 0 without an answer. */
  httpStatus: number;
  error: string;
  url: string;
}

const CACHE_MODES: readonly string[] = ["default", "no-cache", "reload", "no-store", "force-cache", "only-if-cached"];

/**
 * The limit for buyers' pages. It is longer, because files wait while a phone loads the page's code over the same slow
 * line.
 */
export const BUYERS_SILENCE_LIMIT_MS = 8_000;

/** Requests a file in advance. The next call that reads it takes over this request. */
export function beginSnapshotFile(url: string): Promise<FetchedSnapshotFile> {
  const file = requestFile(url, { silenceLimitMs: BUYERS_SILENCE_LIMIT_MS });
  keepBegunRequest(url, file);
  return file;
}

/** Reads a file. It never throws: each failure is a result with its own status. */
export async function fetchSnapshotJson(url: string, options?: SnapshotRequestOptions): Promise<FetchedSnapshotFile> {
  const begun = takeBegunRequest<FetchedSnapshotFile>(url);
  // A caller that knows of a newer file must not get the answer to an older request.
  return begun && options?.cacheMode !== "no-cache" ? begun : requestFile(url, options);
}

async function requestFile(
  url: string,
  { silenceLimitMs = 4_500, cacheMode = "default", fetch = globalThis.fetch }: SnapshotRequestOptions = {},
): Promise<FetchedSnapshotFile> {
  const fail = (status: FailedSnapshotFile["status"], httpStatus = 0, error = ""): FailedSnapshotFile => {
    return { ok: false, status, httpStatus, error, url };
  };
  const { signal, hear, end } = limitSilence(silenceLimitMs);
  try {
    const cache = CACHE_MODES.includes(cacheMode) ? (cacheMode as RequestCache) : "default";
    const response = await fetch(url, { headers: { Accept: "application/json" }, cache, signal });
    if (!response.ok) return fail(response.status === 404 ? "missing" : "http-error", response.status);
    const json = parseJson(await readText(response, hear));
    return json === undefined ? fail("invalid-json", response.status) : { ok: true, status: "loaded", json, url };
  } catch (error) {
    return fail(signal.aborted ? "timeout" : "error", 0, toText(error instanceof Error ? error.message : error));
  } finally {
    end();
  }
}

async function readText(response: Response, hear: () => void): Promise<string> {
  const decoder = new TextDecoder();
  let text = "";
  for await (const part of readParts(response, hear)) text += decoder.decode(part, { stream: true });
  return text + decoder.decode();
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
