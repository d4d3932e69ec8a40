import { removeAccents, toText } from "../../core/rules/text";
import { plusCodeDomain } from "../../core/settings/deploymentSettings";
import { parseAddress } from "../../core/settings/storeAddresses";

/** The code itself, of what people paste: a link, "Código Plus: 67P4C2X2+X2", or with the city behind it. */
export function normalizePlusCodeText(value: unknown): string {
  const text = toText(value).trim();
  const [code = ""] = removeAccents(readLinkedCode(text) ?? text)
    .replace(/^(plus\s*code|codigo\s*plus)\s*:?\s*/i, "")
    .split(",");
  return code.replace(/\s+/g, "").toUpperCase().slice(0, 32);
}

function readLinkedCode(text: string): string | undefined {
  const link = /^https?:/i.test(text) ? parseAddress(text) : null;
  if (!link || !`.${link.hostname}`.endsWith(`.${plusCodeDomain}`)) return undefined;
  try {
    return decodeURIComponent(link.pathname.split("/").findLast(Boolean) ?? "");
  } catch {
    return undefined;
  }
}
