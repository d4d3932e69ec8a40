import type { StoreRow } from "../../core/rules/storeRow";
import type { CartLine } from "../../sales/records/cartLine";

/** A tap on the notice of what a buyer sent: the sale screen opens its inbox. */
export interface CatalogInboxOpenRequest {
  /** Number of the tap: another one for each. */
  nonce: number;
  /** Order that the notice told of; empty without one. */
  orderId: string;
}

/** An order that another page sends back into the cart to be changed. */
export interface OrderEditRequest {
  requestedAt: string;
  order: StoreRow;
  /** Record that is loaded in the order's place, such as the sale that it became. */
  transaction?: StoreRow | null;
}

/** A scanned invoice on its way to the cart. Nobody has sold it yet. */
export interface InvoiceCart {
  documentNumber: string;
  lines: CartLine[];
}

/** An order just sold, for which the page of orders is to ask for a guide at once. */
export interface AutoGuideRequest {
  orderId: string;
  orderNumber: string;
  /** Time of the request, in milliseconds. */
  requestedAt: number;
}

/**
 * The window that a notice opens on the sale screen: approved requests, today's sales, what buyers have sent, or a table
 * whose guests ask for something. A restaurant's board opens the one that closes the turn, and the page of store credit the one
 * for what customers owed before.
 */
export type RequestedDialog =
  "pending-approvals" | "today-transactions" | "catalog-orders" | "close-turn" | "manual-item" | { tableId: string };
