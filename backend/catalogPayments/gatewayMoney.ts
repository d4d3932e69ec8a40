import { roundTo } from "../../src/core/rules/rounding";

export const PESOS = "COP";

/** Gateways take whole pesos, and cents of any other currency. */
export const getGatewayDecimals = (currency: string): number => (currency === PESOS ? 0 : 2);

/** Rounds an amount to one that the gateway can charge. */
export const toGatewayAmount = (amount: number, currency: string): number =>
  roundTo(amount, getGatewayDecimals(currency));
