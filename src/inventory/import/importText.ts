import { drawRandomCharacters } from "../../core/rules/codes";
import { removeAccents, sanitizePlainText, toLowerText } from "../../core/rules/text";

/** Names and descriptions of other people's catalogs, on one line. */
export function collapseText(text: unknown, maxLength = 5_000): string {
  return sanitizePlainText(text, maxLength);
}

/** "Café  Especial" and "cafe especial" have the same. Unlike on invoices, every word counts: names are whole here. */
export function normalizeMatchText(text: unknown): string {
  return removeAccents(toLowerText(collapseText(text, 240)))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}

export function createImportId(prefix = "import"): string {
  return [prefix, Date.now().toString(36), drawRandomCharacters(8)].join("-");
}
