import { inCurrency, switchCurrency } from "../src/core/rules/money";
import { readStoreCurrency } from "../src/core/rules/storeCurrency";
import type { PlainRecord } from "./firestore/values";

/**
 * Makes all rules count in this store's currency for the rest of the change (`Database.change`). Whoever opens a store
 * calls this.
 */
export function countInMoneyOf(store: PlainRecord | undefined): void {
  switchCurrency(readStoreCurrency({ id: "", ...store }));
}

/**
 * Makes the rules count in this store's currency during `work` only. Needed when the change hasn't opened the store, or
 * looks into several.
 */
export function inMoneyOf<T>(store: PlainRecord | undefined, work: () => T extends Promise<unknown> ? never : T): T {
  return inCurrency(readStoreCurrency({ id: "", ...store }), work);
}
