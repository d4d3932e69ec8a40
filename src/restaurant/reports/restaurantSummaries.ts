/*
 * Turns the untyped answers of the two report requests into summaries of a fixed shape, and holds
 * the periods that can be asked for. Each level goes through toFields or asArray before it is
 * used, and each value is then converted on its own, so a partial answer still gives a complete
 * summary. Fields that aren't named here are dropped. Only an answer that is missing altogether
 * gives undefined, which callers can tell apart from a summary without rows.
 */
import { toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";

/**
 * The type ReportPeriod and the options on the page both derive from this list, so a period added
 * here appears in both. It needs "as const": without it the type would widen to any number.
 */
export const RESTAURANT_REPORT_PERIODS = [7, 30, 90] as const;

export type ReportPeriod = (typeof RESTAURANT_REPORT_PERIODS)[number];

export const FIRST_PERIOD: ReportPeriod = 30;

export const periodOptions = RESTAURANT_REPORT_PERIODS.map((days) => ({ value: days, label: `${days} días` }));

export interface AnalyticsRow {
  id: string;
  label: string;
  orders: number;
  /** Dishes and drinks; 0 where only orders count. */
  quantity: number;
  revenue: number;
}

export interface ProfitRow extends AnalyticsRow {
  /** True if the cost was known each time. */
  recipeCovered: boolean;
  estimatedRecipeCost: number;
  estimatedGrossProfit: number;
  marginPercent: number;
  /** Why its profit isn't known. */
  missingReason: string;
}

/**
 * This list serves twice: readTotals copies exactly these names, and AnalyticsTotals takes its
 * keys from them. A total added here is therefore read and typed in one step.
 */
const ANALYTICS_TOTALS = [
  "orderCount",
  "grossRevenue",
  "paidRevenue",
  "pendingRevenue",
  "averageTicket",
  "tipAmount",
  "discountAmount",
  "canceledOrders",
] as const;

const PROFIT_TOTALS = [
  "coveredRevenue",
  "estimatedRecipeCost",
  "estimatedGrossProfit",
  "marginPercent",
  "coveragePercent",
] as const;

type Totals<Name extends string> = Record<Name, number>;
type AnalyticsTotals = Totals<(typeof ANALYTICS_TOTALS)[number]>;
type ProfitTotals = Totals<(typeof PROFIT_TOTALS)[number]>;

/** What a restaurant's orders come to, without a word about its guests. */
export interface RestaurantAnalyticsSummary {
  totals: AnalyticsTotals;
  products: AnalyticsRow[];
  hours: AnalyticsRow[];
  channels: AnalyticsRow[];
  tables: AnalyticsRow[];
  waiters: AnalyticsRow[];
  profitability: { totals: ProfitTotals; rows: ProfitRow[] };
  coverage: {
    truncated: boolean;
    /** "server_daily_aggregates" where no order had to be read. */
    source: string;
    includedCount: number;
    aggregateDayCount: number;
  };
}

export interface SiteSummary {
  id: string;
  name: string;
  totals: { orderCount: number; grossRevenue: number };
  activeOrderCount: number;
  profitability: { marginPercent: number };
}

/** The restaurants of one account, side by side. */
export interface RestaurantMultiSiteSummary {
  totals: { grossRevenue: number; activeOrderCount: number; averageTicket: number };
  sites: SiteSummary[];
  coverage: { restaurantSiteCount: number; truncated: boolean };
}

/**
 * Builds an object with one number for each given name, whatever else the stored totals hold.
 * Asked for orderCount and grossRevenue, it turns { orderCount: 3, other: 9 } into an object with
 * those two keys and no "other". The cast is needed because Object.fromEntries forgets which keys
 * it was given.
 */
function readTotals<Name extends string>(stored: unknown, names: readonly Name[]): Totals<Name> {
  const totals = toFields(stored);
  return Object.fromEntries(names.map((name) => [name, toNumber(totals[name])])) as Totals<Name>;
}

const readRow = (stored: unknown): AnalyticsRow => {
  const { id, label, orders, quantity, revenue } = toFields(stored);
  return {
    id: toText(id),
    label: toText(label),
    orders: toNumber(orders),
    quantity: toNumber(quantity),
    revenue: toNumber(revenue),
  };
};

/**
 * A profit row is an ordinary row plus its costs, so readRow reads the shared part. Only a real
 * true counts as covered: 1 or "true" gives false, and a cost is not taken as known by accident.
 */
function readProfitRow(stored: unknown): ProfitRow {
  const row = toFields(stored);
  return {
    ...readRow(row),
    recipeCovered: row.recipeCovered === true,
    estimatedRecipeCost: toNumber(row.estimatedRecipeCost),
    estimatedGrossProfit: toNumber(row.estimatedGrossProfit),
    marginPercent: toNumber(row.marginPercent),
    missingReason: toText(row.missingReason),
  };
}

/** The summary in an answer; undefined if it holds none. */
export function readAnalyticsSummary(stored: unknown): RestaurantAnalyticsSummary | undefined {
  // This stops at null, undefined and other falsy values. An empty object passes and becomes a
  // summary with empty lists, which the page shows as a period without data.
  if (!stored) return undefined;
  const summary = toFields(stored);
  const [profitability, coverage] = [toFields(summary.profitability), toFields(summary.coverage)];
  const readRows = (name: string) => asArray(summary[name]).map(readRow);
  return {
    totals: readTotals(summary.totals, ANALYTICS_TOTALS),
    products: readRows("products"),
    hours: readRows("hours"),
    channels: readRows("channels"),
    tables: readRows("tables"),
    waiters: readRows("waiters"),
    profitability: {
      totals: readTotals(profitability.totals, PROFIT_TOTALS),
      rows: asArray(profitability.rows).map(readProfitRow),
    },
    coverage: {
      truncated: coverage.truncated === true,
      source: toText(coverage.source),
      includedCount: toNumber(coverage.includedCount),
      aggregateDayCount: toNumber(coverage.aggregateDayCount),
    },
  };
}

/**
 * Follows the same rule as readAnalyticsSummary for a missing answer. Each site keeps only the few
 * figures that its card compares, and readTotals picks them by name even where there is a single
 * one.
 */
export function readMultiSiteSummary(stored: unknown): RestaurantMultiSiteSummary | undefined {
  if (!stored) return undefined;
  const summary = toFields(stored);
  const coverage = toFields(summary.coverage);
  return {
    totals: readTotals(summary.totals, ["grossRevenue", "activeOrderCount", "averageTicket"]),
    sites: asArray(summary.sites)
      .map(toFields)
      .map((site) => ({
        id: toText(site.id),
        name: toText(site.name),
        totals: readTotals(site.totals, ["orderCount", "grossRevenue"]),
        activeOrderCount: toNumber(site.activeOrderCount),
        profitability: readTotals(site.profitability, ["marginPercent"]),
      })),
    coverage: {
      restaurantSiteCount: toNumber(coverage.restaurantSiteCount),
      truncated: coverage.truncated === true,
    },
  };
}
