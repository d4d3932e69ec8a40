import { readLocalDb, writeLocalDb } from "../localTransaction";
import type { LocalTransaction } from "../localWork";
import { listOrdersAlone } from "./ordersAlone";
import { getLocalPeriodKey, type LocalPeriodSummary } from "./periodSummary";
import { LOCAL_SUMMARIES_STORE_NAME, type SummaryRecord } from "./summaryIdentity";
import {
  type CountedStore,
  type CountingState,
  getCountingKey,
  UNCOUNTED_PREFIX,
  type UncountedChange,
} from "./uncountedChanges";

export type CountedRecords = Record<CountedStore, readonly SummaryRecord[]>;

/** Raise it whenever records come to count differently: what was added up by older rules is then added up anew. */
const COUNTING_RULES = 10;

/** Whether a store's summaries can go on from where they are, and what they still have to learn. */
export async function readUncountedChanges(
  storeId: string,
): Promise<{ isWhole: boolean; keys: string[]; closedAt: string }> {
  return readLocalDb([LOCAL_SUMMARIES_STORE_NAME], async (transaction) => {
    const state = await transaction.get<CountingState>(LOCAL_SUMMARIES_STORE_NAME, getCountingKey(storeId));
    const keys = await listNotes(transaction, storeId);
    // After a power cut a device can be in another year until its clock is right again.
    const isOfYear = state?.year === getCurrentYear();
    const isWhole = state?.isWhole === true && state.rules === COUNTING_RULES && isOfYear;
    return { isWhole, keys, closedAt: state?.closedAt ?? "" };
  });
}

const getCurrentYear = () => getLocalPeriodKey(new Date(), "year");

/**
 * Call it before reading a store's records to add them all up. It deletes the notes of earlier changes, which those
 * records already contain.
 */
export function beginCounting(storeId: string): Promise<void> {
  return writeSummaries(async (transaction) => {
    for (const key of await listNotes(transaction, storeId)) await transaction.delete(LOCAL_SUMMARIES_STORE_NAME, key);
    await putState(transaction, { storeId, isWhole: false, copyIds: [], year: getCurrentYear() });
  });
}

/**
 * Call it once all is added up. A record that changed meanwhile was read either before or after its change, so its note
 * learns which version was counted. Summaries that no record belongs to any more are deleted.
 */
export function finishCounting(
  storeId: string,
  summaries: readonly LocalPeriodSummary[],
  { read, counted, closedAt }: { read: CountedRecords; counted: CountedRecords; closedAt?: string },
): Promise<void> {
  const [readIds, countedIds] = [read, counted].map(({ sales, orders }) => [...sales, ...orders].map(({ id }) => id));
  const single = new Set(countedIds);
  const copyIds = (readIds ?? []).filter((id) => !single.has(id)).map(String);
  const aloneIds = [...listOrdersAlone(counted.sales, counted.orders)];
  const written = new Set(summaries.map(({ key }) => key));
  return writeSummaries(async (transaction) => {
    const notes = await listNotes(transaction, storeId);
    for (const key of notes) {
      const change = await transaction.get<UncountedChange>(LOCAL_SUMMARIES_STORE_NAME, key);
      if (!change) continue;
      const known = counted[change.storeName].find(({ id }) => id === change.id);
      await transaction.put(LOCAL_SUMMARIES_STORE_NAME, { ...change, counted: known });
    }
    const kept = new Set([...notes, ...written, getCountingKey(storeId)]);
    for (const key of await transaction.listKeys(LOCAL_SUMMARIES_STORE_NAME, storeId)) {
      if (!kept.has(key)) await transaction.delete(LOCAL_SUMMARIES_STORE_NAME, key);
    }
    const begun = await transaction.get<CountingState>(LOCAL_SUMMARIES_STORE_NAME, getCountingKey(storeId));
    const state = { storeId, isWhole: true, rules: COUNTING_RULES, copyIds, aloneIds, closedAt, year: begun?.year };
    await putState(transaction, state);
  });
}

const writeSummaries = <Result>(work: (transaction: LocalTransaction) => Promise<Result>) =>
  writeLocalDb([LOCAL_SUMMARIES_STORE_NAME], work);

async function listNotes(transaction: LocalTransaction, storeId: string): Promise<string[]> {
  const keys = await transaction.listKeys(LOCAL_SUMMARIES_STORE_NAME, storeId);
  return keys.filter((key) => key.startsWith(UNCOUNTED_PREFIX));
}

function putState(transaction: LocalTransaction, state: Omit<CountingState, "key">): Promise<unknown> {
  return transaction.put(LOCAL_SUMMARIES_STORE_NAME, { key: getCountingKey(state.storeId), ...state });
}
