import { useEffect, useState } from "react";
import { listCachedStoreScopedRecords } from "../../../local-first/recordCache";
import type { SupplierPurchaseRecord } from "../../../suppliers/purchases";
import { indexPurchaseCosts } from "./ingredients";

/** What the store's ingredients cost when they were bought last, as far as this device has its purchases. */
export function usePurchaseCosts(storeId: string): ReadonlyMap<string, number> {
  const [costs, setCosts] = useState<ReadonlyMap<string, number>>(new Map());
  useEffect(() => {
    let isOpen = true;
    listCachedStoreScopedRecords<SupplierPurchaseRecord>("supplier_purchases", storeId).then(
      (purchases) => isOpen && setCosts(indexPurchaseCosts(purchases)),
      (error) => console.warn("The device's purchases can't be read:", error),
    );
    return () => {
      isOpen = false;
    };
  }, [storeId]);
  return costs;
}
