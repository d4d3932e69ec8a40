import { toText } from "../../core/rules/text";
import { keepBegunRequest, takeBegunRequest } from "../../core/runtime/begunRequests";
import { limitSilence, readParts } from "../../core/runtime/silenceLimit";

export interface SnapshotRequestOptions {
  /** How long nothing may come of a file. On a slow line a large one takes as long as it takes. */
  silenceLimitMs?: number;
  cacheMode?: string;
  fetch?: typeof globalThis.fetch;
}

export type FetchedSnapshotFile = { ok: true; status: "loaded"; json: unknown; url: string } | FailedSnapshotFile;

export interface FailedSnapshotFile {
  ok: false;
  status: "missing" | "http-error" | "invalid-json" | "timeout" | "error";
  /** 0 without an answer. */
  httpStatus: number;
  error: string;
  url: string;
}

const CACHE_MODES: readonly string[] = ["default", "no-cache", "reload", "no-store", "force-cache", "only-if-cached"];

/** A phone that loads a page's code over the same slow line lets a file wait. */
export const BUYERS_SILENCE_LIMIT_MS = 8_000;

/** Whoever reads this file next finds it on its way, or here already. */
export function beginSnapshotFile(url: string): Promise<FetchedSnapshotFile> {
  const file = requestFile(url, { silenceLimitMs: BUYERS_SILENCE_LIMIT_MS });
  keepBegunRequest(url, file);
  return file;
}

/** Never fails: each failure is an outcome with its name. */
export async function fetchSnapshotJson(url: string, options?: SnapshotRequestOptions): Promise<FetchedSnapshotFile> {
  const begun = takeBegunRequest<FetchedSnapshotFile>(url);
  // Whoever knows of a newer file doesn't want what was asked for before it was there.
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
