import { toFields } from "../../src/core/rules/cloudValues";
import { isOrderPaid } from "../../src/core/rules/orderState";
import { normalizeWhatsAppNumber } from "../../src/core/rules/whatsApp";
import { getCurrentCustomOrderStatus } from "../../src/sales/customOrders/customOrderState";
import { isCustomOrderFinished } from "../../src/sales/records/orderStatus";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { readSession, SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import { addTime } from "../chance";
import { isStoreDeleted } from "../deletion/deletedStores";
import type { Draft, RowChange } from "../draft";
import { collectionTable, tableCollection } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { followOrders, isReturned, listBuyersOrderIds, openOrders } from "../orderTracking/orderChanges";
import { describeProgress, endedOrderStates } from "../orderTracking/orderProgress";
import type { OrderRecords } from "../orderTracking/orderRecords";
import { getBuyersNumber } from "../orderTracking/searchKeys";
import { findOrderRecords } from "../orderTracking/trackedOrders";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type StorePlace, toStoreKey } from "../storePlace";
import { findNumber, readPreferences } from "./connections";
import { findTemplate, listEvents, queueNotice } from "./notices";

/** The steps of an order that aren't news any more, whether or not the customer was told of them. */
interface KnownSteps {
  steps: string[];
}

export const STEP_TABLE = "whatsapp-order-steps";
const FOLLOWED_MS = 180 * 24 * 60 * 60_000;

/**
 * Tells customers of each step of their order. This is only for buyers who agreed to it while they ordered. Their
 * consent is stored with their number in the record that only functions write.
 */
export const customerNoticeFollowers = followOrders("A customer's notice wasn't queued", (draft, change) => {
  const isNew = change.table === collectionTable(BUYER_ORDER_COLLECTION) && !change.before && !isReturned(change);
  for (const orderId of listOrderIds(draft, change)) followOrder(draft, orderId, isNew);
});

function listOrderIds(draft: Draft, change: RowChange): string[] {
  if (tableCollection(change.table) !== SESSION_COLLECTION) return listBuyersOrderIds(draft, change);
  const session = readSession(new PlainDocuments(draft, ""), change.key);
  return session ? [session.orderId] : [];
}

function followOrder(draft: Draft, orderId: string, isNew: boolean): void {
  const buyerOrder = new PlainDocuments(draft, "").get(BUYER_ORDER_COLLECTION, orderId);
  if (buyerOrder?.whatsappNotifications !== true) return;
  const place = { ownerUid: readText(buyerOrder, "ownerUid"), storeId: readText(buyerOrder, "storeId") };
  const key = `${toStoreKey(place)}/${orderId}`;
  // Customers who ordered before the store had a number aren't told of the later steps either.
  const begins = isNew && findNumber(draft, place);
  const known = draft.get<KnownSteps>(STEP_TABLE, key) ?? (begins ? { steps: [] } : undefined);
  if (!known || isStoreDeleted(draft, place)) return;
  const news = listSteps(findOrderRecords(openOrders(draft), orderId)).filter(({ id }) => !known.steps.includes(id));
  if (news.length === 0 && !isNew) return;
  const steps = [...known.steps, ...news.map(({ id }) => id)];
  draft.set(STEP_TABLE, key, { steps }, { until: addTime(draft.now, FOLLOWED_MS) });
  tellNews(draft, place, { ...buyerOrder, id: orderId }, news);
}

/** Queues one notice for all steps that come at once: the first one that the store has set up. */
function tellNews(draft: Draft, place: StorePlace, buyerOrder: PlainRecord, news: readonly OrderStep[]): void {
  const preferences = readPreferences(draft, place);
  const to = normalizeWhatsAppNumber(toFields(buyerOrder.customerSnapshot).phone);
  if (!to || !preferences.enabled || !findNumber(draft, place)) return;
  const store = new PlainDocuments(draft, accountDataPath(place.ownerUid)).get("stores", place.storeId) ?? {};
  for (const { id, eventType, detail } of news) {
    const template = listEvents(store).some((event) => event.id === eventType) && findTemplate(preferences, eventType);
    if (!template) continue;
    const parameters = [getBuyersNumber(buyerOrder), ...(detail ? [detail] : [])];
    const orderId = readText(buyerOrder, "id");
    queueNotice(draft, { ...place, id: `${orderId}_${id}`, eventType, orderId, to, template, parameters });
    return;
  }
}

interface OrderStep {
  id: string;
  eventType: string;
  /** What the notice says besides the order's number. */
  detail?: string;
}

const SENT = ["shipped", "dispatched"];

/** Lists the steps that an order has reached, latest first. */
export function listSteps(records: OrderRecords): OrderStep[] {
  const { session, storeOrder } = records;
  const { statusId } = describeProgress(records);
  // A buyer who leaves the gateway's page hasn't ordered anything yet.
  if (statusId === "pending_payment" || endedOrderStates.includes(statusId)) return [];
  const work = toFields(storeOrder?.customOrder).enabled === true ? storeOrder : undefined;
  const step = work && getCurrentCustomOrderStatus(work);
  const isReady = statusId === "ready" || (statusId === "confirmed" && work && isCustomOrderFinished(work));
  const isPaid = session?.status === "approved" || (storeOrder && isOrderPaid(storeOrder));
  const simple = (eventType: string): OrderStep => ({ id: eventType, eventType });
  return [
    ...(SENT.includes(statusId) ? [simple("order_shipped")] : []),
    ...(isReady ? [simple("order_ready")] : []),
    ...(step && !step.initial
      ? [{ id: `work_${step.id}`, eventType: "custom_order_status_changed", detail: step.label }]
      : []),
    ...(isPaid ? [simple("order_paid")] : []),
    simple("order_created"),
  ];
}
