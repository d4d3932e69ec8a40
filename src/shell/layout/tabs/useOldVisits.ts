import { useEffect, useState } from "react";
import { readHistoryCustomer } from "../../../customers/customerHistory/customerHistory";
import { hasRegisteredValue } from "../../../customers/customerList";
import { isOnItsWay } from "../../../ui/EmptyList";
import { readOldOrders } from "../../loading/oldOrders";
import { useWholeList } from "../../loading/wholeLists";
import type { StoredRecord } from "../../state/collections";

export const NO_VISITS: readonly StoredRecord[] = [];

/**
 * A restaurant's orders that aren't in memory, as far as they name their guests: what these had brought, or fetched, is
 * among their visits however long ago it was. Undefined until the device has read them.
 */
export function useOldVisits(storeId: string, restaurantMode: boolean): readonly StoredRecord[] | undefined {
  const [visits, setVisits] = useState<readonly StoredRecord[]>();
  const areOrdersComing = isOnItsWay(useWholeList("orders", restaurantMode ? storeId : ""));
  useEffect(() => {
    if (!restaurantMode || areOrdersComing) return;
    let isWanted = true;
    const show = (found: readonly StoredRecord[]) => isWanted && setVisits(found);
    readOldOrders(storeId, namesGuest).then(show, () => show(NO_VISITS));
    return () => {
      isWanted = false;
    };
  }, [storeId, restaurantMode, areOrdersComing]);
  return restaurantMode ? visits : NO_VISITS;
}

function namesGuest(order: StoredRecord): boolean {
  const { id, name, phone, document } = readHistoryCustomer(order);
  return [id, name, phone, document].some(hasRegisteredValue);
}
