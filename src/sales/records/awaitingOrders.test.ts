/*
 * Runs a table of orders through isOrderAwaitingStoreAction, then checks the rule for cash on
 * delivery by itself. The rows spread small changes over a few base orders, so a row differs from
 * its base only in what it is about. The function joins four checks with "or": a row that expects
 * true needs one of them to hold, while a row that expects false needs all four to refuse.
 */
import { expect, test } from "vitest";
import { isCashOnDeliveryPending, isOrderAwaitingStoreAction } from "./awaitingOrders";

const DAY_MS = 86_400_000;
/**
 * Counted back from now, because isPickupExpected measures the age of finished work against the
 * current time.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
/**
 * Finished, paid work without shipping, so it can wait only as a pickup. At 6 days it is still
 * within the week; at 7 days the age is no longer below the limit, and the order stops waiting.
 * The changes are spread last and so replace the defaults.
 */
const bakeCake = (days: number, changes: object = {}) => {
  const completedAt = daysAgo(days);
  const customOrder = { enabled: true, isCompleted: true, completedAt };
  return { status: "pending", paymentStatus: "paid", paymentMethod: "Efectivo", customOrder, ...changes };
};
/**
 * The status alone doesn't end the wait: the order still has to be sent until something like
 * shippedAt notes that it was.
 */
const shipped = { status: "shipped", shipping: { enabled: true } };
const paidPickup = {
  source: "catalog_payment",
  paymentStatus: "paid",
  status: "pending_delivery",
  deliveryMode: "pickup",
  paymentMethod: "card",
  catalogPayment: { status: "approved", provider: "gateway" },
};
/**
 * All three states must match together, along with a session id. The sold-out row takes the other
 * path, isPaidInVain, which needs the refusal in both the status and the confirmation state.
 */
const unconfirmed = {
  status: "pending_confirmation",
  paymentStatus: "paid_pending_confirmation",
  storeConfirmationState: "pending",
  catalogPayment: { sessionId: "c1", provider: "gateway" },
};

/**
 * Neither "pending" nor "partial" counts as paid, so finished work with this advance waits only if
 * its rest is due at the door.
 */
const advance = { status: "pending", paymentStatus: "partial", shipping: { enabled: true } };
const finished = { ...advance, customOrder: { enabled: true, statusId: "payment_pending" } };
const unfinished = { ...advance, customOrder: { enabled: true, statusId: "production" } };
const atDoor = { paymentMethod: "Contra entrega" };
const envios99 = { provider: "99envios", guideNumber: "240000418001", status: "in_transit" };
/**
 * The carrier's word is enough for a parcel with a sale behind it. For one paid at the door
 * without a sale, hasLeftForGood wants the store's own note.
 */
const travelling = { status: "pending_shipping", shipping: { enabled: true, envios99 } };

// The credit rows turn on which came first. Finished 2 days ago and paid 1 day ago means it was
// taken along before it was paid; finished 1 day ago and paid 2 days ago means it still waits.
test.each([
  { what: "to be sent", order: shipped, isAwaiting: true },
  { what: "cancelled", order: { ...shipped, status: "anulado", saleId: "v1" }, isAwaiting: false },
  { what: "on its way", order: { ...shipped, shippedAt: "2026-03-05" }, isAwaiting: false },
  { what: "paid and on its way by its carrier's word", order: { ...travelling, saleId: "v1" }, isAwaiting: false },
  {
    what: "paid at the door, and on its way by that word alone",
    order: { ...travelling, ...atDoor },
    isAwaiting: true,
  },
  {
    what: "paid at the door, and sent by the store",
    order: { ...travelling, ...atDoor, shippedAt: "2026-03-05" },
    isAwaiting: false,
  },
  {
    what: "still being made",
    order: { ...shipped, customOrder: { enabled: true, statusId: "production" } },
    isAwaiting: false,
  },
  { what: "finished, whose rest is paid at the door", order: { ...finished, ...atDoor }, isAwaiting: true },
  { what: "finished, whose rest is paid before", order: finished, isAwaiting: false },
  { what: "paid at the door and still being made", order: { ...unfinished, ...atDoor }, isAwaiting: false },
  { what: "paid and shipped", order: { ...shipped, status: "pending", paymentStatus: "Pagado" }, isAwaiting: true },
  { what: "unpaid", order: { ...shipped, status: "pending", paymentStatus: "pending" }, isAwaiting: false },
  { what: "paid, to be picked up", order: paidPickup, isAwaiting: true },
  {
    what: "paid by a confirmed transfer, to be picked up",
    order: {
      ...paidPickup,
      source: "catalog_payment_transfer",
      catalogPayment: { status: "approved", provider: "transfer" },
    },
    isAwaiting: true,
  },
  { what: "paid and finished, to be fetched", order: bakeCake(6), isAwaiting: true },
  {
    what: "finished, whose last part was paid before",
    order: bakeCake(1, { madeToOrderDownPayment: { enabled: true, status: "paid", amount: 9, remainingAmount: 0 } }),
    isAwaiting: true,
  },
  { what: "fetched", order: bakeCake(1, { status: "delivered" }), isAwaiting: false },
  { what: "finished a week ago", order: bakeCake(7), isAwaiting: false },
  { what: "finished, on credit", order: bakeCake(1, { paymentMethod: "Fiado" }), isAwaiting: false },
  {
    what: "finished on credit, and paid off since",
    order: bakeCake(2, { paymentMethod: "Fiado", paidAt: daysAgo(1) }),
    isAwaiting: false,
  },
  {
    what: "on credit, and paid off before it was finished",
    order: bakeCake(1, { paymentMethod: "Fiado", paidAt: daysAgo(2) }),
    isAwaiting: true,
  },
  { what: "paid and not confirmed", order: unconfirmed, isAwaiting: true },
  {
    what: "paid and sold out",
    order: { ...unconfirmed, status: "stock_unavailable", storeConfirmationState: "stock_unavailable" },
    isAwaiting: true,
  },
  { what: "confirmed", order: { ...unconfirmed, storeConfirmationState: "confirmed" }, isAwaiting: false },
  { what: "to be paid at the door", order: { status: "pending_delivery" }, isAwaiting: true },
])("an order $what waits for the store: $isAwaiting", ({ order, isAwaiting }) => {
  expect(isOrderAwaitingStoreAction(order)).toBe(isAwaiting);
});

test("store credit is no cash on delivery", () => {
  // Both refusals must win over the status "pending_delivery": the layaway is refused by its
  // source type although its method still says "Contra entrega".
  const order = { status: "pending_delivery", paymentMethod: "Contra entrega" };
  expect(isCashOnDeliveryPending(order)).toBe(true);
  expect(isCashOnDeliveryPending({ ...order, sourceType: "layaway" })).toBe(false);
  expect(isCashOnDeliveryPending({ ...order, paymentMethod: "Fiado" })).toBe(false);
});
