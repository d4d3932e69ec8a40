import type { CheckoutSessionStatus } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { mapWithConcurrency } from "../../src/core/runtime/mapWithConcurrency";
import { holdsReservedStock } from "../../src/pos/cart/staleReservations";
import { buildStoreCancellationPatch } from "../../src/sales/inbox/catalogInbox";
import { addTime } from "../chance";
import { isStoreDeleted } from "../deletion/deletedStores";
import type { Draft, RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { sendToKitchen, takeBackGuestPayment } from "../restaurant/guestOrders";
import type { GatewayNotice } from "../services/gateways";
import { returnHeldStock } from "../stock/lackingSales";
import { takeStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import { type StorePlace, toStoreKey } from "../storePlace";
import { BUYER_ORDER_COLLECTION, describeReceivedMoney, handToStore } from "./catalogOrders";
import { type CheckoutSession, readSession, SESSION_COLLECTION } from "./checkoutSessions";
import { findOrdersAnew } from "./repeatedOrders";
import { findPayment, turnDownPayment } from "./storeDecisions";

/** A gateway's notice. Whoever passes it on has checked its signature. */
type CheckedNotice = Pick<GatewayNotice, "sessionId" | "outcome"> &
  // The amount must be what the order costs.
  Partial<Pick<GatewayNotice, "amount" | "feeAmount">>;

/**
 * Decides what becomes of a payment at a gateway. Its goods are held from the start, and are returned once, whatever
 * ends the payment.
 *
 *   pending_gateway ──approved───────────────────────► approved ──refunded, chargeback──► ended by the gateway
 *         │                                               ▲
 *         └─declined, failed, cancelled, expired──► ended ┘ (money that comes late)
 *
 * Money that comes late buys the goods if they are still there. Otherwise the store has to return it
 * ("stock_unavailable"). The store also returns it when the buyer has ordered the same in another way since
 * ("repeated").
 *
 * The same notice may come any number of times.
 */
export function settlePayment(
  draft: Draft,
  { sessionId, outcome, amount, feeAmount = 0 }: CheckedNotice,
  now = draft.now,
): CheckoutSession {
  const root = new PlainDocuments(draft, "");
  const session = findGatewaySession(draft, sessionId);
  if (!session) throw new ServiceError("NOT_FOUND", "Este pago no existe.");
  const settlement = {
    draft,
    root,
    account: new PlainDocuments(draft, accountDataPath(session.ownerUid)),
    session,
    now,
  };
  const isPaid = session.status === "approved";
  if (outcome === "approved") {
    if (amount !== undefined && amount !== session.total) {
      throw new ServiceError("FAILED_PRECONDITION", "El valor pagado no es el del pedido.");
    }
    if (canStillBePaid(session)) takeMoney(settlement, feeAmount);
  } else if (outcome === "refunded" || outcome === "chargeback") {
    if (isPaid) takeMoneyBack(settlement, outcome);
  } else if (session.status === "pending_gateway") endUnpaid(settlement, outcome);
  forgetDeadline(draft, sessionId);
  return readSession(root, sessionId) ?? session;
}

/** Returns undefined when the store was deleted meanwhile, since nothing may bring it back. */
function findGatewaySession(draft: Draft, sessionId: string): CheckoutSession | undefined {
  const session = readSession(new PlainDocuments(draft, ""), sessionId);
  const isAtGateway = session && session.provider !== "transfer" && session.provider !== "cashondelivery";
  return isAtGateway && !isStoreDeleted(draft, session) ? session : undefined;
}

interface Settlement {
  draft: Draft;
  root: PlainDocuments;
  account: PlainDocuments;
  session: CheckoutSession;
  now: string;
}

const canStillBePaid = ({ status }: CheckoutSession) =>
  ["pending_gateway", "declined", "failed", "cancelled", "expired"].includes(status);

function takeMoney({ draft, root, account, session, now }: Settlement, feeAmount: number): void {
  const { id, orderId, provider, storeId, total } = session;
  const ended: PlainRecord = { ...root.get(BUYER_ORDER_COLLECTION, orderId), id: orderId };
  const isForKitchen = isRestaurantModeEnabled(account.get("stores", storeId));
  const isRepeated = session.status !== "pending_gateway" && isOrderedAnew(draft, session);
  const isHeld = holdsReservedStock(ended) || isForKitchen;
  const reservation = isHeld ? {} : isRepeated ? undefined : reserveAgain({ account, storeId, now }, ended);
  const order = {
    ...Object.fromEntries(Object.entries(ended).filter(([name]) => !CANCELLATION_FIELDS.includes(name))),
    ...reservation,
    id: orderId,
    paymentStatus: "paid_pending_confirmation",
    updatedAt: now,
    catalogPayment: { sessionId: id, provider, paidAt: now, ...describeReceivedMoney(total, feeAmount) },
  };
  root.set(BUYER_ORDER_COLLECTION, orderId, { ...order, status: "paid" });
  if (isForKitchen) sendToKitchen(draft, order, { isRepeated });
  else handToStore(account, order, now);
  if (!reservation) {
    const status = isRepeated ? "repeated" : "stock_unavailable";
    account.update("orders", orderId, { status, storeConfirmationState: status });
  }
  root.update(SESSION_COLLECTION, id, { status: "approved", updatedAt: now });
  tellDevices(account, storeId, ["orders", "inventory"], { now, reason: "catalog-payment" });
}

/**
 * Returns whether the buyer has ordered the same again since. Newer orders that still wait for their own gateway are
 * cancelled instead: the buyer gets what they have paid first.
 */
function isOrderedAnew(draft: Draft, session: CheckoutSession): boolean {
  const others = findOrdersAnew(draft, session);
  const unpaid = others.flatMap((other) => (other.session?.status === "pending_gateway" ? other.session.id : []));
  if (others.length > unpaid.length) return true;
  for (const sessionId of unpaid) settlePayment(draft, { sessionId, outcome: "cancelled" });
  return false;
}

const CANCELLATION_FIELDS = Object.keys(buildStoreCancellationPatch(""));

/** Returns undefined when others have bought the goods meanwhile. */
function reserveAgain(shelf: Parameters<typeof takeStock>[0], buyerOrder: PlainRecord): PlainRecord | undefined {
  try {
    const { items, deltas } = takeStock(shelf, readRecords(buyerOrder, "items"));
    const reserved = { inventoryReservationState: "reserved", inventoryReservedAt: shelf.now };
    return { ...reserved, inventoryRecipes: deltas, items };
  } catch (error) {
    if (error instanceof ServiceError) return undefined;
    throw error;
  }
}

function endUnpaid({ draft, root, session, now }: Settlement, status: CheckoutSessionStatus): void {
  const { id, orderId } = session;
  root.update(SESSION_COLLECTION, id, { status, updatedAt: now });
  const buyerOrder = root.get(BUYER_ORDER_COLLECTION, orderId);
  if (!buyerOrder) return;
  releaseReservation(draft, session, buyerOrder);
  const { cancelledByStore, ...cancellation } = buildStoreCancellationPatch(now);
  root.update(BUYER_ORDER_COLLECTION, orderId, {
    ...cancellation,
    cancellationReason: `payment_${status}`,
    paymentStatus: status,
    inventoryReservationState: "released",
  });
}

/** Returns the goods of a buyer's order to the shelf, if the order still holds them. */
export function releaseReservation(draft: Draft, place: StorePlace, buyerOrder: PlainRecord): void {
  if (!holdsReservedStock(buyerOrder)) return;
  returnHeldStock(draft, place, buyerOrder);
  const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
  tellDevices(account, place.storeId, ["inventory"], { now: draft.now, reason: "catalog-reservation" });
}

/**
 * Handles money that the gateway has returned to the buyer. What the store has already sold stays a sale, which only
 * people can void.
 */
function takeMoneyBack({ draft, root, account, session, now }: Settlement, status: "refunded" | "chargeback"): void {
  const isInKitchen = takeBackGuestPayment(draft, session, status);
  const payment = isInKitchen ? undefined : findPayment(draft, session, now);
  const marks = { paymentStatus: status, "catalogPayment.status": status, updatedAt: now };
  if (payment && session.storeDecision === "") {
    turnDownPayment(payment, "refunded", "La pasarela devolvió el dinero al comprador.");
  }
  if (payment) account.update("orders", session.orderId, marks);
  root.update(SESSION_COLLECTION, session.id, { status, updatedAt: now });
  tellDevices(account, session.storeId, ["orders"], { now, reason: "catalog-payment" });
}

/** Holds the payments that a gateway may still take, by session, so that only these have to be checked. */
const DEADLINES_TABLE = "catalog-payment-deadlines";

interface Deadline {
  expiresAt: string;
  storeKey: string;
}

/** How long the goods are held for the gateway's answer. */
const PAYMENT_LIMIT_MS = 30 * 60_000;

export function getPaymentDeadline(now: string): string {
  return addTime(now, PAYMENT_LIMIT_MS);
}

export function keepDeadline(draft: Draft, { id, expiresAt, ...place }: CheckoutSession): void {
  draft.set(DEADLINES_TABLE, id, { expiresAt, storeKey: toStoreKey(place) } satisfies Deadline);
}

function forgetDeadline(draft: Draft, sessionId: string): void {
  draft.delete(DEADLINES_TABLE, sessionId);
}

/** Returns goods that nobody paid for in time. Called before anybody is told what this store has. */
export function endOverduePayments(draft: Draft, place: StorePlace): void {
  const deadlines = draft.find<Deadline>(DEADLINES_TABLE, { storeKey: toStoreKey(place) });
  for (const [sessionId, { expiresAt }] of deadlines) if (expiresAt <= draft.now) endOverdue(draft, sessionId);
}

/** The most payments that one run ends. The next run comes a minute later. */
const MOST_ENDED = 200;
const ENDED_AT_ONCE = 5;
/** How long a payment that can't be ended is put off, so that the others come first. */
const SET_ASIDE_MS = 10 * 60_000;

/**
 * Ends overdue payments in all stores, since tills sell the same goods. If the records of one store are broken, only
 * that store's goods stay held.
 */
export async function endAllOverduePayments(change: RunChange, now = new Date().toISOString()): Promise<void> {
  const end = ([sessionId, deadline]: [string, Deadline]) =>
    change((draft) => endOverdue(draft, sessionId)).catch((error) => {
      console.error(error);
      const expiresAt = addTime(now, SET_ASIDE_MS);
      return change((draft) => draft.set(DEADLINES_TABLE, sessionId, { ...deadline, expiresAt } satisfies Deadline));
    });
  await mapWithConcurrency(await change((draft) => findOverdue(draft, now)), end, ENDED_AT_ONCE);
}

/** Usually there is none, which a single row shows. */
function findOverdue(draft: Draft, now: string): [sessionId: string, Deadline][] {
  const findOldest = (limit: number) =>
    draft
      .findPage<Deadline>(DEADLINES_TABLE, {}, { oldestBy: "expiresAt", limit })
      .filter(([, { expiresAt }]) => expiresAt <= now);
  return findOldest(1).length > 0 ? findOldest(MOST_ENDED) : [];
}

function endOverdue(draft: Draft, sessionId: string): void {
  if (findGatewaySession(draft, sessionId)) settlePayment(draft, { sessionId, outcome: "expired" });
  else forgetDeadline(draft, sessionId);
}
