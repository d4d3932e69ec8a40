import { SHORTEST_ORDER_QUERY, type TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { toCompactKey } from "../../src/core/rules/cloudValues";
import { type StorePlace, toStoreKey } from "../accessRules";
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

const MOST_REFERENCES = 8;
/** In ten minutes, in one catalog. Enough to look after one's own orders, and too few to go through telephone numbers. */
const MOST_SEARCHES = 20;

/** How far a store's orders are, for the buyers who sent them. Nobody of them has an account. */
export const orderTrackingFunctions: FunctionGroup = {
  /** Of those for which the device shows the secret that it made with the order. */
  catalogOrderTrackingRemembered(request, call) {
    const place = openCatalog(request, call);
    const own = listOwnOrders(request, call, place);
    return { orders: own.map(({ order }) => order), validSessionIds: own.map(({ session }) => session.id) };
  },

  catalogOrderTrackingSearch(request, call) {
    const place = openCatalog(request, call);
    countAttempt(call.draft, `order-search/${toStoreKey(place)}/${call.callerNetwork}`, MOST_SEARCHES);
    const query = readText(request, "query");
    // Dashes alone would name every order whose buyer has no document.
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
