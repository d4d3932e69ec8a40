import { roundTo } from "../../src/core/rules/rounding";

export const PESOS = "COP";

/** Gateways take pesos whole, and cents of any other money. */
export const getGatewayDecimals = (currency: string): number => (currency === PESOS ? 0 : 2);

/** What a gateway is asked for. */
export const toGatewayAmount = (amount: number, currency: string): number =>
  roundTo(amount, getGatewayDecimals(currency));
