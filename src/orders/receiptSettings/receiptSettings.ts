import { normalizeReceiptPrintSettings } from "../../sales/receipts/paper/printSettings";
import type { ReceiptPaperSize } from "../../sales/receipts/receipt";
import type { NumberEntry, SettingsGroup } from "../../store-settings/settingsGroup";

/** Whether receipts print, on what paper, and what stands on them. */
export interface ReceiptValues {
  receiptAutoPrintEnabled: boolean;
  receiptAskBeforePrintEnabled: boolean;
  receiptPaperSize: ReceiptPaperSize;
  receiptMarginMm: NumberEntry;
  receiptPrinterLabel: string;
  receiptShowLogo: boolean;
  receiptShowAddress: boolean;
  receiptShowCustomer: boolean;
  receiptShowPaymentMethod: boolean;
  receiptFooterText: string;
}

export const receiptSettings: SettingsGroup<ReceiptValues> = {
  read(store) {
    const settings = normalizeReceiptPrintSettings(store);
    return {
      receiptAutoPrintEnabled: settings.autoPrint,
      receiptAskBeforePrintEnabled: settings.askBeforePrint,
      receiptPaperSize: settings.paperSize,
      receiptMarginMm: settings.marginMm,
      receiptPrinterLabel: settings.printerLabel,
      receiptShowLogo: settings.showLogo,
      receiptShowAddress: settings.showAddress,
      receiptShowCustomer: settings.showCustomer,
      receiptShowPaymentMethod: settings.showPaymentMethod,
      receiptFooterText: settings.footerText,
    };
  },
  write: (values, store) => ({ ...receiptSettings.read({ ...store, ...values }) }),
};
