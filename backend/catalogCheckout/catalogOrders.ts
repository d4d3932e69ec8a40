import type { CheckoutSessionStatus } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../src/core/rules/methodNames";
import { withoutDust } from "../../src/core/rules/recordAmounts";
import { asArray } from "../../src/core/rules/text";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { InventoryDelta } from "../../src/goods/stock/inventoryDeltas";
import type { AppliedPromotionSnapshot } from "../../src/pos/promotions/appliedPromotion";
import { listOwnAnswers } from "../../src/sales/records/formAnswers";
import { createDispatchedPolicy } from "../../src/sales/records/inventoryDispatch";
import type { SaleItem } from "../../src/sales/records/saleItems";
import { getEnvios99QuoteExpiresAt } from "../../src/shipping/quoteExpiry";
import type { StorePlace } from "../accessRules";
import type { PlainRecord } from "../firestore/values";
import { getSearchKeys } from "../orderTracking/searchKeys";
import type { PlainDocuments } from "../plainDocuments";
import { findStock, takeStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import { type CheckoutSession, SESSION_COLLECTION } from "./checkoutSessions";

/**
 * Up to three documents tell of what somebody bought in a store's public catalog:
 *
 * | document                                  | holds                                            | is read by        |
 * |-------------------------------------------|--------------------------------------------------|-------------------|
 * | `catalog_checkout_sessions/{sessionId}`   | how it is paid, and what the store decided       | functions alone   |
 * | `public_catalog_orders/{orderId}`         | what the buyer sent, and the stock held for it   | the store's inbox |
 * | `orders/{orderId}` of the store's account | what the store works with, and may have changed  | the store         |
 *
 * What the buyer only talks over with the store has no session. An order of the store comes of it when a till sells it, as
 * of one that is paid at the door; a gateway's, when it has the money. A restaurant's kitchen gets each of them at once.
 */
export const BUYER_ORDER_COLLECTION = "public_catalog_orders";

/** What the buyer's order says of the goods that it holds back. */
interface StockReservation {
  inventoryReservationState: "reserved" | "consumed" | "released";
  inventoryReservedAt: string;
  /** What it took of each product. */
  inventoryRecipes: InventoryDelta[];
}

export interface CatalogPurchase extends StorePlace, PaymentDetails {
  orderId: string;
  /** Empty without a payment here. */
  sessionId: string;
  orderNumber: string;
  /** "transfer", "cashondelivery" or the gateway. Empty for what the buyer talks over with the store. */
  provider: string;
  /** As the store's lists call it. */
  paymentMethod: string;
  /** What the gateway keeps. */
  feeAmount?: number;
  customer: PlainRecord & { name: string };
  items: readonly object[];
  deliveryMode: "pickup" | "shipping";
  shippingAmount?: number;
  /** What the store adds for the gateway. Below 0 where that takes no centavos. */
  surchargeAmount?: number;
  promotion?: AppliedPromotionSnapshot | null;
  /** The carrier's offer that the buyer took: the guide is made from it. */
  parcel?: PlainRecord;
  /** Its goods are there, and stay on the shelf until a till sells them. Only for what the buyer talks over with the store. */
  holdsNothing?: boolean;
  /** A restaurant's own order takes the goods, as soon as the kitchen gets it: see `../restaurant/guestOrders`. */
  isForKitchen?: boolean;
  /** What else the store should know: `source`, `orderNote` … */
  details?: PlainRecord;
}

/** A gateway that is still to take the money has until `expiresAt`. */
type PaymentDetails = Partial<Pick<CheckoutSession, "methodId" | "trackingTokenHash" | "terms" | "expiresAt">>;

interface Documents {
  root: PlainDocuments;
  account: PlainDocuments;
  /** For whoever has read them in this call already. */
  listProducts?: () => readonly InventoryProduct[];
}

/** What each way to pay makes of an order. A paid one is no cart to be charged: it stays out of the sale screen's inbox. */
interface PaymentStage {
  /** None for what isn't paid here. */
  session?: CheckoutSessionStatus;
  source: string;
  paymentStatus: string;
  inboxStatus: string;
  /** The store works with it at once, and no till has to make an order of it. */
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
 * Records what a buyer has ordered. Its goods leave the shelf now, so that nobody else buys them, and it waits for the store,
 * or for the gateway. Gives the buyer's order.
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
  // The till that sells it gives it a number of its own. The buyer knows it by this one.
  const { orderNumber: buyerOrderNumber } = order;
  const searchKeys = getSearchKeys(order);
  const buyerOrder = { ...order, buyerOrderNumber, searchKeys, ownerUid, status: stage.inboxStatus, ...reservation };
  root.set(BUYER_ORDER_COLLECTION, orderId, buyerOrder);
  if (stage.isStoreOrder && !purchase.isForKitchen) handToStore(account, buyerOrder, now);
  tellDevices(account, storeId, ["orders", "inventory"], { now, reason: "catalog-order" });
  return buyerOrder;
}

/** From here on the store works with the order, and decides about its payment. */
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

/** What the buyer and the store both read. */
function describeOrder(purchase: CatalogPurchase, stage: PaymentStage, items: SaleItem[], now: string) {
  const { orderId, sessionId, storeId, provider, customer, parcel } = purchase;
  const { shippingAmount = 0, surchargeAmount = 0 } = purchase;
  const subtotal = withoutDust(items.reduce((sum, item) => sum + item.price * item.quantity, 0));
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

/** A gateway keeps its fee. */
export function describeReceivedMoney(total: number, feeAmount = 0) {
  return { grossAmount: total, feeAmount, netAmount: withoutDust(total - feeAmount), status: "approved" };
}
