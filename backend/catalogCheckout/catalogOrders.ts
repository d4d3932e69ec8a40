import { createDispatchedPolicy } from "../../src/pos/records/inventoryDispatch";
import type { SaleItem } from "../../src/pos/records/saleItems";
import type { InventoryDelta } from "../../src/pos/stock/inventoryDeltas";
import type { StorePlace } from "../accessRules";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";
import { takeStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";

/**
 * Three documents tell of what somebody bought in a store's public catalog:
 *
 * | document                                  | holds                                            | is read by        |
 * |-------------------------------------------|--------------------------------------------------|-------------------|
 * | `catalog_checkout_sessions/{sessionId}`   | how it is paid, and what the store decided       | functions alone   |
 * | `public_catalog_orders/{orderId}`         | what the buyer sent, and the stock held for it   | the store's inbox |
 * | `orders/{orderId}` of the store's account | what the store works with, and may have changed  | the store         |
 */
export const SESSION_COLLECTION = "catalog_checkout_sessions";
export const BUYER_ORDER_COLLECTION = "public_catalog_orders";

/** What the store answers to a payment. */
export type StoreDecision = "confirm" | "reject" | "cancel";

export interface CheckoutSession extends StorePlace {
  id: string;
  orderId: string;
  /** "transfer", or the gateway. */
  provider: string;
  /** What the buyer's page reads of it. The gateway's part ends with "approved", the store's may be still to come. */
  status: "awaiting_transfer" | "approved" | "rejected" | "cancelled" | "refunded";
  total: number;
  /** Empty until the store has decided, and then for good. */
  storeDecision: StoreDecision | "";
  createdAt: string;
  updatedAt: string;
}

/** What the buyer's order says of the goods that it holds back. */
interface StockReservation {
  inventoryReservationState: "reserved" | "consumed" | "released";
  inventoryReservedAt: string;
  /** What it took of each product. */
  inventoryRecipes: InventoryDelta[];
}

export interface CatalogPurchase extends StorePlace {
  orderId: string;
  sessionId: string;
  orderNumber: string;
  provider: string;
  /** As the store's lists call it. */
  paymentMethod: string;
  /** What the gateway keeps. */
  feeAmount?: number;
  customer: PlainRecord & { name: string };
  items: PlainRecord[];
  deliveryMode: "pickup" | "shipping";
  shippingAmount?: number;
}

interface Documents {
  root: PlainDocuments;
  account: PlainDocuments;
}

/**
 * Records what a buyer has ordered with a transfer to come, or has paid at a gateway. Its goods leave the shelf now, so
 * that nobody else buys them, and it waits for the store.
 */
export function placeCatalogOrder({ root, account }: Documents, purchase: CatalogPurchase, now: string): void {
  const { orderId, sessionId, ownerUid, storeId, provider } = purchase;
  const isTransfer = provider === "transfer";
  const { items, deltas: inventoryRecipes } = takeStock({ account, storeId, now }, purchase.items);
  const reservation: StockReservation = {
    ...{ inventoryReservationState: "reserved", inventoryReservedAt: now, inventoryRecipes },
  };
  const order = describeOrder(purchase, items, now);
  const session: CheckoutSession = {
    ...{ id: sessionId, ownerUid, storeId, orderId, provider, total: order.total },
    ...{ status: isTransfer ? "awaiting_transfer" : "approved", storeDecision: "", createdAt: now, updatedAt: now },
  };
  root.set(SESSION_COLLECTION, sessionId, { ...session });
  // A paid order is no cart to be charged: it stays out of the sale screen's inbox.
  const inboxStatus = isTransfer ? "pending" : "paid";
  root.set(BUYER_ORDER_COLLECTION, orderId, { ...order, ownerUid, status: inboxStatus, ...reservation });
  account.set("orders", orderId, {
    ...order,
    ...{ status: "pending_confirmation", storeConfirmationState: "pending", saleId: "" },
    inventoryDispatch: createDispatchedPolicy({ now }),
  });
  tellDevices(account, storeId, ["orders", "inventory"], { now, reason: "catalog-order" });
}

/** What the buyer and the store both read. */
function describeOrder(purchase: CatalogPurchase, items: SaleItem[], now: string) {
  const { orderId, sessionId, storeId, provider, feeAmount = 0, customer, shippingAmount = 0 } = purchase;
  const isTransfer = provider === "transfer";
  const subtotal = items.reduce((sum, item) => sum + item.price * item.quantity, 0);
  const total = subtotal + shippingAmount;
  const payment = { grossAmount: total, feeAmount, netAmount: total - feeAmount, status: "approved" };
  return {
    ...{ id: orderId, storeId, orderNumber: purchase.orderNumber, date: now, createdAt: now, updatedAt: now },
    source: isTransfer ? "catalog_payment_transfer" : "catalog_payment",
    paymentStatus: isTransfer ? "awaiting_manual_transfer" : "paid_pending_confirmation",
    paymentMethod: purchase.paymentMethod,
    catalogPayment: { sessionId, provider, ...(!isTransfer && payment) },
    ...{ customerId: "", customerName: customer.name, customerSnapshot: customer },
    ...{ items, subtotal, total, profileNameSnapshot: "Catálogo" },
    deliveryMode: purchase.deliveryMode,
    shipping: {
      enabled: purchase.deliveryMode === "shipping",
      ...{ amount: shippingAmount, providerAmount: shippingAmount, city: customer.city ?? "" },
    },
  };
}
