import { formatPercent } from "../../core/rules/money";

/** Imports are bought in dollars, and the exchange rate is in pesos for a dollar. */
const rateStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });
const dollarStyle = new Intl.NumberFormat("en-US", { maximumFractionDigits: 6 });

export const formatDollars = (amount: number) => `US$\u00a0${dollarStyle.format(amount)}`;
/** Formats the pesos for one dollar. */
export const formatRate = (rate: number) => `$\u00a0${rateStyle.format(rate)}`;
/** Formats 0.23 as "23%". */
export const formatRatio = (ratio: number) => formatPercent(Math.round(ratio * 1_000) / 10);
