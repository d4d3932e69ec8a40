import type { Fields } from "../../core/rules/cloudValues";

/** One receipt in a document: a sale, a quotation or a kitchen's ticket. What is left out prints its default. */
export interface ReceiptSection {
  key?: string;
  title?: string;
  partyLabel?: string;
  customerName?: string;
  partyFallback?: string;
  dateText?: string;
  paymentMethod?: string;
  paymentBreakdown?: readonly { method?: string; amount?: number }[];
  /** Lines above the items, for whoever prepares them. */
  notes?: readonly string[];
  items?: readonly ReceiptItem[];
  itemFallback?: string;
  hideTotals?: boolean;
  subtotal?: number;
  discountAmount?: number;
  discountPercent?: number;
  extraProfitAmount?: number;
  shippingTotal?: number;
  shippingCarrierName?: string;
  shippingCity?: string;
  cardSurchargeAmount?: number;
  cardSurchargePercent?: number;
  total?: number;
}

export interface ReceiptItem {
  id?: string;
  name?: string;
  quantity?: number;
  price?: number;
  lineTotal?: number;
  /** Text that stands before the name in place of the quantity. */
  quantityLabel?: string;
  details?: readonly string[];
  hideAmount?: boolean;
  unitDiscountAmount?: number;
  /** What one unit of weight costs; empty for what is counted. */
  weightUnitDetail?: string;
  /** What a picture shows below the line, the discount included. */
  selectionRows?: readonly { label: string; value: string }[];
}

export type ReceiptPaperSize = "58mm" | "80mm" | "a4" | "letter";

export interface ReceiptPrintSettings {
  paperSize: ReceiptPaperSize;
  marginMm: number;
  autoPrint: boolean;
  askBeforePrint: boolean;
  showLogo: boolean;
  showAddress: boolean;
  showCustomer: boolean;
  showPaymentMethod: boolean;
  footerText: string;
  printerLabel: string;
}

export interface ReceiptPrintRequest {
  sections: readonly ReceiptSection[];
  /** The print settings, or a store's record that contains them. */
  settings: ReceiptPrintSettings | Fields;
  storeName: string;
  storeAddress: string;
  /** A data address or one of the web. */
  storeLogo: string;
  printerTarget?: string;
}
