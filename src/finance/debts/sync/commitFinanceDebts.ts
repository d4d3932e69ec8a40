import { isSameValue } from "../../../core/rules/fingerprint";
import { toValidDate } from "../../../core/rules/text";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { readLocalDebts, writeLocalDebts } from "./debtStorage";
import { noteChange, readWaitingChanges, saveWaitingChanges, type WaitingChange } from "./waitingChanges";

/**
 * Replaces the device's list and notes what the cloud has to learn. Returns false when there is no room: then nothing
 * has changed.
 */
export function commitFinanceDebts(
  storeId: string,
  changed: readonly FinanceDebtRecord[],
  { isCloudOn }: { isCloudOn: boolean },
): boolean {
  const before = new Map(readLocalDebts(storeId).map((record) => [record.id, record]));
  const waiting: Record<string, WaitingChange> = { ...readWaitingChanges(storeId) };
  const records = changed.map((record) => {
    const present = before.get(record.id);
    before.delete(record.id);
    if (present && isSameValue(present, record)) return present;
    waiting[record.id] = noteChange(waiting[record.id], present, record);
    const stamps = {
      updatedAt: getNewVersion(record, present),
      // The record may have been read before the cloud's last confirmation, which the stored one has.
      cloudUpdatedAt: (present ?? record).cloudUpdatedAt,
      cloudSyncPending: isCloudOn || record.cloudSyncPending,
    };
    return normalizeFinanceDebt({ ...record, ...stamps }, storeId);
  });
  for (const [id, deleted] of before) waiting[id] = noteChange(waiting[id], deleted, undefined);
  // The note comes first: noting a change that then isn't saved does no harm.
  return (!isCloudOn || saveWaitingChanges(storeId, waiting)) && writeLocalDebts(storeId, records);
}

/** Versions are told apart by their time, so two changes within a millisecond need different ones. */
const getNewVersion = ({ updatedAt }: FinanceDebtRecord, present: FinanceDebtRecord | undefined): string =>
  updatedAt === present?.updatedAt ? new Date(toValidDate(updatedAt).getTime() + 1).toISOString() : updatedAt;
