import { useCallback, useEffect, useState } from "react";
import { readHistoryCustomer } from "../../../customers/customerHistory/customerHistory";
import { hasRegisteredValue } from "../../../customers/customerList";
import { isOnItsWay } from "../../../ui/EmptyList";
import { readOldOrders } from "../../loading/oldOrders";
import { useWholeList } from "../../loading/wholeLists";
import type { StoredRecord } from "../../state/collections";
import { countLeftOut } from "../../state/oldOrders";
import { createStoreMemory } from "../../state/storeMemory";

export const NO_VISITS: readonly StoredRecord[] = [];

/**
 * A restaurant's orders that aren't in memory, as far as they name their guests: what these had brought, or fetched, is
 * among their visits however long ago it was. They are read when somebody asks for them, since that takes a cheap phone a
 * while. Undefined until then.
 */
export function useOldVisits(storeId: string, restaurantMode: boolean) {
  const [isWanted, setIsWanted] = useState(false);
  const [visits, setVisits] = useState<readonly StoredRecord[]>();
  const areOrdersComing = isOnItsWay(useWholeList("orders", isWanted ? storeId : ""));
  useEffect(() => {
    if (!isWanted || areOrdersComing) return;
    let isOpen = true;
    const show = (found: readonly StoredRecord[]) => isOpen && setVisits(found);
    readVisits(storeId).then(show, () => show(NO_VISITS));
    return () => {
      isOpen = false;
    };
  }, [storeId, isWanted, areOrdersComing]);
  const readOldVisits = useCallback(() => setIsWanted(restaurantMode), [restaurantMode]);
  return { oldVisits: restaurantMode ? visits : NO_VISITS, readOldVisits };
}

interface KnownVisits {
  /** How many orders weren't in memory when they were read. */
  count: number;
  visits?: Promise<readonly StoredRecord[]>;
}

/** Kept between two visits of the page, as the purchases are that it has sorted. */
const getKnownVisits = createStoreMemory((): KnownVisits => ({ count: 0 }));

function readVisits(storeId: string): Promise<readonly StoredRecord[]> {
  const known = getKnownVisits(storeId);
  const count = countLeftOut("orders", storeId);
  if (known.visits && count <= known.count) return known.visits;
  const visits = readOldOrders(storeId, namesGuest);
  Object.assign(known, { count, visits });
  visits.catch(() => Object.assign(known, { visits: undefined }));
  return visits;
}

function namesGuest(order: StoredRecord): boolean {
  const { id, name, phone, document } = readHistoryCustomer(order);
  return [id, name, phone, document].some(hasRegisteredValue);
}
