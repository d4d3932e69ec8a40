import { getCurrencySettings, getMoneyDecimals } from "../../core/rules/money";

/** Whether the store's dishes cost thousands, as in pesos: what is proposed to a new restaurant has to fit its money. */
export const isMoneyInThousands = (): boolean =>
  getMoneyDecimals() === 0 || getCurrencySettings().currencyCode === "COP";
