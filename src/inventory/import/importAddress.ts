import { toText } from "../../core/rules/text";
import { collapseText } from "./importText";

/**
 * Returns the address of a page that anybody may read, or an empty text. People may type it without a scheme, as in
 * "mitienda.co/menu".
 */
export function normalizeImportUrl(typed: unknown): string {
  const address = toText(typed).trim();
  const url = address ? readUrl(addScheme(address)) : undefined;
  if (!url || !/^https?:$/.test(url.protocol) || !url.hostname || url.username || url.password) return "";
  url.hash = "";
  return url.href;
}

function readUrl(address: string): URL | undefined {
  return URL.canParse(address) ? new URL(address) : undefined;
}

/** A host with a port. The beginning of "mitienda.co:8443/menu" looks like a scheme, too. */
const HOST_WITH_PORT = /^[^:/?#@]+\.[^:/?#@]+:\d+(?:[/?#]|$)/;

function addScheme(address: string): string {
  if (address.startsWith("//")) return `https:${address}`;
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(address) && !HOST_WITH_PORT.test(address);
  return hasScheme ? address : `https://${address}`;
}

const CREDENTIAL_NAMES = /token|secret|signature|auth|api[_-]?key|access[_-]?key|code/i;

/** Returns the part of an address that a device may keep. It must not open anything beyond the page itself. */
export function sanitizeSessionUrl(address: unknown): string {
  const url = readUrl(collapseText(address, 2_000));
  if (!url) return "";
  for (const name of [...url.searchParams.keys()]) if (CREDENTIAL_NAMES.test(name)) url.searchParams.delete(name);
  url.hash = "";
  return url.href;
}
