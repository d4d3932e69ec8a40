import { hasSameContent } from "../../../core/rules/fingerprint";
import { withoutOtherWindows } from "../../../core/runtime/otherWindows";
import type { DebtSyncStatus } from "../debtPanel";
import type { DebtCloud, SentDebt, Settled } from "./debtCloud";
import { readLocalDebts, writeLocalDebts } from "./debtStorage";
import { isWaitingForCloud, mergeDebtLists } from "./mergeDebtLists";
import {
  listDeletedIds,
  noteConfirmed,
  readWaitingChanges,
  saveWaitingChanges,
  type WaitingChange,
} from "./waitingChanges";

const lastExchanges = new Map<string, Promise<unknown>>();

/**
 * Runs one exchange of a store's debts at a time, across all windows, so that a version is confirmed before the next
 * one is sent. Otherwise something undone meanwhile would look like a change from another device.
 */
export function takeTurnWithCloud(storeId: string, exchange: () => Promise<void>): Promise<void> {
  const inTurn = () => withoutOtherWindows(`quorvi-finance-debts-${storeId}`, exchange);
  const turn = (lastExchanges.get(storeId) ?? Promise.resolve()).then(inTurn);
  const settled = turn.catch(() => {});
  lastExchanges.set(storeId, settled);
  return turn;
}

interface SendingReport {
  /** The number of records that arrived. */
  count: number;
  error: DebtSyncStatus["error"];
}

export async function sendWaitingDebts(storeId: string, cloud: DebtCloud): Promise<SendingReport> {
  const waiting = readWaitingChanges(storeId);
  const deletions = await cloud.deleteFinanceDebts(waiting);
  const writes = await cloud.writeFinanceDebtsToCloud(readLocalDebts(storeId).filter(isWaitingForCloud), waiting);
  const count = deletions.done.length + writes.done.length;
  if (count) noteSent(storeId, deletions, writes);
  return { count, error: writes.failed.length ? "write-error" : deletions.failed.length ? "delete-error" : "" };
}

/** A record that changed while the cloud answered keeps waiting. */
function noteSent(storeId: string, deletions: Settled<string>, writes: Settled<SentDebt>): void {
  const waiting: Record<string, WaitingChange> = { ...readWaitingChanges(storeId) };
  for (const id of deletions.done) if (waiting[id]?.isDeleted) delete waiting[id];
  const written = new Map(writes.done.map((write) => [write.sent.id, write]));
  const records = readLocalDebts(storeId).flatMap((record) => {
    const write = written.get(record.id);
    if (!write) return record;
    const { sent, stored } = write;
    const known = waiting[record.id];
    if (sent.updatedAt !== record.updatedAt) {
      if (known) waiting[record.id] = { ...known, confirmed: noteConfirmed(sent) };
      return { ...record, cloudUpdatedAt: sent.updatedAt };
    }
    delete waiting[record.id];
    return stored ?? [];
  });
  // If there is no room for the notes, everything is sent again next time.
  if (writeLocalDebts(storeId, records)) saveWaitingChanges(storeId, waiting);
}

export async function readCloudDebts(storeId: string, cloud: DebtCloud): Promise<void> {
  const asked = readLocalDebts(storeId);
  const answer = await cloud.readAll();
  const local = readLocalDebts(storeId);
  const deletedIds = listDeletedIds(readWaitingChanges(storeId));
  const records = mergeDebtLists({ asked, local, cloud: answer, deletedIds });
  if (hasSameContent(local, records)) return;
  if (!writeLocalDebts(storeId, records)) throw new Error("finance-debts-not-kept");
}
