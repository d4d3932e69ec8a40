import { isSameValue } from "../../core/rules/fingerprint";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { normalizeSummaryModule } from "./summaryIdentity";
import { mergeSummaryTotals, type SummaryTotals } from "./summaryTotals";

export const PERIOD_TYPES = ["day", "month", "year"] as const;

export type PeriodType = (typeof PERIOD_TYPES)[number];

/** What a store sold, ordered or moved in one day, month or year: read at once, where its records would take long. */
export interface LocalPeriodSummary {
  key: string;
  storeId: string;
  module: string;
  periodType: PeriodType;
  periodKey: string;
  data: SummaryTotals;
  /** Who wrote it last. */
  source: string;
  /** Something was applied since it was made. */
  dirty: boolean;
  version: 2;
  appliedMutationIds: string[];
  /** What the last records have given so far: their next version takes that out again first. */
  entityIndex: Record<string, CountedEntity>;
  localUpdatedAt: string;
}

/** What one record gives to one summary. */
export interface SummaryEntry {
  storeId: string;
  module: string;
  periodType: PeriodType;
  periodKey: string;
  entityKey: string;
  version: string;
  mutationId: string;
  source: string;
  data: SummaryTotals;
  /** What it gave until now, for a summary that has forgotten it. Absent when nobody knows. */
  replaced?: SummaryTotals;
}

interface CountedEntity {
  version: string;
  data: SummaryTotals;
  updatedAt: string;
  /** Only where a record was voided, like the reason. */
  originalEntityKey?: string;
  reason?: string;
}

const KEY_LENGTHS: Record<PeriodType, number> = { day: 10, month: 7, year: 4 };

/** On the device's own calendar: "2026-03-07", "2026-03" or "2026". Empty for what isn't a date. */
export function getLocalPeriodKey(date: unknown = new Date(), periodType: PeriodType = "month"): string {
  // A day without a time is one of this place: toIsoDateText leaves it as it stands.
  const time = typeof date === "object" ? toTimestampMs(date) : undefined;
  return toIsoDateText(time === undefined ? date : new Date(time)).slice(0, KEY_LENGTHS[periodType]);
}

export function buildLocalSummaryKey(storeId: string, module = "", periodType = "", periodKey = ""): string {
  const parts = [storeId, normalizeSummaryModule(module), toText(periodType).trim() || "month", periodKey];
  return parts.map((part) => part.trim()).join(":");
}

type SummaryName = Pick<LocalPeriodSummary, "storeId" | "module" | "periodType" | "periodKey">;

export function createLocalPeriodSummary(
  { storeId, module, periodType, periodKey }: SummaryName,
  source = "local-cache",
): LocalPeriodSummary {
  return {
    key: buildLocalSummaryKey(storeId, module, periodType, periodKey),
    storeId: storeId.trim(),
    module: normalizeSummaryModule(module),
    periodType,
    periodKey,
    data: {},
    source,
    dirty: false,
    version: 2,
    appliedMutationIds: [],
    entityIndex: {},
    localUpdatedAt: new Date().toISOString(),
  };
}

/** Whether the record gives this summary just what it gave before, most often nothing. */
export function isUntouchedBy({ entityIndex }: LocalPeriodSummary, entry: SummaryEntry): boolean {
  const { entityKey, data, replaced } = entry;
  if (replaced) return isSameValue(entityIndex[entityKey]?.data ?? replaced, data);
  return Object.keys(data).length === 0 && !(entityKey in entityIndex);
}

/** Each version of a record counts once. The summary is changed in place: a rebuild adds many. */
export function applySummaryContribution(summary: LocalPeriodSummary, entry: SummaryEntry): void {
  const { entityKey, version, data, mutationId, replaced } = entry;
  const counted = summary.entityIndex[entityKey];
  noteMutation(summary, mutationId);
  if (counted?.version === version && !replaced) return;
  const given = counted?.data ?? replaced;
  const others = given ? mergeSummaryTotals(summary.data, given, -1) : summary.data;
  summary.data = mergeSummaryTotals(others, data, 1);
  summary.entityIndex[entityKey] = { version, data, updatedAt: markChanged(summary, entry) };
}

/** Takes a voided record out again, only once. It is taken out even if the summary doesn't remember counting it. */
export function applySummaryReversal(summary: LocalPeriodSummary, entry: SummaryEntry, reason: string): void {
  const { entityKey, mutationId, version } = entry;
  const { entityIndex, appliedMutationIds } = summary;
  const reversalKey = `reversal:${entityKey}`;
  if (appliedMutationIds.includes(mutationId) || reversalKey in entityIndex) return;
  const data = entityIndex[entityKey]?.data ?? entry.data;
  delete entityIndex[entityKey];
  summary.data = mergeSummaryTotals(summary.data, data, -1);
  noteMutation(summary, mutationId);
  const updatedAt = markChanged(summary, entry);
  entityIndex[reversalKey] = { version, data, updatedAt, originalEntityKey: entityKey, reason };
}

/** Returns the time of the change. */
function markChanged(summary: LocalPeriodSummary, { source }: SummaryEntry): string {
  const now = new Date().toISOString();
  summary.dirty = true;
  summary.source = source || summary.source;
  summary.localUpdatedAt = now;
  return now;
}

/**
 * How many records a summary remembers: enough to recognise one that is reported twice in a row. What an older record
 * gave stands in the note of its change. To read a summary that remembers hundreds takes a cheap phone half a second,
 * and the next sale waits for it.
 */
export const MAX_ENTITIES = 20;
const MAX_MUTATIONS = 180;

/** Of too many records the oldest go. One that is changed keeps its place. */
export function trimSummary(summary: LocalPeriodSummary): LocalPeriodSummary {
  const entities = Object.entries(summary.entityIndex);
  if (entities.length > MAX_ENTITIES) summary.entityIndex = Object.fromEntries(entities.slice(-MAX_ENTITIES));
  return summary;
}

function noteMutation({ appliedMutationIds: ids }: LocalPeriodSummary, mutationId: string): void {
  if (!ids.includes(mutationId)) ids.push(mutationId);
  if (ids.length > MAX_MUTATIONS) ids.shift();
}
