import { expect, test } from "vitest";
import { getReceiptPrintMode, normalizeReceiptPrintSettings } from "./printSettings";

const USUAL = {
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

test.each([
  { store: undefined, read: {} },
  { store: { receiptPaperSize: "58mm", paperSize: "a4" }, read: { paperSize: "58mm" } },
  { store: { receiptPaperSize: "", paperSize: "a4" }, read: { paperSize: "a4" } },
  { store: { receiptPaperSize: "A5" }, read: {} },
  { store: { receiptMarginMm: 20 }, read: { marginMm: 12 } },
  { store: { receiptMarginMm: -1 }, read: { marginMm: 0 } },
  { store: { receiptMarginMm: "2.5" }, read: { marginMm: 2.5 } },
  { store: { receiptMarginMm: "ancho" }, read: {} },
  { store: { receiptMarginMm: "" }, read: {} },
  { store: { receiptAutoPrintEnabled: true, receiptAskBeforePrintEnabled: true }, read: { autoPrint: true } },
  { store: { receiptAutoPrintEnabled: false, autoPrint: true, askBeforePrint: true }, read: { askBeforePrint: true } },
  {
    store: { receiptShowLogo: null, receiptShowAddress: false, showCustomer: false },
    read: { showAddress: false, showCustomer: false },
  },
  {
    store: { receiptFooterText: `  ${"x".repeat(300)}`, receiptPrinterLabel: 7 },
    read: { footerText: "x".repeat(240), printerLabel: "7" },
  },
])("$store gives the usual settings but for $read", ({ store, read }) => {
  const settings = normalizeReceiptPrintSettings(store);
  expect(settings).toEqual({ ...USUAL, ...read });
  expect(normalizeReceiptPrintSettings(settings)).toEqual(settings);
  expect(getReceiptPrintMode(store)).toBe(settings.autoPrint ? "auto" : settings.askBeforePrint ? "ask" : "none");
});
