/**
 * Formats numbers the Colombian way: 1234 becomes "1.234", and the percentage 12.345 becomes
 * "12,3%".
 */
const countStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 0 });
const rateStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 1 });

export const formatCount = (count: number) => countStyle.format(count);

export const formatRate = (percent: number) => `${rateStyle.format(percent)}%`;
