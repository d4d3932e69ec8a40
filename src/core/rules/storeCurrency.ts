/*
 * Turns the currency fields of a store's record into complete settings, with a default where a
 * field is missing or unusable.
 */
import type { StoreRecord } from "./accountRecords";
import type { CurrencySettings } from "./money";
import { toAmount } from "./recordAmounts";
import { firstText } from "./text";

/** The store's currency, the Colombian peso where its record names none. */
export function readStoreCurrency(store: StoreRecord): CurrencySettings {
  // Places are capped: 8 becomes 6. Any separator but "dot" counts as a comma.
  return {
    currencyCode: firstText(store.currencyCode, "COP").toUpperCase(),
    currencySymbol: firstText(store.currencySymbol, "$"),
    decimalsEnabled: Boolean(store.currencyDecimalsEnabled),
    decimalPlaces: Math.min(6, toAmount(store.currencyDecimalPlaces)),
    decimalSeparator: store.currencyDecimalSeparator === "dot" ? "dot" : "comma",
  };
}
