import { useLayoutEffect } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { saveCurrencySettings } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

/** Keeps the open store's currency where amounts read it, before any page is drawn that shows them. */
export function useStoreCurrency(): void {
  useLayoutEffect(() => {
    let known: StoreRecord | null = null;
    const follow = () => {
      const store = getActiveStore(useSession.getState(), useCollections.getState());
      if (store && store !== known) saveCurrencySettings(readCurrency(store));
      known = store;
    };
    follow();
    const stop = [useSession.subscribe(follow), useCollections.subscribe(follow)];
    return () => {
      for (const unsubscribe of stop) unsubscribe();
    };
  }, []);
}

function readCurrency(store: StoreRecord) {
  return {
    currencyCode: firstText(store.currencyCode, "COP").toUpperCase(),
    currencySymbol: firstText(store.currencySymbol, "$"),
    decimalsEnabled: Boolean(store.currencyDecimalsEnabled),
    decimalPlaces: Math.min(6, Math.max(0, Number(store.currencyDecimalPlaces) || 0)),
    decimalSeparator: store.currencyDecimalSeparator === "dot" ? "dot" : "comma",
  } as const;
}
