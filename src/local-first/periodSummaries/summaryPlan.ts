import { NOTHING_AVAILABLE } from "../../core/rules/availableMoney";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { getEarnedDate } from "../../core/rules/financeRecords";
import { firstText, toLowerText } from "../../core/rules/text";
import { getLocalPeriodKey, PERIOD_TYPES, type PeriodType, type SummaryEntry } from "./periodSummary";
import {
  buildSummaryTimeToken,
  getSummaryEntityId,
  getSummaryEntityVersion,
  getSummaryRecordDate,
  getSummaryStoreId,
  type SummaryRecord,
} from "./summaryIdentity";
import {
  getFinanceTotals,
  getOrderFinanceTotals,
  getOrderTotals,
  getSaleFinanceTotals,
  getSalesTotals,
  type SummaryTotals,
} from "./summaryTotals";

/** A record that was written, for the summaries of the periods in which it falls. */
export interface SummaryChange {
  storeId: string;
  /** "sale", "order" or "finance", also in the plural. Others touch no summary. */
  type: string;
  record: SummaryRecord;
  mutationId?: string;
  source?: string;
  /** When the store's books were last closed. */
  closedAt?: string;
}

type EntityType = "sale" | "order" | "finance";

interface SummaryKind {
  module: string;
  getTotals: (record: SummaryRecord) => SummaryTotals;
  /** What it earns, which the finances add up. */
  getFinanceTotals?: (record: SummaryRecord) => SummaryTotals;
}

const KINDS: Record<EntityType, SummaryKind> = {
  sale: { module: "sales", getTotals: getSalesTotals, getFinanceTotals: getSaleFinanceTotals },
  order: { module: "orders", getTotals: getOrderTotals, getFinanceTotals: getOrderFinanceTotals },
  finance: { module: "finance", getTotals: getFinanceTotals },
};

function readEntityType(type: string): EntityType | undefined {
  const name = toLowerText(type).trim().replace(/s$/, "");
  return name in KINDS ? (name as EntityType) : undefined;
}

export function planLocalSummaryMutation(change: SummaryChange): SummaryEntry[] {
  const { record, source = "incremental" } = change;
  const entityType = readEntityType(change.type);
  const storeId = getSummaryStoreId(record, change.storeId);
  if (!entityType || !storeId) return [];
  const entityId = getSummaryEntityId(record, change.mutationId);
  const mutationId = change.mutationId || firstText(entityType !== "finance" && record.clientMutationId, entityId);
  const version = getSummaryEntityVersion(record) || mutationId || buildSummaryTimeToken();
  const date = getSummaryRecordDate(record);
  const earnedOn = (entityType === "order" && getEarnedDate(record)) || date;
  const kind = KINDS[entityType];
  const names = { storeId, version, mutationId, source };
  const describe = (periodType: PeriodType, periodKey: string, data: SummaryTotals): SummaryEntry => {
    return { ...names, module: kind.module, periodType, periodKey, entityKey: `${entityType}:${entityId}`, data };
  };
  const isClosed = entityType === "order" && isInClosedBooks(record, change.closedAt);
  const earned = isClosed ? {} : kind.getFinanceTotals?.(record);
  // The other totals include money that isn't the store's yet, so what was really earned has totals of its own.
  const counted = earned && { countedRevenue: earned.totalRevenue, countedProfit: earned.availableProfit };
  const totals = kind.getTotals(record);
  const entries = PERIOD_TYPES.flatMap((period) => {
    if (entityType === "finance" && period === "year") {
      return splitByYear(totals, date).map(({ periodKey, data }) => describe(period, periodKey, data));
    }
    const [key, earnedKey] = [date, earnedOn].map((day) => getLocalPeriodKey(day, period)) as [string, string];
    return counted && earnedKey !== key
      ? [describe(period, key, totals), describe(period, earnedKey, counted)]
      : [describe(period, key, { ...totals, ...counted })];
  });
  // Also written for an order that earns nothing: it may have become a sale, and have been counted until now.
  const finances = { ...names, module: "finance", entityKey: `${entityType}-finance:${entityId}` };
  for (const part of earned ? splitByYear(earned, earnedOn) : []) entries.push({ ...finances, ...part });
  return entries.filter(({ periodKey }) => periodKey);
}

/**
 * What was earned belongs to its own year. What can be taken out is one figure over all years, kept in the current one.
 */
function splitByYear(earned: SummaryTotals, earnedOn: unknown) {
  const periodType = "year" as const;
  const periodKey = getLocalPeriodKey(earnedOn, periodType);
  const currentKey = getLocalPeriodKey(new Date(), periodType);
  if (periodKey === currentKey) return [{ periodType, periodKey, data: earned }];
  const pick = (isOfAllYears: boolean): SummaryTotals =>
    Object.fromEntries(Object.entries(earned).filter(([name]) => name in NOTHING_AVAILABLE === isOfAllYears));
  return [
    { periodType, periodKey, data: pick(false) },
    { periodType, periodKey: currentKey, data: pick(true) },
  ];
}

/** The entries that take a voided record out of the summaries again. Pass the record as it was before it was voided. */
export function planLocalSummaryReversal(change: SummaryChange & { mutationId: string }): SummaryEntry[] {
  return planLocalSummaryMutation(change).map((entry) => ({ ...entry, version: change.mutationId }));
}

/**
 * The entries that put the record in the place of its earlier version, even if it has moved to another day. Without a
 * record, the earlier version is only taken out.
 */
export function planLocalSummaryReplacement(
  change: Omit<SummaryChange, "record"> & { record?: SummaryRecord },
  before: SummaryRecord,
): SummaryEntry[] {
  const { record } = change;
  const entries = record ? planLocalSummaryMutation({ ...change, record }) : [];
  const earlier = planLocalSummaryMutation({ ...change, record: before });
  const isSamePlace = (one: SummaryEntry) => (other: SummaryEntry) =>
    other.entityKey === one.entityKey && other.periodType === one.periodType && other.periodKey === one.periodKey;
  const left = earlier.filter((entry) => !entries.some(isSamePlace(entry)));
  return [
    ...entries.map((entry) => ({ ...entry, replaced: earlier.find(isSamePlace(entry))?.data ?? {} })),
    ...left.map((entry) => ({ ...entry, version: `left:${entry.version}`, data: {}, replaced: entry.data })),
  ];
}
