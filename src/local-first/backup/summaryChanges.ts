import { getLocalDbRecord } from "../localDatabase";
import { writeLocalDb } from "../localTransaction";
import {
  applySummaryContribution,
  applySummaryReversal,
  buildLocalSummaryKey,
  createLocalPeriodSummary,
  getLocalPeriodKey,
  isUntouchedBy,
  type LocalPeriodSummary,
  type PeriodType,
  type SummaryEntry,
  trimSummary,
} from "./periodSummaries";
import { LOCAL_SUMMARIES_STORE_NAME } from "./summaryIdentity";
import { planLocalSummaryMutation, planLocalSummaryReversal, type SummaryChange } from "./summaryPlan";

export function getLocalPeriodSummary(
  storeId: string,
  module = "finance",
  periodType: PeriodType = "month",
  periodKey = getLocalPeriodKey(new Date(), periodType),
): Promise<LocalPeriodSummary | null> {
  return getLocalDbRecord(LOCAL_SUMMARIES_STORE_NAME, buildLocalSummaryKey(storeId, module, periodType, periodKey));
}

interface SummaryResult {
  updated: number;
  skippedDuplicate: number;
  summaries: LocalPeriodSummary[];
}

/** Counts a record that was written, in the place of its earlier version. */
export function applyLocalSummaryMutation(change: SummaryChange): Promise<SummaryResult> {
  return changeSummaries(planLocalSummaryMutation(change), applySummaryContribution);
}

const LONGEST_REASON = 180;

/** Takes out what a record gave before it was voided. */
export function applyLocalSummaryReversal(change: SummaryChange & { reason?: string }): Promise<SummaryResult> {
  const reason = (change.reason ?? "").slice(0, LONGEST_REASON);
  return changeSummaries(planLocalSummaryReversal(change), (summary, entry) =>
    applySummaryReversal(summary, entry, reason),
  );
}

/** In one commit: another window that changes the same summary waits for it, and nothing it counts is lost. */
async function changeSummaries(
  entries: readonly SummaryEntry[],
  apply: (summary: LocalPeriodSummary, entry: SummaryEntry) => boolean,
): Promise<SummaryResult> {
  const result: SummaryResult = { updated: 0, skippedDuplicate: 0, summaries: [] };
  if (!entries.length) return result;
  await writeLocalDb([LOCAL_SUMMARIES_STORE_NAME], async (transaction) => {
    // One after the other: each takes a moment to unpack, and a tap in between is answered.
    for (const entry of entries) {
      const created = createLocalPeriodSummary(entry, entry.source);
      const stored = await transaction.get<LocalPeriodSummary>(LOCAL_SUMMARIES_STORE_NAME, created.key);
      const summary = stored ?? created;
      if (isUntouchedBy(summary, entry)) continue;
      if (apply(summary, entry)) result.updated++;
      else result.skippedDuplicate++;
      await transaction.put(LOCAL_SUMMARIES_STORE_NAME, trimSummary(summary));
      result.summaries.push(summary);
    }
  });
  return result;
}
