import { useLayoutEffect } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { saveCurrencySettings } from "../../core/rules/money";
import { readStoreCurrency } from "../../core/rules/storeCurrency";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/** Keeps the open store's currency where amounts read it, before any page is drawn that shows them. */
export function useStoreCurrency(): void {
  useLayoutEffect(() => {
    let known: StoreRecord | null = null;
    const follow = () => {
      const store = getActiveStore(useSession.getState(), useCollections.getState());
      if (store && store !== known) saveCurrencySettings(readStoreCurrency(store));
      known = store;
    };
    follow();
    const stop = [useSession.subscribe(follow), useCollections.subscribe(follow)];
    return () => {
      for (const unsubscribe of stop) unsubscribe();
    };
  }, []);
}
