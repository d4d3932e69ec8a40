import type { CheckoutSessionStatus } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../src/core/rules/methodNames";
import { sumPrices, withoutDust } from "../../src/core/rules/recordAmounts";
import { asArray } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import type { AppliedPromotionSnapshot } from "../../src/pos/promotions/appliedPromotion";
import { listOwnAnswers } from "../../src/sales/records/formAnswers";
import { createDispatchedPolicy } from "../../src/sales/records/inventoryDispatch";
import type { SaleItem } from "../../src/sales/records/saleItems";
import { getEnvios99QuoteExpiresAt } from "../../src/shipping/quoteExpiry";
import type { PlainRecord } from "../firestore/values";
import { getSearchKeys } from "../orderTracking/searchKeys";
import type { PlainDocuments } from "../plainDocuments";
import { findStock, takeStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import type { StorePlace } from "../storePlace";
import { type CheckoutSession, SESSION_COLLECTION } from "./checkoutSessions";

/**
 * Up to three documents describe what somebody bought in a store's public catalog:
 *
 * | document                                  | holds                                            | is read by        |
 * |-------------------------------------------|--------------------------------------------------|-------------------|
 * | `catalog_checkout_sessions/{sessionId}`   | how it is paid, and what the store decided       | functions alone   |
 * | `public_catalog_orders/{orderId}`         | what the buyer sent, and the stock held for it   | the store's inbox |
 * | `orders/{orderId}` of the store's account | what the store works with, and may have changed  | the store         |
 *
 * An order that the buyer settles with the store by chat has no session. The store's own order is made when a till
 * sells such an order, or one that is paid at the door. For a transfer it is made at once, and for a gateway when that
 * has the money. A restaurant's kitchen doesn't wait for a till.
 */
export const BUYER_ORDER_COLLECTION = "public_catalog_orders";

/** The fields of the buyer's order that describe the goods held for it. */
interface StockReservation {
  inventoryReservationState: "reserved" | "consumed" | "released";
  inventoryReservedAt: string;
  /** How much was taken of each product. */
  inventoryRecipes: InventoryDelta[];
}

export interface CatalogPurchase extends StorePlace, PaymentDetails {
  orderId: string;
  /** Empty when nothing is paid in the catalog. */
  sessionId: string;
  orderNumber: string;
  /** "transfer", "cashondelivery" or the id of the gateway. Empty when the payment is settled by chat. */
  provider: string;
  /** The name of the payment method in the store's lists. */
  paymentMethod: string;
  /** The fee that the gateway keeps. */
  feeAmount?: number;
  customer: PlainRecord & { name: string };
  items: readonly object[];
  deliveryMode: "pickup" | "shipping";
  shippingAmount?: number;
  /**
   * What the store adds to the price for the gateway. Negative when the total is rounded down, for a gateway that takes
   * no cents.
   */
  surchargeAmount?: number;
  promotion?: AppliedPromotionSnapshot | null;
  /** The carrier's offer that the buyer chose. The guide is made from it. */
  parcel?: PlainRecord;
  /**
   * True when no goods are held: they are available, and stay on the shelf until a till sells them. Only for orders
   * that are settled by chat.
   */
  holdsNothing?: boolean;
  /**
   * True for a restaurant, whose own order takes the goods as soon as the kitchen gets it: see
   * `../restaurant/guestOrders`.
   */
  isForKitchen?: boolean;
  /** Whatever else the store should know, such as `source` and `orderNote`. */
  details?: PlainRecord;
}

/** `expiresAt` is only set while a gateway still has to take the money. */
type PaymentDetails = Partial<Pick<CheckoutSession, "methodId" | "trackingTokenHash" | "terms" | "expiresAt">>;

interface Documents {
  root: PlainDocuments;
  account: PlainDocuments;
  /** Returns the products, for callers that have already read them. */
  listProducts?: () => readonly InventoryProduct[];
}

/**
 * What a way to pay means for an order. A paid order needs no till to charge it, so it stays out of the sale screen's
 * inbox.
 */
interface PaymentStage {
  /** Missing when nothing is paid in the catalog. */
  session?: CheckoutSessionStatus;
  source: string;
  paymentStatus: string;
  inboxStatus: string;
  /** True when the store gets an order of its own at once, without waiting for a till. */
  isStoreOrder?: true;
}

const STAGES = {
  transfer: {
    session: "awaiting_transfer",
    source: "catalog_payment_transfer",
    paymentStatus: "awaiting_manual_transfer",
    inboxStatus: "pending",
    isStoreOrder: true,
  },
  atDoor: {
    session: "cash_on_delivery_created",
    source: "catalog_payment_cash_on_delivery",
    paymentStatus: "pending_delivery",
    inboxStatus: "pending",
  },
  unpaid: {
    session: "pending_gateway",
    source: "catalog_payment",
    paymentStatus: "pending_gateway",
    inboxStatus: "awaiting_payment",
  },
  paid: {
    session: "approved",
    source: "catalog_payment",
    paymentStatus: "paid_pending_confirmation",
    inboxStatus: "paid",
    isStoreOrder: true,
  },
  talkedOver: { source: "basic_catalog_public", paymentStatus: "pending", inboxStatus: "pending" },
} satisfies Record<string, PaymentStage>;

function findStage({ provider, expiresAt }: CatalogPurchase): PaymentStage {
  if (!provider) return STAGES.talkedOver;
  if (provider === "transfer") return STAGES.transfer;
  if (provider === "cashondelivery") return STAGES.atDoor;
  return expiresAt ? STAGES.unpaid : STAGES.paid;
}

/**
 * Records what a buyer has ordered, and returns the buyer's order. The goods leave the shelf now, so that nobody else
 * buys them, while the order waits for the store or the gateway.
 */
export function placeCatalogOrder(
  { root, account, listProducts }: Documents,
  purchase: CatalogPurchase,
  now: string,
): PlainRecord {
  const { orderId, sessionId, ownerUid, storeId, provider, methodId = "", expiresAt = "" } = purchase;
  const shelf = { account, storeId, now, listProducts };
  const stage = findStage(purchase);
  const holdsNothing = purchase.isForKitchen ? stage !== STAGES.unpaid : purchase.holdsNothing;
  const { items, deltas } = holdsNothing ? findStock(shelf, purchase.items) : takeStock(shelf, purchase.items);
  const reservation: StockReservation = holdsNothing
    ? { inventoryReservationState: "released", inventoryReservedAt: "", inventoryRecipes: [] }
    : { inventoryReservationState: "reserved", inventoryReservedAt: now, inventoryRecipes: deltas };
  const order = describeOrder(purchase, stage, items, now);
  if (stage.session) {
    const session: CheckoutSession = {
      id: sessionId,
      ownerUid,
      storeId,
      orderId,
      provider,
      methodId,
      total: order.total,
      expiresAt,
      status: stage.session,
      storeDecision: "",
      trackingTokenHash: purchase.trackingTokenHash ?? "",
      terms: purchase.terms ?? "",
      createdAt: now,
      updatedAt: now,
    };
    root.set(SESSION_COLLECTION, sessionId, { ...session });
  }
  // The buyer knows the order by this number. The till that sells it gives it another one.
  const { orderNumber: buyerOrderNumber } = order;
  const searchKeys = getSearchKeys(order);
  const buyerOrder = { ...order, buyerOrderNumber, searchKeys, ownerUid, status: stage.inboxStatus, ...reservation };
  root.set(BUYER_ORDER_COLLECTION, orderId, buyerOrder);
  if (stage.isStoreOrder && !purchase.isForKitchen) handToStore(account, buyerOrder, now);
  tellDevices(account, storeId, ["orders", "inventory"], { now, reason: "catalog-order" });
  return buyerOrder;
}

/** Creates the store's own order. From now on the store works with it, and decides about its payment. */
export function handToStore(
  account: PlainDocuments,
  {
    ownerUid,
    searchKeys,
    inventoryReservationState,
    inventoryReservedAt,
    inventoryRecipes,
    ...order
  }: PlainRecord & { id: string },
  now: string,
): void {
  account.set("orders", order.id, {
    ...order,
    status: "pending_confirmation",
    storeConfirmationState: "pending",
    saleId: "",
    inventoryDispatch: createDispatchedPolicy({ now }),
  });
}

/** Returns the fields that both the buyer and the store read. */
function describeOrder(purchase: CatalogPurchase, stage: PaymentStage, items: SaleItem[], now: string) {
  const { orderId, sessionId, storeId, provider, customer, parcel } = purchase;
  const { shippingAmount = 0, surchargeAmount = 0 } = purchase;
  const subtotal = sumPrices(items);
  const total = withoutDust(subtotal + shippingAmount + surchargeAmount);
  const formAnswers = listOwnAnswers(asArray(customer.answers).map(toFields));
  return {
    id: orderId,
    storeId,
    orderNumber: purchase.orderNumber,
    date: now,
    createdAt: now,
    updatedAt: now,
    source: stage.source,
    paymentStatus: stage.paymentStatus,
    paymentMethod: provider === "cashondelivery" ? CASH_ON_DELIVERY_METHOD : purchase.paymentMethod,
    ...(stage.session && {
      catalogPayment: {
        sessionId,
        provider,
        ...(stage.session === "approved" && describeReceivedMoney(total, purchase.feeAmount)),
      },
    }),
    customerId: "",
    customerName: customer.name,
    customerSnapshot: customer,
    ...(formAnswers.length > 0 && { formAnswers }),
    items,
    subtotal,
    extraProfitAmount: Math.max(0, surchargeAmount),
    total,
    profileNameSnapshot: "Catálogo",
    ...(purchase.promotion && { promotion: purchase.promotion }),
    deliveryMode: purchase.deliveryMode,
    shipping: {
      enabled: purchase.deliveryMode === "shipping",
      amount: shippingAmount,
      providerAmount: shippingAmount,
      city: customer.city ?? "",
      ...(parcel && { envios99: parcel, quoteSnapshot: parcel, quoteExpiresAt: getEnvios99QuoteExpiresAt(parcel) }),
    },
    ...purchase.details,
  };
}

/** Describes the money that a gateway has received. The store gets it less the gateway's fee. */
export function describeReceivedMoney(total: number, feeAmount = 0) {
  return { grossAmount: total, feeAmount, netAmount: withoutDust(total - feeAmount), status: "approved" };
}
