import type { TransferInstructions } from "../checkout/checkoutRecords";

/** The shortest text that can be searched for. Numbers of orders, documents and phones are never shorter. */
export const SHORTEST_ORDER_QUERY = 5;

/** A buyer's order as the cloud shows it to them. Unknown values are missing or empty. */
export interface TrackedOrder {
  id: string;
  /** The id of the payment session. Empty for an order without one. */
  sessionId: string;
  orderNumber: string;
  createdAt: string;
  /**
   * The id of the state. "stock_unavailable" and "repeated" mean that the order was paid, and that the buyer gets the
   * money back.
   */
  statusId: string;
  statusLabel: string;
  /** A colour such as "#2563eb". */
  statusColor: string;
  /** True when the state of the order won't change any more. */
  terminal: boolean;
  /** What the order is still waiting for. */
  paymentState: "pending_gateway" | "awaiting_transfer" | "";
  canRefreshPaymentStatus: boolean;
  timeline: readonly { id: string; label: string; complete: boolean; current: boolean; changedAt: string }[];
  deliveryMode: "pickup" | "shipping";
  /** The full address. Only given to the device that ordered. */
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
    /** The unit of weight, for goods that are sold by weight. */
    unit?: string;
  }[];
  total: number;
  /** The instructions for a payment that is still open. Only given to the device that ordered. */
  transfer?: TransferInstructions;
  /**
   * The amount that was paid for an order that was then cancelled. As far as the cloud knows, the store still has it.
   */
  paidAmount?: number;
}
