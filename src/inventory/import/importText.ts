import { drawRandomCharacters } from "../../core/rules/codes";
import { removeAccents, sanitizePlainText, toLowerText } from "../../core/rules/text";

/** Puts a text from somebody else's catalog on one line. */
export function collapseText(text: unknown, maxLength = 5_000): string {
  return sanitizePlainText(text, maxLength);
}

/**
 * Returns the same text for names such as "Café  Especial" and "cafe especial". Unlike on invoices, every word counts,
 * because names are complete here.
 */
export function normalizeMatchText(text: unknown): string {
  return removeAccents(toLowerText(collapseText(text, 240)))
    .replace(/[^a-z0-9]+/g, " ")
    .trim();
}

export function createImportId(prefix = "import"): string {
  return [prefix, Date.now().toString(36), drawRandomCharacters(8)].join("-");
}
