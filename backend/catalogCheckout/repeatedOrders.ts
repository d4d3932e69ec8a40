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

/**
 * Finds orders in which this order's buyer has ordered or paid the same goods since, in whatever way, and will still
 * get them.
 */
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

/**
 * Returns when the buyer last said that they want the order. An order that they had abandoned may be paid after the
 * next one was placed.
 */
const getLatestWish = (order: PlainRecord): string =>
  readText(toFields(order.catalogPayment), "paidAt") || readText(order, "createdAt");
