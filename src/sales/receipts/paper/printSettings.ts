import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { ReceiptPaperSize, ReceiptPrintSettings } from "../receipt";

export interface ReceiptPaper {
  value: ReceiptPaperSize;
  label: string;
  widthMm: number;
  contentWidthMm: number;
  /** The paper's length; missing for rolls, which are as long as what is printed on them. */
  heightMm?: number;
}

const ROLL_80MM: ReceiptPaper = { value: "80mm", label: "Rollo termico 80 mm", widthMm: 80, contentWidthMm: 70 };

export const RECEIPT_PAPER_SIZES: readonly Readonly<ReceiptPaper>[] = [
  { value: "58mm", label: "Rollo termico 58 mm", widthMm: 58, contentWidthMm: 48 },
  ROLL_80MM,
  { value: "a4", label: "Hoja A4", widthMm: 210, contentWidthMm: 190, heightMm: 297 },
  { value: "letter", label: "Hoja carta", widthMm: 216, contentWidthMm: 196, heightMm: 279 },
];

type ReceiptPrintMode = "none" | "auto" | "ask";

const DEFAULT_RECEIPT_PRINT_SETTINGS: ReceiptPrintSettings = {
  paperSize: "80mm",
  marginMm: 3,
  autoPrint: false,
  askBeforePrint: false,
  showLogo: true,
  showAddress: true,
  showCustomer: true,
  showPaymentMethod: true,
  footerText: "",
  printerLabel: "",
};

const LARGEST_MARGIN_MM = 12;

/** Reads a store's record, or settings that were read before. */
export function normalizeReceiptPrintSettings(source: unknown): ReceiptPrintSettings {
  const fields = toFields(source);
  const margin = Number.parseFloat(toText(fields.receiptMarginMm ?? fields.marginMm));
  const mode = getReceiptPrintMode(source);
  return {
    paperSize: getReceiptPaper(fields.receiptPaperSize || fields.paperSize).value,
    marginMm: Number.isFinite(margin)
      ? Math.min(LARGEST_MARGIN_MM, Math.max(0, margin))
      : DEFAULT_RECEIPT_PRINT_SETTINGS.marginMm,
    autoPrint: mode === "auto",
    askBeforePrint: mode === "ask",
    showLogo: isShown(fields, "receiptShowLogo", "showLogo"),
    showAddress: isShown(fields, "receiptShowAddress", "showAddress"),
    showCustomer: isShown(fields, "receiptShowCustomer", "showCustomer"),
    showPaymentMethod: isShown(fields, "receiptShowPaymentMethod", "showPaymentMethod"),
    footerText: readText(fields.receiptFooterText ?? fields.footerText, 240),
    printerLabel: readText(fields.receiptPrinterLabel ?? fields.printerLabel, 80),
  };
}

/** The usual roll for a size that nobody knows. */
export function getReceiptPaper(size: unknown): ReceiptPaper {
  return RECEIPT_PAPER_SIZES.find(({ value }) => value === size) ?? ROLL_80MM;
}

/** Printing at once wins over asking. */
export function getReceiptPrintMode(source: unknown): ReceiptPrintMode {
  const fields = toFields(source);
  if (fields.receiptAutoPrintEnabled ?? fields.autoPrint) return "auto";
  return (fields.receiptAskBeforePrintEnabled ?? fields.askBeforePrint) ? "ask" : "none";
}

function isShown(fields: Fields, storeField: string, field: string): boolean {
  return (fields[storeField] ?? fields[field]) !== false;
}

function readText(value: unknown, length: number): string {
  return toText(value).trim().slice(0, length);
}
