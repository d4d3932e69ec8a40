import { createStore, type StoreApi } from "zustand/vanilla";
import { hasSameContent, isSameValue } from "../../../core/rules/fingerprint";
import { toValidDate } from "../../../core/rules/text";
import { withoutOtherWindows } from "../../../core/runtime/otherWindows";
import { getFinanceDebtsKey } from "../../../local-first/backup/financeDebts";
import type { DebtBook, DebtShell, DebtSyncStatus } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { createDebtCloud, type DebtCloud } from "./debtCloud";
import { readLocalDebts, writeLocalDebts } from "./debtStorage";
import { isWaitingForCloud, mergeDebtLists } from "./mergeDebtLists";
import {
  listDeletedIds,
  noteChange,
  noteConfirmed,
  readWaitingChanges,
  saveWaitingChanges,
  type WaitingChange,
  type WaitingChanges,
} from "./waitingChanges";

interface DebtBookOptions extends Pick<DebtShell, "showNotification"> {
  storeId: string;
  /** Whose cloud. Without an owner the debts live on this device only. */
  ownerUid: string;
}

export interface SyncedDebtBook extends DebtBook {
  /** What the screens follow. */
  state: StoreApi<{ records: readonly FinanceDebtRecord[]; sync: DebtSyncStatus }>;
  isCloudOn: boolean;
  /** Sends what waits, and reads what others did. Rejects when the cloud doesn't answer. */
  synchronize: (errorCode?: DebtSyncStatus["error"]) => Promise<void>;
  /** Shows also what other windows of this browser change, until it is told to stop. */
  followOtherWindows: () => () => void;
}

/**
 * A store's debts as this device has them, for all its windows: each reads the list before it writes. The cloud learns of
 * changes afterwards, one exchange at a time, so that a version is confirmed before the next one is sent.
 */
