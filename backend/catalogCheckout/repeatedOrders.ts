import { toFields } from "../../src/core/rules/cloudValues";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import { openOrders } from "../orderTracking/orderChanges";
import { describeProgress, endedOrderStates } from "../orderTracking/orderProgress";
import type { OrderRecords } from "../orderTracking/orderRecords";
import { getSearchKeys } from "../orderTracking/searchKeys";
import { findOrderRecords } from "../orderTracking/trackedOrders";
import { readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { BUYER_ORDER_COLLECTION } from "./catalogOrders";
import type { CheckoutSession } from "./checkoutSessions";
import { describeCart } from "./describeCart";

/** What the buyer of this order has ordered or paid of the same goods since, in whatever way, and still gets. */
export function findOrdersAnew(draft: Draft, session: CheckoutSession): OrderRecords[] {
  const { ownerUid, storeId, orderId, createdAt } = session;
  const root = new PlainDocuments(draft, "");
  const first = root.get(BUYER_ORDER_COLLECTION, orderId) ?? {};
  const { phone } = getSearchKeys(first);
  if (!phone) return [];
  return root
    .find(BUYER_ORDER_COLLECTION, { ownerUid, storeId, "searchKeys.phone": phone })
    .filter(([id, order]) => id !== orderId && getLatestWish(order) >= createdAt)
    .filter(([, order]) => describeCart(order) === describeCart(first))
    .map(([id]) => findOrderRecords(openOrders(draft), id))
    .filter((records) => !endedOrderStates.includes(describeProgress(records).statusId));
}

/** When its buyer last said that they want it: an order that they had left may be paid after the next one was made. */
const getLatestWish = (order: PlainRecord): string =>
  readText(toFields(order.catalogPayment), "paidAt") || readText(order, "createdAt");
