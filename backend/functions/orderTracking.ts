import { SHORTEST_ORDER_QUERY, type TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { toCompactKey } from "../../src/core/rules/cloudValues";
import { type CheckoutSession, findSessionByToken } from "../catalogCheckout/checkoutSessions";
import { endOverduePayments } from "../catalogCheckout/gatewayPayments";
import { describeResult } from "../catalogCheckout/placeCheckoutOrder";
import { countAttempt } from "../deviceAccess/attempts";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { findPaidOrder, searchOrders } from "../orderTracking/trackedOrders";
import { readRecords, readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { countInMoneyOf } from "../storeMoney";
import { type StorePlace, toStoreKey } from "../storePlace";

const MOST_REFERENCES = 8;
/**
 * The most searches in ten minutes from one network in one catalog. They are enough to look up one's own orders, and
 * too few to try out phone numbers.
 */
const MOST_SEARCHES = 20;

/** Tells buyers how far their orders are. Buyers have no account. */
export const orderTrackingFunctions: FunctionGroup = {
  /** Returns the orders whose secret the device can show. It made that secret together with the order. */
  catalogOrderTrackingRemembered(request, call) {
    const place = openCatalog(request, call);
    const own = listOwnOrders(request, call, place);
    return { orders: own.map(({ order }) => order), validSessionIds: own.map(({ session }) => session.id) };
  },

  catalogOrderTrackingSearch(request, call) {
    const place = openCatalog(request, call);
    countAttempt(call.draft, `order-search/${toStoreKey(place)}/${call.callerNetwork}`, MOST_SEARCHES);
    const query = readText(request, "query");
    // A query of dashes alone would match all orders whose buyers gave no document.
    if (toCompactKey(query).length < SHORTEST_ORDER_QUERY) return { orders: [] };
    const own = new Map(listOwnOrders(request, call, place).map(({ order }) => [order.id, order]));
    return { orders: searchOrders(call, place, query).map((found) => own.get(found.id) ?? found) };
  },
};

function openCatalog(request: PlainRecord, call: FunctionCall): StorePlace {
  const place = findCatalogStore(call, readText(request, "catalogId"));
  endOverduePayments(call.draft, place);
  countInMoneyOf(call.accountDocuments(place.ownerUid).get("stores", place.storeId));
  return place;
}

interface OwnOrder {
  session: CheckoutSession;
  order: TrackedOrder;
}

function listOwnOrders(request: PlainRecord, call: FunctionCall, { ownerUid, storeId }: StorePlace): OwnOrder[] {
  const references = readRecords(request, "references").slice(0, MOST_REFERENCES);
  return references.flatMap((reference) => {
    const [sessionId, token] = [readText(reference, "sessionId"), readText(reference, "accessToken")];
    const session = findSessionByToken(call.rootDocuments, sessionId, token);
    const isOfStore = session?.ownerUid === ownerUid && session.storeId === storeId;
    const order = isOfStore && findPaidOrder(call, session);
    if (!order) return [];
    const transfer = order.paymentState === "awaiting_transfer" && describeResult(call, session).transfer;
    return [{ session, order: transfer ? { ...order, transfer } : order }];
  });
}
