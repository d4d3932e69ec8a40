import { toFields } from "../../src/core/rules/cloudValues";
import { isOrderPaid } from "../../src/core/rules/orderState";
import { normalizeWhatsAppNumber } from "../../src/core/rules/whatsApp";
import { getCurrentCustomOrderStatus } from "../../src/sales/customOrders/customOrderState";
import { isCustomOrderFinished } from "../../src/sales/records/orderStatus";
import { isStoreDeleted, type StorePlace, toStoreKey } from "../accessRules";
import { asInCloud } from "../asInCloud";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import { type CheckoutSession, SESSION_COLLECTION } from "../catalogCheckout/checkoutSessions";
import { addTime } from "../chance";
import type { Database } from "../database";
import type { Draft, RowChange } from "../draft";
import { collectionTable, tableCollection } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { describeProgress, endedOrderStates } from "../orderTracking/orderProgress";
import type { OrderRecords } from "../orderTracking/orderSteps";
import { getBuyersNumber } from "../orderTracking/searchKeys";
import { findOrderRecords } from "../orderTracking/trackedOrders";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findNumber, NUMBER_TABLE, readPreferences } from "./connections";
import { findTemplate, listEvents, queueNotice } from "./notices";

/** Which steps of an order are no news any more, told or not. */
interface KnownSteps {
  steps: string[];
}

export const STEP_TABLE = "whatsapp-order-steps";
const FOLLOWED_MS = 180 * 24 * 60 * 60_000;

/**
 * Customers hear of each step of their order, whoever takes it: the store's devices write their orders without a function. Only
 * buyers who have agreed to it while they ordered: that stands in the record that functions alone write, with their number.
 */
export function tellCustomersOfOrders(database: Database): void {
  database.subscribe((changes) => {
    const [anyNumber] = database.rows(NUMBER_TABLE);
    if (!anyNumber) return;
    for (const change of changes.filter(concernsOrder)) {
      database
        .change(asInCloud((draft) => tellOfOrder(draft, change)))
        .catch((error) => console.warn("A customer's notice wasn't queued:", error));
    }
  });
}

function concernsOrder({ table }: RowChange): boolean {
  const collection = tableCollection(table) ?? "";
  return [BUYER_ORDER_COLLECTION, SESSION_COLLECTION].includes(collection) || collection.endsWith("/orders");
}

function tellOfOrder(draft: Draft, change: RowChange): void {
  const isNew = change.table === collectionTable(BUYER_ORDER_COLLECTION) && !change.before;
  for (const orderId of listBuyersOrders(draft, change)) followOrder(draft, orderId, isNew);
}

/** What the store works with has the id of the buyer's order, unless a till has made it of that one. */
function listBuyersOrders(draft: Draft, { table, key }: RowChange): string[] {
  const root = new PlainDocuments(draft, "");
  const collection = tableCollection(table);
  if (collection === BUYER_ORDER_COLLECTION) return [key];
  if (collection === SESSION_COLLECTION) {
    const session = root.get(SESSION_COLLECTION, key) as CheckoutSession | undefined;
    return session ? [session.orderId] : [];
  }
  return [key, ...root.find(BUYER_ORDER_COLLECTION, { quorviOrderId: key }).map(([id]) => id)];
}

function followOrder(draft: Draft, orderId: string, isNew: boolean): void {
  const records = findOrderRecords(
    {
      rootDocuments: new PlainDocuments(draft, ""),
      accountDocuments: (ownerUid) => new PlainDocuments(draft, accountDataPath(ownerUid)),
    },
    orderId,
  );
  const { buyerOrder } = records;
  if (buyerOrder?.whatsappNotifications !== true) return;
  const place = { ownerUid: readText(buyerOrder, "ownerUid"), storeId: readText(buyerOrder, "storeId") };
  const key = `${toStoreKey(place)}/${orderId}`;
  // Nobody hears of the later steps of what they ordered before the store had a number.
  const begins = isNew && findNumber(draft, place);
  const known = draft.get<KnownSteps>(STEP_TABLE, key) ?? (begins ? { steps: [] } : undefined);
  if (!known || isStoreDeleted(draft, place)) return;
  const news = listSteps(records).filter(({ id }) => !known.steps.includes(id));
  if (news.length === 0 && !isNew) return;
  const steps = [...known.steps, ...news.map(({ id }) => id)];
  draft.set(STEP_TABLE, key, { steps }, { until: addTime(draft.now, FOLLOWED_MS) });
  tellNews(draft, place, { ...buyerOrder, id: orderId }, news);
}

/** What comes at once is told by one notice: the first that the store has set up. */
function tellNews(draft: Draft, place: StorePlace, buyerOrder: PlainRecord, news: readonly OrderStep[]): void {
  const preferences = readPreferences(draft, place);
  const to = normalizeWhatsAppNumber(toFields(buyerOrder.customerSnapshot).phone);
  if (!to || !preferences.enabled || !findNumber(draft, place)) return;
  const store = new PlainDocuments(draft, accountDataPath(place.ownerUid)).get("stores", place.storeId) ?? {};
  for (const { id, eventType, detail } of news) {
    const template = listEvents(store).some((event) => event.id === eventType) && findTemplate(preferences, eventType);
    if (!template) continue;
    const parameters = [getBuyersNumber(buyerOrder), ...(detail ? [detail] : [])];
    queueNotice(draft, { ...place, id: `${readText(buyerOrder, "id")}_${id}`, eventType, to, template, parameters });
    return;
  }
}

interface OrderStep {
  id: string;
  eventType: string;
  /** What the text says besides the order's number. */
  detail?: string;
}

const SENT = ["shipped", "dispatched"];

/** All that is true of an order now, the latest first. */
export function listSteps(records: OrderRecords): OrderStep[] {
  const { session, storeOrder } = records;
  const { statusId } = describeProgress(records);
  // Whoever leaves the gateway's page has ordered nothing yet.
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
