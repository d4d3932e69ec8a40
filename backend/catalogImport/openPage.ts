import { type ErrorStatus, ServiceError } from "../errors";
import { type FetchFailure, type FetchFailureReason, fetchPublicFile } from "./fetchPublicFile";
import { readPage, type WebPage } from "./readPage";

/** Opens a page. If that fails, the error's message is meant for people. */
export type OpenPage = (address: string) => Promise<WebPage>;

const MAX_PAGE_BYTES = 5 * 1_024 * 1_024;
const PAGE_LIMIT_MS = 15_000;

export interface PageOpening {
  localSites: readonly string[];
  signal: AbortSignal;
  /** Called when the site didn't answer and is asked once more. */
  onRetry(): void;
}

export const createPageOpener =
  ({ localSites, signal, onRetry }: PageOpening): OpenPage =>
  async (address) => {
    const fetchOnce = () =>
      fetchPublicFile(address, {
        accept: "text/html,application/xhtml+xml",
        maxBytes: MAX_PAGE_BYTES,
        keepsBeginning: true,
        limitMs: PAGE_LIMIT_MS,
        localSites,
        signal,
      });
    const file = await fetchOnce()
      .catch((failure: FetchFailure) => {
        if (signal.aborted || !MAY_PASS.test(failure.reason)) throw failure;
        onRetry();
        return fetchOnce();
      })
      .catch((failure: FetchFailure) => {
        throw describeFailure(failure);
      });
    if (!/html/i.test(file.contentType)) throw new ServiceError("FAILED_PRECONDITION", NO_PAGE);
    return readPage(decodePage(file.body, file.contentType), file.url);
  };

const MAY_PASS = /^(network|timeout|http-(408|425|429|5\d\d))$/;

const NO_PAGE = "Este enlace no abre una página web. Usa el enlace del catálogo o de una categoría.";

function describeFailure(failure: FetchFailure): ServiceError {
  const [status, message] = chooseMessage(failure.reason);
  return new ServiceError(status, message, { reason: failure.reason });
}

function chooseMessage(reason: FetchFailureReason): [status: ErrorStatus, message: string] {
  if (reason === "private") return ["FAILED_PRECONDITION", "Quorvi solo puede leer páginas públicas de internet."];
  if (/^http-(401|403)$/.test(reason)) return ["FAILED_PRECONDITION", "Esta página no permite que Quorvi la lea."];
  if (/^http-(404|410)$/.test(reason)) return ["FAILED_PRECONDITION", "Esta página ya no existe. Revisa el enlace."];
  if (reason === "redirects")
    return ["FAILED_PRECONDITION", "Este enlace no lleva a ninguna página. Revisa el enlace."];
  return ["UNAVAILABLE", "La página no respondió. Revisa el enlace o intenta nuevamente en unos minutos."];
}

/** Decodes a page. Older shops don't use UTF-8, and name their encoding in the response or in the page's head. */
function decodePage(body: Buffer, contentType: string): string {
  const head = body.subarray(0, 2_048).toString("latin1");
  const [, charset = "utf-8"] =
    /charset\s*=\s*["']?([\w-]+)/i.exec(contentType) ?? /charset\s*=\s*["']?([\w-]+)/i.exec(head) ?? [];
  try {
    return new TextDecoder(charset).decode(body);
  } catch {
    return body.toString("utf8");
  }
}
