import { toText } from "../../core/rules/text";
import { collapseText } from "./importText";

/** The address of a page that anybody may read, or empty. People type "mitienda.co/menu". */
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

/** "mitienda.co:8443/menu" looks like a scheme, too. */
const HOST_WITH_PORT = /^[^:/?#@]+\.[^:/?#@]+:\d+(?:[/?#]|$)/;

function addScheme(address: string): string {
  if (address.startsWith("//")) return `https:${address}`;
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(address) && !HOST_WITH_PORT.test(address);
  return hasScheme ? address : `https://${address}`;
}

const CREDENTIAL_NAMES = /token|secret|signature|auth|api[_-]?key|access[_-]?key|code/i;

/** What a device may keep of an address: nothing that opens more than the page itself. */
export function sanitizeSessionUrl(address: unknown): string {
  const url = readUrl(collapseText(address, 2_000));
  if (!url) return "";
  for (const name of [...url.searchParams.keys()]) if (CREDENTIAL_NAMES.test(name)) url.searchParams.delete(name);
  url.hash = "";
  return url.href;
}
