import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { LocalStoreName } from "../localDatabaseSchema";
import type { LocalTransaction, LocalWork } from "../localWork";
import { getSummaryEntityVersion, LOCAL_SUMMARIES_STORE_NAME, type SummaryRecord } from "./summaryIdentity";

/** Whose records the summaries add up. */
const COUNTED_STORES = ["sales", "orders", "finances"] as const;

export type CountedStore = (typeof COUNTED_STORES)[number];

export const isCountedStore = (storeName: LocalStoreName): storeName is CountedStore =>
  COUNTED_STORES.some((counted) => counted === storeName);

/**
 * What the summaries still have to learn of one record. It is kept in the commit that changes the record, whoever changes
 * it: neither a page that closes nor another window loses it, and nobody who sells waits for sums.
 */
export interface UncountedChange {
  key: string;
  storeId: string;
  storeName: CountedStore;
  id: string;
  /** As the summaries know it. Absent when it is new to them. */
  counted?: SummaryRecord;
  /** As it is now. Absent when it was deleted. */
  record?: SummaryRecord;
}

export const UNCOUNTED_PREFIX = "uncounted:";

export const getNoteKey = (storeName: CountedStore, id: string) => `${UNCOUNTED_PREFIX}${storeName}:${id}`;

/**
 * The state of a store's summaries as a whole. While it is missing, nothing has been added up yet, and no change is
 * noted.
 */
export interface CountingState {
  key: string;
  storeId: string;
  /** False while all is added up anew, also where the page was closed by then. */
  isWhole: boolean;
  /** By which rules. Absent in what an older version has added up. */
  rules?: number;
  /** Second copies of a sale or an order, which don't count. */
  copyIds: string[];
  /** Orders that count although they became a sale, because that is void. */
  aloneIds?: string[];
  /** The current year as the counting began, in which all that can be taken out was added up. */
  year?: string;
  /** When the store's books were last closed, as all was added up: what orders had earned by then isn't in it. */
  closedAt?: string;
}

export const getCountingKey = (storeId: string) => `counting:${storeId}`;

interface Change extends Pick<UncountedChange, "key" | "storeName" | "id"> {
  record: SummaryRecord | undefined;
  /** The record as it was before, and what was noted of it until then. */
  known: Promise<[SummaryRecord | undefined, UncountedChange | undefined]>;
}

/** The same work, with a note of each counted record that it changes. The notes' keys are added to the given set. */
export function noteUncountedChanges<Result>(work: LocalWork<Result>, noted: Set<string>): LocalWork<Result> {
  return async (transaction) => {
    const changes = new Map<string, Change>();
    const note = (storeName: LocalStoreName, id: string, record?: SummaryRecord) => {
      if (!isCountedStore(storeName)) return;
      const key = getNoteKey(storeName, id);
      const change = changes.get(key) ?? { key, storeName, id, known: readKnown(transaction, storeName, id, key) };
      changes.set(key, { ...change, record });
    };
    const result = await work({
      ...transaction,
      put(storeName, record) {
        note(storeName, toText(Reflect.get(record, "id")), record as SummaryRecord);
        return transaction.put(storeName, record);
      },
      delete(storeName, id) {
        note(storeName, id);
        return transaction.delete(storeName, id);
      },
    });
    await Promise.all([...changes.values()].map((change) => keepChange(transaction, change)));
    for (const key of changes.keys()) noted.add(key);
    return result;
  };
}

/** Begins to read the earlier version of a record, before the new one is written. */
function readKnown(transaction: LocalTransaction, storeName: CountedStore, id: string, key: string): Change["known"] {
  const known = Promise.all([
    transaction.get<SummaryRecord>(storeName, id),
    transaction.get<UncountedChange>(LOCAL_SUMMARIES_STORE_NAME, key),
  ]);
  // If the work fails, these reads fail with it, and the work itself tells why.
  known.catch(() => {});
  return known;
}

async function keepChange(transaction: LocalTransaction, { known, record, ...names }: Change): Promise<void> {
  const [stored, noted] = await known;
  if (stored && record && isOnlyMarkedStale(stored, record)) return;
  const storeId = toText((record ?? stored)?.storeId);
  if (!storeId || !(await transaction.get(LOCAL_SUMMARIES_STORE_NAME, getCountingKey(storeId)))) return;
  const before = noted ? noted.counted : stored;
  const change: UncountedChange = {
    ...names,
    storeId,
    ...(before && { counted: keepCounted(before) }),
    ...(record && { record: keepCounted(record) }),
  };
  await transaction.put(LOCAL_SUMMARIES_STORE_NAME, change);
}

/** A refresh marks all of a store's records as old at once, which changes nothing that counts. */
const isOnlyMarkedStale = (stored: SummaryRecord, record: SummaryRecord) =>
  record.localForceStale === true && getSummaryEntityVersion(stored) === getSummaryEntityVersion(record);

/** Keeps only what counts of a sale's lines: whole, a year's sales wouldn't fit a cheap phone's memory. */
export function keepCounted(record: SummaryRecord): SummaryRecord {
  if (!Array.isArray(record.items)) return record;
  const items = record.items.map(toFields).map(({ cost, unitCost, quantity }) => ({ cost, unitCost, quantity }));
  return { ...record, items };
}

/** Hears how many records a commit has changed. */
type Listener = (count: number) => void;

const listeners = new Set<Listener>();

/** Calls the listener until the returned function is called. */
export function watchUncountedChanges(listener: Listener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function announceUncountedChanges(count: number): void {
  for (const listener of listeners) listener(count);
}
