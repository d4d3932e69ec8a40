import type { TransferInstructions } from "../checkout/checkoutRecords";

/** So short is no order number, document or telephone: nobody searches for less. */
export const SHORTEST_ORDER_QUERY = 5;

/** A buyer's order as the cloud shows it to them. What it doesn't know is missing or empty. */
export interface TrackedOrder {
  id: string;
  /** Empty for one that went without a checkout. */
  sessionId: string;
  orderNumber: string;
  createdAt: string;
  /** "stock_unavailable" and "repeated": it was paid, and the money goes back to the buyer. */
  statusId: string;
  statusLabel: string;
  /** "#rrggbb". */
  statusColor: string;
  /** Nothing more will happen to it. */
  terminal: boolean;
  /** What it still waits for. */
  paymentState: "pending_gateway" | "awaiting_transfer" | "";
  canRefreshPaymentStatus: boolean;
  timeline: readonly { id: string; label: string; complete: boolean; current: boolean; changedAt: string }[];
  deliveryMode: "pickup" | "shipping";
  /** Only for the device that ordered. */
  address: string;
  addressProtected: boolean;
  guideNumber: string;
  carrierName: string;
  items: readonly {
    productId: string;
    name: string;
    variantName: string;
    addonNames: readonly string[];
    quantity: number;
    /** In what it is counted, of goods that are sold by weight. */
    unit?: string;
  }[];
  total: number;
  /** How it is still to be paid. Only for the device that ordered. */
  transfer?: TransferInstructions;
  /** What the buyer has paid, of an order that was cancelled since: the store has it still, as far as the cloud knows. */
  paidAmount?: number;
}
