import { toText } from "../../core/rules/text";

export interface SnapshotRequestOptions {
  /** For each file, its content included. */
  timeoutMs?: number;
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

/** Never fails: each failure is an outcome with its name. */
export async function fetchSnapshotJson(
  url: string,
  { timeoutMs = 4_500, cacheMode = "default", fetch = globalThis.fetch }: SnapshotRequestOptions = {},
): Promise<FetchedSnapshotFile> {
  const fail = (status: FailedSnapshotFile["status"], httpStatus = 0, error = ""): FailedSnapshotFile => {
    return { ok: false, status, httpStatus, error, url };
  };
  const abortion = new AbortController();
  const limit = setTimeout(() => abortion.abort(), timeoutMs);
  try {
    const cache = CACHE_MODES.includes(cacheMode) ? (cacheMode as RequestCache) : "default";
    const response = await fetch(url, { headers: { Accept: "application/json" }, cache, signal: abortion.signal });
    if (!response.ok) return fail(response.status === 404 ? "missing" : "http-error", response.status);
    const json = parseJson(await response.text());
    return json === undefined ? fail("invalid-json", response.status) : { ok: true, status: "loaded", json, url };
  } catch (error) {
    return fail(
      abortion.signal.aborted ? "timeout" : "error",
      0,
      toText(error instanceof Error ? error.message : error),
    );
  } finally {
    clearTimeout(limit);
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
