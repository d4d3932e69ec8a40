import { useLayoutEffect } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { saveCurrencySettings, switchCurrency } from "../../core/rules/money";
import { readStoreCurrency } from "../../core/rules/storeCurrency";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/**
 * Keeps the open store's currency where amounts read it, before any page is drawn that shows them. The device's storage has
 * it for the next start alone: another window may have a store open that sells in other money, and writes there too.
 */
export function useStoreCurrency(): void {
  useLayoutEffect(() => {
    let known: StoreRecord | null = null;
    const follow = () => {
      const store = getActiveStore(useSession.getState(), useCollections.getState());
      if (store && store !== known) {
        const currency = readStoreCurrency(store);
        saveCurrencySettings(currency);
        switchCurrency(currency);
      }
      known = store;
    };
    follow();
    const stop = [useSession.subscribe(follow), useCollections.subscribe(follow)];
    return () => {
      for (const unsubscribe of stop) unsubscribe();
      switchCurrency(undefined);
    };
  }, []);
}
