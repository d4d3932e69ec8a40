import { toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import type { StoredRecord } from "../state/collections";
import { countLeftOut, isLeftOut } from "../state/oldOrders";
import { showDeviceList } from "./deviceLists";

/** Reads a restaurant's orders that aren't in memory, or only the wanted ones of them. */
export async function readOldOrders(
  storeId: string,
  isWanted = (_order: StoredRecord): boolean => true,
): Promise<StoredRecord[]> {
  await showDeviceList("orders", storeId);
  if (countLeftOut("orders", storeId) === 0) return [];
  return listCachedRecordsInTurns<StoredRecord>("orders", storeId, (order) =>
    isLeftOut(order) && isWanted(order) ? shorten(order) : undefined,
  );
}

/** Leaves out what only the kitchen and the bill need: there can be a hundred thousand. */
function shorten({ account: _account, inventoryRecipes: _recipes, ...order }: StoredRecord): StoredRecord {
  const items = asArray(order.items).map((item) => {
    const { kitchen: _kitchen, ...line } = toFields(item);
    return line;
  });
  return { ...order, items };
}
