import { formatPercent } from "../../core/rules/money";

/** An import is bought in dollars and costs pesos, whatever money the store sells in. */
const pesoStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 0, signDisplay: "negative" });
const rateStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });
const dollarStyle = new Intl.NumberFormat("en-US", { maximumFractionDigits: 6 });

export const formatPesos = (amount: number) => `$\u00a0${pesoStyle.format(amount)}`;
export const formatDollars = (amount: number) => `US$\u00a0${dollarStyle.format(amount)}`;
/** Pesos for a dollar. */
export const formatRate = (rate: number) => `$\u00a0${rateStyle.format(rate)}`;
/** 0.23 is "23%". */
export const formatRatio = (ratio: number) => formatPercent(Math.round(ratio * 1_000) / 10);
