/*
 * Turns the notes of changed records into corrections of the stored summaries. A first read of the
 * notes decides whether the write must cover the sales and orders too. Within that write the notes
 * are read again, changes pass through followPartners, planSteps makes steps of them and takeSteps
 * applies these summary by summary. Summaries, notes and the counting state share one store under
 * different keys, so they change together or not at all.
 */
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { getLocalDbRecord } from "../localDatabase";
import { readLocalDb, writeLocalDb } from "../localTransaction";
import type { LocalTransaction } from "../localWork";
import { concernsPartner, followPartners, type GetOrderIdOfSale } from "./ordersAlone";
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
} from "./periodSummary";
import { LOCAL_SUMMARIES_STORE_NAME } from "./summaryIdentity";
import {
  planLocalSummaryMutation,
  planLocalSummaryReplacement,
  planLocalSummaryReversal,
  type SummaryChange,
} from "./summaryPlan";
import { type CountingState, getCountingKey, type UncountedChange } from "./uncountedChanges";

/**
 * The default key follows the period type given before it: "day" asks for today, "year" for the
 * current year, and no type for this month.
 */
export function getLocalPeriodSummary(
  storeId: string,
  module = "finance",
  periodType: PeriodType = "month",
  periodKey = getLocalPeriodKey(new Date(), periodType),
): Promise<LocalPeriodSummary | null> {
  return getLocalDbRecord(LOCAL_SUMMARIES_STORE_NAME, buildLocalSummaryKey(storeId, module, periodType, periodKey));
}

/** One thing to do with one summary. */
interface Step {
  entry: SummaryEntry;
  apply: (summary: LocalPeriodSummary, entry: SummaryEntry) => void;
}

/** Counts changes that were noted when they were made, each exactly once: their notes go in the same commit. */
export async function countNotedChanges(
  storeId: string,
  keys: readonly string[],
  getOrderIdOfSale: GetOrderIdOfSale,
): Promise<UncountedChange[]> {
  // Runs twice, and between the two a note may have gone or changed. One that is gone is left out.
  const readNotes = async (transaction: LocalTransaction) => {
    const notes = keys.map((key) => transaction.get<UncountedChange>(LOCAL_SUMMARIES_STORE_NAME, key));
    return (await Promise.all(notes)).filter((change) => change !== undefined);
  };
  // Few changes need the lists, which others read meanwhile.
  const takesLists = (await readLocalDb([LOCAL_SUMMARIES_STORE_NAME], readNotes)).some(concernsPartner);
  // The stores are named when the write opens, so the need for the lists has to be known before.
  const storeNames = takesLists ? (["sales", "orders"] as const) : [];
  return writeLocalDb([LOCAL_SUMMARIES_STORE_NAME, ...storeNames], async (transaction) => {
    const state = await transaction.get<CountingState>(LOCAL_SUMMARIES_STORE_NAME, getCountingKey(storeId));
    // What has changed once more since then, and needs the lists only now, is counted next time.
    const noted = (await readNotes(transaction)).filter((change) => takesLists || !concernsPartner(change));
    // A change whose id is in copyIds isn't counted, yet its note is deleted below, where the loop
    // goes over noted and not over changes.
    const changes = noted.filter(({ id }) => !state?.copyIds.includes(id));
    // Handed to followPartners and then stored again, so that what it changes in the set lasts.
    const aloneIds = new Set(state?.aloneIds);
    const followed = await followPartners(transaction, changes, aloneIds, getOrderIdOfSale);
    await takeSteps(
      transaction,
      followed.flatMap((change) => planSteps(change, state?.closedAt)),
    );
    if (state && takesLists) await transaction.put(LOCAL_SUMMARIES_STORE_NAME, { ...state, aloneIds: [...aloneIds] });
    for (const { key } of noted) await transaction.delete(LOCAL_SUMMARIES_STORE_NAME, key);
    return changes;
  });
}

const countRecord = (change: SummaryChange): Step[] =>
  planLocalSummaryMutation(change).map((entry) => ({ entry, apply: applySummaryContribution }));

const LONGEST_REASON = 180;

function takeBack({ reason, ...change }: SummaryChange & { mutationId: string; reason: string }): Step[] {
  return planLocalSummaryReversal(change).map((entry) => ({
    entry,
    apply: (summary) => applySummaryReversal(summary, entry, reason.slice(0, LONGEST_REASON)),
  }));
}

/** Whether something that counted until now was voided. */
export const isVoiding = ({ record, counted }: UncountedChange): boolean =>
  Boolean(record && counted && isVoid(record) && !isVoid(counted));

/**
 * A voiding is reversed and then counted as void, a first version is added, and a later or removed
 * one replaces what was counted.
 */
function planSteps(noted: UncountedChange, closedAt: string | undefined): Step[] {
  const { storeId, storeName: type, id, record, counted } = noted;
  if (record && counted && isVoiding(noted)) {
    const { canceledAt, updatedAt, cancelReason, cancellationReason } = record;
    // A record without a time gets a new id at each call. A repeat is then recognised by the
    // reversal key in the summary's index alone.
    const mutationId = `${type}-reversal:${id}:${firstText(canceledAt, updatedAt) || new Date().toISOString()}`;
    const change = { storeId, type, closedAt, source: "app-local-reversal" };
    // The order matters: a sale of 100 first leaves the totals, then adds a cancelledCount of 1.
    // The other way round, the reversal would find the cancelled state in the index and take that
    // out instead.
    return [
      ...takeBack({ ...change, record: counted, mutationId, reason: firstText(cancelReason, cancellationReason) }),
      ...countRecord({ ...change, record, mutationId: `${mutationId}:canceled-state` }),
    ];
  }
  const { clientMutationId, updatedAt, date, createdAt } = record ?? {};
  const writtenAt = firstText(updatedAt, date, createdAt);
  const mutationId = firstText(type === "sales" && clientMutationId, `${type}:${id}:${writtenAt}`);
  const change = { storeId, type, closedAt, mutationId, source: "app-local-write" };
  if (!counted) return record ? countRecord({ ...change, record }) : [];
  // Each entry carries what the earlier version gave, so a sale raised from 100 to 120 adds 20
  // even where the index has forgotten it.
  return planLocalSummaryReplacement({ ...change, record }, counted).map((entry) => ({
    entry,
    apply: applySummaryContribution,
  }));
}

/** One summary after the other: each takes a moment to unpack, and a tap in between is answered. */
async function takeSteps(transaction: LocalTransaction, steps: readonly Step[]): Promise<void> {
  const getKey = ({ entry }: Step) =>
    buildLocalSummaryKey(entry.storeId, entry.module, entry.periodType, entry.periodKey);
  for (const key of new Set(steps.map(getKey))) {
    const stored = await transaction.get<LocalPeriodSummary>(LOCAL_SUMMARIES_STORE_NAME, key);
    // Stays unset until a step changes something, so that an untouched summary is neither created
    // nor written.
    let touched: LocalPeriodSummary | undefined;
    for (const { entry, apply } of steps.filter((step) => getKey(step) === key)) {
      // A later step builds on what the earlier ones left, not on the stored state.
      const summary = touched ?? stored ?? createLocalPeriodSummary(entry, entry.source);
      if (isUntouchedBy(summary, entry)) continue;
      touched = summary;
      apply(summary, entry);
    }
    // Trimmed after the last step, so that no step misses an entity that the index still held.
    if (touched) await transaction.put(LOCAL_SUMMARIES_STORE_NAME, trimSummary(touched));
  }
}
