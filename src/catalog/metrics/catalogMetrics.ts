import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";

/** The statistics of a catalog for the last days. */
export interface CatalogAnalyticsSummary {
  totals: CatalogTotals;
  /** The number of orders for each hundred visits. */
  conversionRate: number;
  /** The visits of each day, the oldest first. */
  days: { date: string; visits: number }[];
  /** The visits by source, the largest number first. The products below are sorted in the same way. */
  sources: { source: string; visits: number }[];
  products: CatalogProductInterest[];
}

export interface CatalogTotals {
  visits: number;
  productViews: number;
  addToCart: number;
  checkoutStarts: number;
  orders: number;
}

export interface CatalogProductInterest {
  productId: string;
  productName: string;
  views: number;
  addToCart: number;
}

/** Reads the backend's answer. An older backend may leave out any part, which then counts as empty. */
export function readCatalogAnalytics(answer: unknown): CatalogAnalyticsSummary {
  const { totals, conversionRate, days, sources, products } = toFields(answer);
  const { visits, productViews, addToCart, checkoutStarts, orders } = toFields(totals);
  return {
    totals: {
      visits: toAmount(visits),
      productViews: toAmount(productViews),
      addToCart: toAmount(addToCart),
      checkoutStarts: toAmount(checkoutStarts),
      orders: toAmount(orders),
    },
    conversionRate: toAmount(conversionRate),
    days: readRows(days, (day) => ({ date: toText(day.date), visits: toAmount(day.visits) })),
    sources: readRows(sources, (row) => ({ source: toText(row.source), visits: toAmount(row.visits) })),
    products: readRows(products, (product) => ({
      productId: toText(product.productId),
      productName: toText(product.productName),
      views: toAmount(product.views),
      addToCart: toAmount(product.addToCart),
    })),
  };
}

const readRows = <Row>(rows: unknown, read: (row: Fields) => Row): Row[] => asArray(rows).map(toFields).map(read);

export const catalogMetricsPeriods = [
  { value: 1, label: "1 día" },
  { value: 7, label: "7 días" },
  { value: 30, label: "30 días" },
  { value: 90, label: "90 días" },
] as const;

export type CatalogMetricsPeriod = (typeof catalogMetricsPeriods)[number]["value"];

const catalogTrafficSourceLabels = {
  direct: "Directo",
  google_ads: "Google Ads",
  meta_ads: "Meta Ads",
  tiktok_ads: "TikTok Ads",
  search: "Buscadores",
  social: "Redes sociales",
  referral: "Otros sitios",
} as const;

export type CatalogTrafficSource = keyof typeof catalogTrafficSourceLabels;

export function getTrafficSourceLabel(source: string): string {
  return isKnownTrafficSource(source) ? catalogTrafficSourceLabels[source] : "Otros";
}

export function isKnownTrafficSource(source: string): source is CatalogTrafficSource {
  return Object.hasOwn(catalogTrafficSourceLabels, source);
}

/** Returns each day's height in percent of the chart. Days with few visits stay visible beside those with thousands. */
export function getDayHeights(days: readonly { visits: number }[]): number[] {
  const most = Math.max(1, ...days.map(({ visits }) => visits));
  return days.map(({ visits }) => Math.max(visits > 0 ? 8 : 2, (visits / most) * 100));
}
