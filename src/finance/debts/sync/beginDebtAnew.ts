import type { FinanceDebtRecord } from "../records/debtRecord";
import { commitFinanceDebts } from "./commitFinanceDebts";
import type { DebtCloud } from "./debtCloud";
import { readLocalDebts, writeLocalDebts } from "./debtStorage";
import { takeTurnWithCloud } from "./exchangeDebts";
import { joinDebtVersions } from "./joinDebtVersions";
import { noteChange, noteConfirmed, readWaitingChanges, saveWaitingChanges } from "./waitingChanges";

/**
 * Replaces a debt by one with new conditions, in the cloud first. Only payments that this device knew of are dropped:
 * one made on another device, or here while the cloud answered, is carried over.
 */
export async function beginDebtAnew(
  record: FinanceDebtRecord,
  cloud: DebtCloud,
  cloudFinanceIds: readonly string[],
): Promise<FinanceDebtRecord> {
  const { storeId } = record;
  const find = () => readLocalDebts(storeId).find(({ id }) => id === record.id) ?? record;
  const before = find();
  const change = noteChange(readWaitingChanges(storeId)[record.id], before, record);
  const known = { ...change, confirmed: noteConfirmed(before) };

  let result = record;
  await takeTurnWithCloud(storeId, async () => {
    const stored = (await cloud.replaceDebt(record, known, cloudFinanceIds)) ?? record;
    result = joinDebtVersions(stored, find(), known);
    // If the device has no room for it, the next reading of the cloud brings it.
    if (keepNewBeginning(stored) && result !== stored) {
      commitFinanceDebts(storeId, replaceRecord(result), { isCloudOn: true });
    }
  });
  return result;
}

export function keepNewBeginning(record: FinanceDebtRecord): boolean {
  const { storeId, id } = record;
  const { [id]: _, ...waiting } = readWaitingChanges(storeId);
  return writeLocalDebts(storeId, replaceRecord(record)) && saveWaitingChanges(storeId, waiting);
}

const replaceRecord = (record: FinanceDebtRecord): FinanceDebtRecord[] =>
  readLocalDebts(record.storeId).map((present) => (present.id === record.id ? record : present));
