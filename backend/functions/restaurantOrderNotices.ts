import { type CheckoutSession, findSessionByToken } from "../catalogCheckout/checkoutSessions";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { followOrder, leaveOrder } from "../orderFollowers";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";

/** Far longer than a push service's tokens, which have a few hundred characters. */
const LONGEST_TOKEN = 4_096;
const LONGEST_ID = 160;

/**
 * Turns notices about an order on and off for a restaurant's guest. Guests have no account: they show the secret that
 * their device made with the order.
 */
export const restaurantOrderNoticeFunctions: FunctionGroup = {
  restaurantOrderSubscribeNotifications(request, call) {
    const session = openOrder(request, call);
    const [catalogId, token] = [readText(request, "catalogId"), readText(request, "token")];
    if (!token || token.length > LONGEST_TOKEN) {
      throw new ServiceError("INVALID_ARGUMENT", "Este dispositivo no puede recibir avisos.");
    }
    followOrder(call.draft, session, { catalogId, token, deviceId: readDevice(request) });
    return { subscribed: true };
  },

  restaurantOrderUnsubscribeNotifications(request, call) {
    leaveOrder(call.draft, openOrder(request, call), readDevice(request));
    return { subscribed: false };
  },
};

function openOrder(request: PlainRecord, call: FunctionCall): CheckoutSession {
  const { ownerUid, storeId } = findCatalogStore(call, readText(request, "catalogId"));
  const [sessionId, accessToken] = [readText(request, "sessionId"), readText(request, "accessToken")];
  const session = findSessionByToken(call.rootDocuments, sessionId, accessToken);
  if (session?.ownerUid === ownerUid && session.storeId === storeId) return session;
  throw new ServiceError("NOT_FOUND", "No encontramos este pedido.");
}

function readDevice(request: PlainRecord): string {
  const deviceId = readText(request, "deviceId");
  if (deviceId && deviceId.length <= LONGEST_ID) return deviceId;
  throw new ServiceError("INVALID_ARGUMENT", "Falta el dispositivo.");
}
