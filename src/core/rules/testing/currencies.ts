import type { CurrencySettings } from "../money";

/** Stores with cents: one that writes "12,50", and one that writes "12.50". */
export const EUROS: CurrencySettings = {
  currencyCode: "EUR",
  currencySymbol: "€",
  decimalsEnabled: true,
  decimalPlaces: 2,
  decimalSeparator: "comma",
};
export const DOLLARS: CurrencySettings = {
  ...EUROS,
  currencyCode: "USD",
  currencySymbol: "$",
  decimalSeparator: "dot",
};
