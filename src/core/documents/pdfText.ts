import { removeAccents } from "../rules/text";
import { wrapWords } from "../rules/wrapWords";

/** What measures a text, such as a font of the PDF. */
interface Measure {
  widthOfTextAtSize(text: string, size: number): number;
}

/**
 * The fonts that every PDF reader has know only Latin-1, and writing anything else fails. Accents go, signs such as "½"
 * stay, and dashes and other fractions are written out: "Tubo 1⅛" must not become "Tubo 118".
 */
export function toPdfSafeText(text: string): string {
  const spelled = text
    .replace(/[\t\n\r]+/g, " ")
    .replace(/[\u2010-\u2015\u2212]/g, "-")
    .replace(/(\d)(?=[\u2150-\u215f])/g, "$1 ")
    .replace(/[^\u0020-\u00ff]+/g, (signs) => signs.normalize("NFKD").replace(/\u2044/g, "/"));
  return removeAccents(spelled)
    .replace(/[^\u0020-\u007e\u00a0-\u00ff]/g, "")
    .trim();
}

/** Cut at its end where there is no room for all of it. */
export function fitPdfText(text: string, width: number, font: Measure, size: number): string {
  const safeText = toPdfSafeText(text) || "-";
  const isFitting = (part: string) => font.widthOfTextAtSize(part, size) <= width;
  if (isFitting(safeText)) return safeText;
  let end = safeText.length - 1;
  while (end > 1 && !isFitting(`${safeText.slice(0, end)}...`)) end--;
  return `${safeText.slice(0, end)}...`;
}

/** Breaks the text into lines of at most this width, as many as there is room for. Line breaks in the text stay. */
export function wrapPdfText(
  text: string,
  { width, maxLines }: { width: number; maxLines: number },
  font: Measure,
  size: number,
): string[] {
  const measure = (line: string) => font.widthOfTextAtSize(line, size);
  const lines = text
    .split(/\r\n?|\n/)
    .flatMap((line) => wrapWords(toPdfSafeText(line), { width, maxLines: Number.POSITIVE_INFINITY }, measure));
  return lines.slice(0, maxLines);
}
