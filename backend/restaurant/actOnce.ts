import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readNumber, readText } from "../plainData";
import type { Restaurant } from "./openRestaurant";

/**
 * Carries out an action on an order once, however often the device asks for it: the answer may have been lost on its
 * way. What was refused can be asked for again.
 */
export function actOnce(
  restaurant: Restaurant,
  call: FunctionCall,
  request: PlainRecord,
  act: () => PlainRecord,
): PlainRecord {
  const { account, place } = restaurant;
  const orderId = readText(request, "orderId");
  const actionId = readText(request, "actionId");
  // Without an id, the action itself has to notice what was done already.
  if (!actionId) return { orderId, idempotent: false, ...act() };
  let isRepeated = true;
  const answer = call.once(place.ownerUid, `${place.storeId}/${orderId}/${actionId}`, () => {
    isRepeated = false;
    return { orderId, idempotent: false, ...act() };
  });
  if (!isRepeated) return answer;
  const order = account.get("orders", orderId);
  // The order keeps its time, since nothing changed that devices would have to read again.
  if (order)
    account.update("orders", orderId, { duplicatePreventedCount: readNumber(order, "duplicatePreventedCount") + 1 });
  return { ...answer, idempotent: true };
}
