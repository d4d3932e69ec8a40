import { inCurrency, switchCurrency } from "../src/core/rules/money";
import { readStoreCurrency } from "../src/core/rules/storeCurrency";
import type { PlainRecord } from "./firestore/values";

/**
 * From here on the change counts in this store's money, whichever rule it asks: whoever opens a store says so. It ends with the
 * change (`Database.change`).
 */
export function countInMoneyOf(store: PlainRecord | undefined): void {
  switchCurrency(readStoreCurrency({ id: "", ...store }));
}

/** The same for `work` alone, where no change has opened the store, or one looks into several. */
export function inMoneyOf<T>(store: PlainRecord | undefined, work: () => T extends Promise<unknown> ? never : T): T {
  return inCurrency(readStoreCurrency({ id: "", ...store }), work);
}
