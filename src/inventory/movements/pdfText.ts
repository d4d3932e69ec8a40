import { removeAccents } from "../../core/rules/text";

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

/** Cut at its end where the column is too narrow. */
export function fitPdfCellText(text: string, width: number, font: Measure, size: number): string {
  const safeText = toPdfSafeText(text) || "-";
  const isFitting = (part: string) => font.widthOfTextAtSize(part, size) <= width;
  if (isFitting(safeText)) return safeText;
  let end = safeText.length - 1;
  while (end > 1 && !isFitting(`${safeText.slice(0, end)}...`)) end--;
  return `${safeText.slice(0, end)}...`;
}

const quantityStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

/** Sums of weights can end a hair below 0, which isn't "-0". */
export function formatMovementQuantity(quantity: number): string {
  return quantityStyle.format(Number(quantity.toFixed(3)) + 0);
}
