import type { Transaction } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../../core/backend/cloudTransaction";
import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import { readStoreCollectionBaseline } from "../../../local-first/pagedReads";
import { isChangeTaken, noteTakenChange } from "../../../local-first/sync/changeNotes";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { joinDebtVersions } from "./joinDebtVersions";
import { readTakenChanges } from "./takenDebtChanges";
import { listDeletedIds, NOTHING_KNOWN, type WaitingChange, type WaitingChanges } from "./waitingChanges";

export interface SentDebt {
  sent: FinanceDebtRecord;
  /** The debt as the cloud now has it, with what others had changed meanwhile. Undefined if they had deleted it. */
  stored: FinanceDebtRecord | undefined;
}

/** What succeeded, and the first error if something failed. */
export interface Settled<Result> {
  done: Result[];
  failed: unknown[];
}

/** Everything a device does with a store's debts in the cloud. */
export type DebtCloud = ReturnType<typeof createDebtCloud>;

/** Keeps to this owner, even if another account is opened before the cloud has answered. */
export function createDebtCloud(ownerUid: string, storeId: string) {
  const place = (id: string) => ownerDoc(ownerUid, "finance_debts", id);

  return {
    /** Reads them all each time, since a store has few: one that is missing was deleted. */
    async readAll(): Promise<FinanceDebtRecord[]> {
      const collectionRef = ownerCollection(ownerUid, "finance_debts");
      const { rows } = await awaitCloudWrite(() =>
        readStoreCollectionBaseline({ collectionRef, storeId, pageSize: 200 }),
      );
      return rows.map((row) => readCloudDebt(row, storeId));
    },

    /** Returns each as the cloud has it afterwards, since others may have changed it too. */
    writeFinanceDebtsToCloud: (
      records: readonly FinanceDebtRecord[],
      waiting: WaitingChanges,
    ): Promise<Settled<SentDebt>> =>
      settleInGroups(records, async (sent) => {
        const stored = await writeDebt(ownerUid, sent, waiting[sent.id], (transaction, debt) =>
          transaction.set(place(sent.id), debt, { merge: true }),
        );
        return { sent, stored };
      }),

    /** Each deletion once: if the answer was lost, somebody may have brought the debt back since. */
    deleteFinanceDebts: (waiting: WaitingChanges): Promise<Settled<string>> =>
      settleInGroups(listDeletedIds(waiting), async (id) => {
        const deletion = { ownerUid, storeId, changeId: `${id}/deletion-${waiting[id]?.deletionId ?? ""}` };
        await awaitCloudWrite(() =>
          runCloudTransaction(place(id).firestore, async (transaction) => {
            if (await isChangeTaken(transaction, deletion)) return;
            noteTakenChange(transaction, deletion);
            transaction.delete(place(id));
          }),
        );
        return id;
      }),

    /** Replaces a debt and deletes its finance records in one step, so that either both happen or neither. */
    replaceDebt: (
      record: FinanceDebtRecord,
      known: WaitingChange,
      financeIds: readonly string[],
    ): Promise<FinanceDebtRecord | undefined> =>
      writeDebt(ownerUid, record, known, (transaction, debt) => {
        transaction.set(place(record.id), debt);
        for (const id of financeIds) transaction.delete(ownerDoc(ownerUid, "finances", id));
      }),
  };
}

/**
 * Returns the debt with what others did to it meanwhile. Undefined if they have deleted it since the cloud took this
 * version. Nothing is known of a debt that comes back from a backup.
 */
function writeDebt(
  ownerUid: string,
  record: FinanceDebtRecord,
  known: WaitingChange | undefined,
  write: (transaction: Transaction, debt: object) => unknown,
): Promise<FinanceDebtRecord | undefined> {
  const { storeId } = record;
  const reference = ownerDoc(ownerUid, "finance_debts", record.id);
  return awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const [cloud, taken] = await Promise.all([
        transaction.get(reference),
        known && readTakenChanges(transaction, ownerUid, { record, known }),
      ]);
      if (!cloud.exists() && taken?.isAllTaken) return undefined;
      const stored = cloud.exists()
        ? joinDebtVersions(
            record,
            readCloudDebt({ ...cloud.data(), id: cloud.id }, storeId),
            taken?.known ?? NOTHING_KNOWN,
          )
        : record;
      taken?.note();
      write(transaction, toCloudDebtDocument(stored, storeId));
      return markConfirmed(stored);
    }),
  );
}

/** A record that comes from the cloud is confirmed by definition. */
const readCloudDebt = (row: object, storeId: string): FinanceDebtRecord =>
  markConfirmed(normalizeFinanceDebt(row, storeId));

const markConfirmed = (record: FinanceDebtRecord): FinanceDebtRecord => ({
  ...record,
  cloudUpdatedAt: record.updatedAt,
  cloudSyncPending: false,
});

function toCloudDebtDocument(record: FinanceDebtRecord, storeId: string): object {
  const { cloudSyncPending: _, ...debt } = normalizeFinanceDebt(record, storeId);
  return sanitizeForCloudWrite({ ...debt, syncedAt: new Date().toISOString(), cloudUpdatedAt: debt.updatedAt });
}

const GROUP_SIZE = 10;

/** Sends a few at a time: on a bad line a long list would fail as a whole. */
async function settleInGroups<Item, Result>(
  items: readonly Item[],
  write: (item: Item) => Promise<Result>,
): Promise<Settled<Result>> {
  const settled: Settled<Result> = { done: [], failed: [] };
  for (let start = 0; start < items.length; start += GROUP_SIZE) {
    for (const outcome of await Promise.allSettled(items.slice(start, start + GROUP_SIZE).map(write))) {
      if (outcome.status === "fulfilled") settled.done.push(outcome.value);
      else settled.failed.push(outcome.reason);
    }
  }
  if (settled.failed.length) console.warn("Hay deudas que no llegaron a la nube todavía:", ...settled.failed);
  return settled;
}
