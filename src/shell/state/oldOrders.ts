import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";

/**
 * A restaurant closes some fifty thousand orders a year, more than a phone has room for in memory. Those that nothing
 * has changed for a month stay on the device alone:
 *
 *   the cloud, the device ──> is it old? ──no──> memory, and the pages
 *                                  └──yes──> only its id is kept, since the device has it all the same
 */
const KEPT_MS = 31 * 24 * 60 * 60_000;

const leftOut = new Map<string, Set<string>>();

/** Its money is in the sales of its payments, and the operations page finds it by its number. */
function isOldOrder(order: Fields): boolean {
  const { restaurantMode, restaurantStatus, saleId, shipping, updatedAt, date } = order;
  const isSettled = restaurantMode === true && ((restaurantStatus === "closed" && saleId) || isVoid(order));
  if (!isSettled || toFields(shipping).envios99 || isLocallyDirtyRecord(order)) return false;
  return (toTimestampMs(updatedAt) ?? toTimestampMs(date) ?? Date.now()) < Date.now() - KEPT_MS;
}

/** Whether a record stays out of memory. */
export function leaveOut(collectionName: string, record: object): boolean {
  if (collectionName !== "orders") return false;
  const order = toFields(record);
  const [storeId, id] = [toText(order.storeId), toText(order.id)];
  const ids = leftOut.get(storeId) ?? new Set();
  const isOld = isOldOrder(order);
  if (isOld) leftOut.set(storeId, ids.add(id));
  else ids.delete(id);
  return isOld;
}

export const isLeftOut = ({ storeId = "", id }: { storeId?: string; id: string }): boolean =>
  leftOut.get(storeId)?.has(id) === true;

export const countLeftOut = (collectionName: string, storeId: string): number =>
  collectionName === "orders" ? (leftOut.get(storeId)?.size ?? 0) : 0;

/** For those that the store no longer has. */
export function forgetLeftOut(storeId: string, ids: readonly string[]): void {
  for (const id of ids) leftOut.get(storeId)?.delete(id);
}

export const forgetAllLeftOut = () => leftOut.clear();
