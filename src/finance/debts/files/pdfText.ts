import { removeAccents } from "../../../core/rules/text";

/** A PDF's standard fonts reliably show only ASCII: "ñ" becomes "n", and a picture becomes a space. */
export const toPdfSafeText = (text: string): string =>
  removeAccents(text)
    .replace(/[^\x20-\x7e]/g, " ")
    .replace(/\s+/g, " ")
    .trim();

export const escapePdfText = (text: string): string => toPdfSafeText(text).replace(/[\\()]/g, "\\$&");

export function truncatePdfText(text: string, length = 30): string {
  const safe = toPdfSafeText(text);
  return safe.length > length ? `${safe.slice(0, length - 3).trim()}...` : safe;
}
