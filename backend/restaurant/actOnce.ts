import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readNumber, readText } from "../plainData";
import type { Restaurant } from "./openRestaurant";

/**
 * Does what somebody asked for about an order once, however often their device asks: the answer may have been lost on its way. What was
 * refused can be asked for again.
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
  // Without a name, an action is known by what it leaves alone.
  if (!actionId) return { orderId, idempotent: false, ...act() };
  let isRepeated = true;
  const answer = call.once(place.ownerUid, `${place.storeId}/${orderId}/${actionId}`, () => {
    isRepeated = false;
    return { orderId, idempotent: false, ...act() };
  });
  if (!isRepeated) return answer;
  const order = account.get("orders", orderId);
  // It changed nothing that anybody has to read again: its time stays.
  if (order)
    account.update("orders", orderId, { duplicatePreventedCount: readNumber(order, "duplicatePreventedCount") + 1 });
  return { ...answer, idempotent: true };
}