export function createDebtBook({ storeId, ownerUid, showNotification }: DebtBookOptions): SyncedDebtBook {
  const cloud = ownerUid ? createDebtCloud(ownerUid, storeId) : null;
  const getRecords = () => readLocalDebts(storeId);
  const state: SyncedDebtBook["state"] = createStore(() => ({
    records: getRecords(),
    sync: { loading: false, lastAt: "", error: "" },
  }));
  const showRecords = () => state.setState({ records: getRecords() });
  const showSync = (change: Partial<DebtSyncStatus>) =>
    state.setState(({ sync }) => ({ sync: { ...sync, ...change } }));

  function keep(records: readonly FinanceDebtRecord[], waiting: WaitingChanges): boolean {
    // A note of a change that isn't there does no harm.
    const isKept = saveWaitingChanges(storeId, waiting) && writeLocalDebts(storeId, records);
    if (isKept) showRecords();
    return isKept;
  }

  function commit(given: readonly FinanceDebtRecord[]): boolean {
    const before = new Map(getRecords().map((record) => [record.id, record]));
    const waiting: Record<string, WaitingChange> = { ...readWaitingChanges(storeId) };
    const records = given.map((record) => {
      const present = before.get(record.id);
      before.delete(record.id);
      if (present && isSameValue(present, record)) return present;
      waiting[record.id] = noteChange(waiting[record.id], present, record);
      // What the cloud has confirmed since the record was read is known best here.
      const { cloudUpdatedAt } = present ?? record;
      const cloudSyncPending = cloud !== null || record.cloudSyncPending;
      const updatedAt = getNewVersion(record, present);
      return normalizeFinanceDebt({ ...record, updatedAt, cloudUpdatedAt, cloudSyncPending }, storeId);
    });
    for (const [id, deleted] of before) waiting[id] = noteChange(waiting[id], deleted, undefined);

    if (!keep(records, waiting)) {
      showNotification(NO_ROOM, "error");
      return false;
    }
    if (cloud) void exchange(storeId, () => sendAndShow(cloud));
    return true;
  }

  async function sendAndShow(to: DebtCloud): Promise<void> {
    const { error, count } = await sendWaiting(to);
    showSync({ error, ...(count && { lastAt: new Date().toISOString() }) });
  }

  async function sendWaiting(to: DebtCloud): Promise<{ error: DebtSyncStatus["error"]; count: number }> {
    const waiting = readWaitingChanges(storeId);
    const deletions = await to.deleteFinanceDebts(listDeletedIds(waiting));
    const writes = await to.writeFinanceDebtsToCloud(getRecords().filter(isWaitingForCloud), waiting);
    const count = deletions.done.length + writes.done.length;
    if (count) noteSent(deletions, writes);
    const error = writes.failed.length ? "write-error" : deletions.failed.length ? "delete-error" : "";
    return { error, count };
  }

  /** The list may have changed while the cloud answered: such a record goes on waiting. */
  function noteSent(
    deletions: Awaited<ReturnType<DebtCloud["deleteFinanceDebts"]>>,
    writes: Awaited<ReturnType<DebtCloud["writeFinanceDebtsToCloud"]>>,
  ): void {
    const waiting: Record<string, WaitingChange> = { ...readWaitingChanges(storeId) };
    for (const { item: id } of deletions.done) if (waiting[id]?.isDeleted) delete waiting[id];
    const written = new Map(writes.done.map((write) => [write.item.id, write]));
    const records = getRecords().map((record) => {
      const write = written.get(record.id);
      if (!write) return record;
      const { item: sent, result: stored } = write;
      const known = waiting[record.id];
      if (sent.updatedAt !== record.updatedAt) {
        if (known) waiting[record.id] = { ...known, confirmed: noteConfirmed(sent) };
        return { ...record, cloudUpdatedAt: sent.updatedAt };
      }
      delete waiting[record.id];
      return { ...stored, cloudUpdatedAt: stored.updatedAt, cloudSyncPending: false };
    });
    keep(records, waiting);
  }

  async function readCloud(from: DebtCloud): Promise<void> {
    const asked = getRecords();
    const answer = await from.readAll();
    const [local, waiting] = [getRecords(), readWaitingChanges(storeId)];
    const records = mergeDebtLists({ asked, local, cloud: answer, deletedIds: listDeletedIds(waiting) });
    if (!hasSameContent(local, records) && !keep(records, waiting)) throw new Error("finance-debts-not-kept");
    showRecords();
  }

  async function synchronize(errorCode: DebtSyncStatus["error"] = "sync-error"): Promise<void> {
    showRecords();
    if (!cloud) return;
    showSync({ loading: true, error: "" });
    try {
      await exchange(storeId, async () => {
        const { error } = await sendWaiting(cloud);
        await readCloud(cloud);
        showSync({ loading: false, lastAt: new Date().toISOString(), error });
      });
    } catch (error) {
      showSync({ loading: false, lastAt: "", error: errorCode });
      throw error;
    }
  }

  async function reset(given: FinanceDebtRecord, cloudFinanceIds: readonly string[]): Promise<FinanceDebtRecord> {
    const isConfirmed = cloud && { cloudUpdatedAt: given.updatedAt, cloudSyncPending: false };
    const record = normalizeFinanceDebt({ ...given, ...isConfirmed }, storeId);
    const replace = () => {
      const { [record.id]: _, ...waiting } = readWaitingChanges(storeId);
      // Without room for it here, the next reading of the cloud brings it.
      keep(
        getRecords().map((present) => (present.id === record.id ? record : present)),
        waiting,
      );
    };
    if (!cloud) replace();
    else {
      await exchange(storeId, async () => {
        await cloud.replaceDebt(record, cloudFinanceIds);
        replace();
      });
    }
    return record;
  }

  function followOtherWindows(): () => void {
    const show = ({ key }: StorageEvent) => {
      if (key === null || key === getFinanceDebtsKey(storeId)) showRecords();
    };
    addEventListener("storage", show);
    return () => removeEventListener("storage", show);
  }

  return {
    ...{ state, isCloudOn: cloud !== null, getRecords, commit, reset, synchronize, followOtherWindows },
    deleteCloudFinances: async (ids) => cloud?.deleteFinances(ids),
  };
}

const NO_ROOM = "Este dispositivo no tiene espacio para guardar el cambio. Libera espacio e intenta de nuevo.";

/** Versions go by their time: two changes in one moment get two. */
const getNewVersion = ({ updatedAt }: FinanceDebtRecord, present: FinanceDebtRecord | undefined): string =>
  updatedAt === present?.updatedAt ? new Date(toValidDate(updatedAt).getTime() + 1).toISOString() : updatedAt;

const lastExchanges = new Map<string, Promise<unknown>>();

function exchange(storeId: string, work: () => Promise<void>): Promise<void> {
  const inTurn = () => withoutOtherWindows(`quorvi-finance-debts-${storeId}`, work);
  const turn = (lastExchanges.get(storeId) ?? Promise.resolve()).then(inTurn);
  lastExchanges.set(
    storeId,
    turn.catch(() => {}),
  );
  return turn;
}
