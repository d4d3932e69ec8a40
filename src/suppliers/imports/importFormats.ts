import { formatPercent } from "../../core/rules/money";

/** An import is bought in dollars, and each of them costs pesos. */
const rateStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });
const dollarStyle = new Intl.NumberFormat("en-US", { maximumFractionDigits: 6 });

export const formatDollars = (amount: number) => `US$\u00a0${dollarStyle.format(amount)}`;
/** Pesos for a dollar. */
export const formatRate = (rate: number) => `$\u00a0${rateStyle.format(rate)}`;
/** 0.23 is "23%". */
export const formatRatio = (ratio: number) => formatPercent(Math.round(ratio * 1_000) / 10);
