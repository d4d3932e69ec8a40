/*
 * Builds the whole page for printing as one HTML string. The raw settings are normalized first,
 * and from them come the paper, the header's contents and the footer, while `renderReceiptSection`
 * turns each section into markup. The page height is that of the paper or, where the paper has
 * none, the roll height from the caller or an estimate from the number of rows.
 */
import { escapeHtml } from "../../../core/rules/escapeHtml";
import type { ReceiptPrintRequest, ReceiptSection } from "../receipt";
import { getReceiptPaper, normalizeReceiptPrintSettings } from "./printSettings";
import { renderReceiptSection } from "./receiptSection";
import { getReceiptStyles } from "./receiptStyles";

interface ReceiptDocumentRequest extends Partial<ReceiptPrintRequest> {
  /** The measured length of a roll. */
  rollHeightMm?: number;
}

/** The receipts as a page of their own, for the paper that the store prints on. */
export function buildReceiptDocument({
  sections = [],
  settings: source,
  storeName,
  storeAddress = "",
  storeLogo = "",
  rollHeightMm = getReceiptRollHeightMm(sections, source),
}: ReceiptDocumentRequest): string {
  const settings = normalizeReceiptPrintSettings(source);
  const paper = getReceiptPaper(settings.paperSize);
  // Whatever the settings hide becomes an empty string here, and the section renderer leaves out
  // empty parts, so it needs no checks of its own for the logo and address.
  const header = {
    storeName: storeName || "Quorvi",
    address: settings.showAddress ? storeAddress : "",
    logo: settings.showLogo ? readPrintableLogo(storeLogo) : "",
  };
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(header.storeName)}</title>
<style>${getReceiptStyles(paper, paper.heightMm ?? rollHeightMm, settings.marginMm)}</style>
</head>
<body>
<main>
${sections.map((section) => renderReceiptSection(section, header, settings)).join("\n")}
${settings.footerText && `<footer>${escapeHtml(settings.footerText)}</footer>`}
</main>
</body>
</html>`;
}

/**
 * Accepts base64 data of PNG, JPEG or WebP, or an https address. Plain http, SVG data and a host
 * with a port don't match, and the receipt is then printed without a logo.
 */
const PRINTABLE_LOGO = /^(data:image\/(png|jpe?g|webp);base64,[a-z\d+/=\s]+|https:\/\/[a-z\d.-]+(\/\S*)?)$/i;

function readPrintableLogo(source: string): string {
  const logo = source.trim();
  return PRINTABLE_LOGO.test(logo) ? logo : "";
}

export const LONGEST_ROLL_PAGE_MM = 1200;

/** Estimates the length by counting each row as one line, which is enough for a plain receipt. */
export function getReceiptRollHeightMm(sections: readonly ReceiptSection[], settings: unknown): number {
  // Normalizes by itself, since as a default parameter this function runs before the body of
  // `buildReceiptDocument` and gets the raw settings.
  const { footerText } = normalizeReceiptPrintSettings(settings);
  const rows = sections.reduce(
    (sum, { items = [], notes = [], paymentBreakdown = [] }) =>
      sum + items.length + notes.length + paymentBreakdown.length + 9,
    0,
  );
  // One section with 2 items and a footer of 31 characters has 2 + 9 = 11 rows: 38 + 77 + 10 = 125
  // mm. Without sections and footer the sum is 38, which is raised to 80.
  const height = 38 + 7 * rows + 5 * Math.ceil(footerText.length / 30);
  return Math.min(LONGEST_ROLL_PAGE_MM, Math.max(80, height));
}
