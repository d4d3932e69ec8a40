import { parseInvoiceAmount } from "../amounts";
import { TAXES } from "../head/labelledAmounts";
import { collapseOcrText } from "../textPage";
import { wholeWords } from "../wholeWords";

const FOOTER_STARTS = new RegExp(
  String.raw`^\s*(?:no\.?\s*)?${
    wholeWords(
      String.raw`remisi[oó]n|sub-?total|total\s+(?:factura|a\s+pagar|neto)|iva|impuestos?|retenciones|observaciones` +
        "|autorizaci[oó]n|cufe|firma|p[aá]gina",
    ).source
  }`,
  "iu",
);

const FOOTER_TEXTS = [
  new RegExp(String.raw`(?<![\p{L}\p{N}_])(?:sub[-\s]?total|retenciones|${TAXES})\s*[:$]`, "iu"),
  /(?:^|\s)t[o0]tal\s*[:$]/i,
  wholeWords(
    String.raw`CUFE|CUDE|firma\s+digital|autorizaci[oó]n\s+numeraci[oó]n|factura\s+generada\s+por` +
      String.raw`|somos\s+autoretenedores|p[aá]gina\s+\d+\s+de\s+\d+`,
  ),
];

/** Returns true for rows of amounts, signatures or small print, where the list of products ends. */
export function isInvoiceFooterRow(text: string): boolean {
  const start = text.slice(0, 1_000);
  return FOOTER_STARTS.test(start) || FOOTER_TEXTS.some((pattern) => pattern.test(start));
}

const NO_PRODUCT = wholeWords(
  String.raw`factura\s+electr[oó]nica|factura\s+de\s+venta|software\s+de\s+sistemas|resoluci[oó]n|art\.?\s*\d+|devoluciones` +
    String.raw`|mercanc[ií]a\s+recibida|cufe|cude|firma\s+digital|autorizaci[oó]n|retenciones|${TAXES}`,
);

/** Returns true when a text can be the name of a product, and not small print, a hash or a code. */
export function isLineDescription(text: string): boolean {
  const description = text.slice(0, 500);
  if (description.length < 2 || isInvoiceFooterRow(description) || NO_PRODUCT.test(description)) return false;
  if (/^[\da-f]{24,}$/i.test(description.replace(/[^\p{L}\p{N}]/gu, ""))) return false;
  if (/(?<!\S)[a-z\d]{28,}(?!\S)/i.test(description)) return false;
  return /[a-záéíóúñ]/i.test(description);
}

/** Returns true when a text can be a supplier's product code. It needs a digit, and can't be a year or a price. */
export function isSkuLike(text: string): boolean {
  const code = collapseOcrText(text, 80).replace(/^[|:;,.\s-]+|[|:;,.\s-]+$/g, "");
  if (code.length < 3 || code.length > 40 || /^(?:19|20)\d{2}$/.test(code)) return false;
  return /\d/.test(code) && /^[a-z\d][a-z\d._/-]+$/i.test(code);
}

/**
 * Splits a product code off the beginning of a name. Some invoices print a bar between the two and the packing behind
 * the name, which is removed.
 */
export function splitLeadingSku(text: string): { sku: string; description: string } {
  const whole = collapseOcrText(text);
  const [, sku = "", bar, rest = ""] = whole.match(/^([a-z\d][a-z\d._/-]{2,39})\s?(\|)?\s(.+)$/i) ?? [];
  if (!isSkuLike(sku)) return { sku: "", description: whole };
  return { sku, description: bar ? rest.replace(/\s\d{2,4}\s[a-z\d]{1,3}$/i, "") : rest };
}

const MOST_UNITS = 1_000_000;

export function listNumbers(text: string): string[] {
  return collapseOcrText(text, 160).match(/-?\d+(?:[.,]\d+)*/g) ?? [];
}

/** Returns the last number that can be a quantity. */
export function parseQuantityText(text: string): number | null {
  return listNumbers(text).map(parseInvoiceAmount).findLast(isPossibleQuantity) ?? null;
}

/** Does the same, but reads the separator as the decimal one: "1,250" kg are 1.25 kilograms. */
export function parseDecimalQuantity(text: string): number | null {
  const decimals = listNumbers(text).map((written) => Number(written.replace(",", ".")));
  return decimals.findLast(isPossibleQuantity) ?? null;
}

export function isPossibleQuantity(quantity: number | null): quantity is number {
  return quantity !== null && quantity > 0 && quantity <= MOST_UNITS;
}
