/*
 * Holds a store's debts for the screens: a subscribable state whose records are always reread from
 * the device's list, plus the actions that change that list. A commit writes the list first, then
 * shows it and starts sending without waiting, while synchronize waits until changes are sent and
 * the cloud is read. Both take their turn with the cloud under the store's id, and both report
 * through the same sync status. Without a cloud, everything ends at the device's list.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { getFinanceDebtsKey } from "../../../local-first/backup/financeDebts";
import type { FinanceChanges } from "../../records/financeRecord";
import type { DebtBook, DebtShell, DebtSyncStatus } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { beginDebtAnew, keepNewBeginning } from "./beginDebtAnew";
import { commitFinanceDebts } from "./commitFinanceDebts";
import { createDebtCloud } from "./debtCloud";
import { readLocalDebts } from "./debtStorage";
import { readCloudDebts, sendWaitingDebts, takeTurnWithCloud } from "./exchangeDebts";
import { keepChangedDebts } from "./recoverDebts";
import { forgetUnkeptMoney, noteUnkeptMoney } from "./unkeptMoney";

interface DebtBookOptions extends Pick<DebtShell, "showNotification"> {
  storeId: string;
  /** The account whose cloud keeps the debts. When empty, they live on this device only. */
  ownerUid: string;
}

export interface SyncedDebtBook extends DebtBook {
  /** What the screens subscribe to. */
  state: StoreApi<{ records: readonly FinanceDebtRecord[]; sync: DebtSyncStatus }>;
  isCloudOn: boolean;
  /** Sends waiting changes and reads those of others. Rejects when the cloud doesn't answer. */
  synchronize: (errorCode?: DebtSyncStatus["error"]) => Promise<void>;
  /** Also picks up changes from other windows of this browser. Returns the function that stops it. */
  followOtherWindows: () => () => void;
}

const NO_ROOM = "Este dispositivo no tiene espacio para guardar el cambio. Libera espacio e intenta de nuevo.";

/** A store's debts on this device, shared by all its windows: each reads the list again before it writes. */
export function createDebtBook({ storeId, ownerUid, showNotification }: DebtBookOptions): SyncedDebtBook {
  const cloud = ownerUid ? createDebtCloud(ownerUid, storeId) : null;
  const isCloudOn = cloud !== null;
  const getRecords = () => readLocalDebts(storeId);
  const state: SyncedDebtBook["state"] = createStore(() => ({
    records: getRecords(),
    sync: { loading: false, lastAt: "", error: "" },
  }));
  const showRecords = () => state.setState({ records: getRecords() });
  // Merges only the given parts, so a caller that reports an error leaves `loading` and `lastAt`
  // as they were.
  const showSync = (change: Partial<DebtSyncStatus>) =>
    state.setState(({ sync }) => ({ sync: { ...sync, ...change } }));

  // Returns whether the device kept the change; the cloud's answer comes later and shows only in
  // the sync status.
  function commit(records: readonly FinanceDebtRecord[], { money }: { money?: FinanceChanges } = {}): boolean {
    // Has to be read before the write below, because keepChangedDebts needs the list as it was.
    const before = getRecords();
    // The note about the money comes first: if it can't be kept, `&&` stops the debts from being
    // written without it.
    const isNoted = !money || noteUnkeptMoney(storeId, money.saved);
    const isKept = isNoted && commitFinanceDebts(storeId, records, { isCloudOn });
    if (!isKept) {
      if (money) forgetUnkeptMoney(storeId, money.saved);
      showNotification(NO_ROOM, "error");
    } else {
      // A change with money isn't copied here: keepDebtMoney stores such debts in one transaction
      // with their finances, and then forgets the note.
      if (!money) void keepChangedDebts(storeId, before);
      showRecords();
      // Needs no await or catch, since sendInBackground turns its failures into a sync status.
      void sendInBackground();
    }
    return isKept;
  }

  async function sendInBackground(): Promise<void> {
    if (!cloud) return;
    try {
      await takeTurnWithCloud(storeId, async () => {
        const { count, error } = await sendWaitingDebts(storeId, cloud);
        // When nothing was sent, `count` is 0 and spreading it adds no field, so the earlier
        // `lastAt` stays; `error` is replaced either way.
        showSync({ error, ...(count && { lastAt: new Date().toISOString() }) });
      });
      showRecords();
    } catch (error) {
      console.warn("Las deudas no llegaron a la nube todavía:", error);
      showSync({ error: "write-error" });
    }
  }

  async function synchronize(errorCode: DebtSyncStatus["error"] = "sync-error"): Promise<void> {
    showRecords();
    if (!cloud) return;
    showSync({ loading: true, error: "" });
    try {
      await takeTurnWithCloud(storeId, async () => {
        // Waiting changes go first, so that the reading already finds those the cloud took. An
        // error returned here is shown at the end but doesn't prevent the reading; a rejection
        // does.
        const { error } = await sendWaitingDebts(storeId, cloud);
        await readCloudDebts(storeId, cloud);
        showSync({ loading: false, lastAt: new Date().toISOString(), error });
      });
    } catch (error) {
      showSync({ loading: false, lastAt: "", error: errorCode });
      throw error;
    } finally {
      // Runs after a failure too, since part of the exchange may have changed the device's list
      // before it broke off.
      showRecords();
    }
  }

  // With a cloud, a rejection from beginDebtAnew leaves before anything is shown or sent.
  // `cloudFinanceIds` matters only there; without a cloud the device alone has to keep the new
  // beginning.
  async function reset(given: FinanceDebtRecord, cloudFinanceIds: readonly string[]): Promise<FinanceDebtRecord> {
    let record = normalizeFinanceDebt(given, storeId);
    if (cloud) record = await beginDebtAnew(record, cloud, cloudFinanceIds);
    else if (!keepNewBeginning(record)) throw new Error("finance-debts-not-kept");
    showRecords();
    void sendInBackground();
    return record;
  }

  function followOtherWindows(): () => void {
    const show = ({ key }: StorageEvent) => {
      // The browser reports a null key when the whole storage was cleared, which affects this list
      // as well. It sends the event to other windows only, not to the one that wrote.
      if (key === null || key === getFinanceDebtsKey(storeId)) showRecords();
    };
    addEventListener("storage", show);
    return () => removeEventListener("storage", show);
  }

  return { state, isCloudOn, getRecords, commit, reset, synchronize, followOtherWindows };
}
