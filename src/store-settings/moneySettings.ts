/*
 * Translates between the store's currency fields and the form's, with `readStoreCurrency` behind
 * both directions. Writing lays the form's values over the record and reads the result again.
 */
import { readStoreCurrency } from "../core/rules/storeCurrency";
import type { NumberEntry, SettingsGroup } from "./settingsGroup";

export interface MoneyValues {
  currencyCode: string;
  currencySymbol: string;
  currencyDecimalsEnabled: boolean;
  currencyDecimalPlaces: NumberEntry;
  currencyDecimalSeparator: "comma" | "dot";
}

export const moneySettings: SettingsGroup<MoneyValues> = {
  read(store) {
    const { decimalsEnabled, decimalPlaces, decimalSeparator, ...names } = readStoreCurrency(store);
    // Only the three decimal settings need new names; what remains in `names` passes through
    // unchanged.
    return {
      ...names,
      currencyDecimalsEnabled: decimalsEnabled,
      currencyDecimalPlaces: decimalPlaces,
      currencyDecimalSeparator: decimalSeparator,
    };
  },
  // Typed values are read by the same rules as stored ones.
  write: (values, store) => ({ ...moneySettings.read({ ...store, ...values }) }),
};
