/*
 * Holds the state of the account trash and the actions that inspect, delete and restore whole
 * accounts through the cloud. Inspecting leads to a confirmation whose action deletes the account,
 * and a restore that meets newer data leads to one whose action restores again with overwriting.
 * These operations share one lock in the store, the operation key, while loading the list has a
 * flag of its own. Each action checks the session before its request, and a finished deletion or
 * restore reloads both the trash and the directory. Answers are read field by field into plain
 * values, so missing fields become empty texts, zeros or false.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { createDeletionRequestId, runGuardedDeletion } from "../../../core/backend/accountDataClient";
import { accountDataClient } from "../../../core/backend/backendClients";
import { ensureSecureAccountSession } from "../../../core/backend/secureSession";
import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { deletionWords } from "../../../core/rules/deletionWords";
import { asArray, toText } from "../../../core/rules/text";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { describeAccountFailure } from "../../deletion/deletionErrors";

interface InspectedAccount {
  /**
   * Left unknown on purpose: it has to pass through readUsage before its fields can be relied on.
   */
  usage?: unknown;
  /** True when there is more than was counted. */
  isPartial?: boolean;
}

/** The data of an account that somebody would miss. */
interface AccountUsage {
  /**
   * Taken from the cloud's answer and not worked out from the counts. It picks the wording and the
   * waiting time of the question, and is sent along with the deletion as the acknowledgement.
   */
  hasRealUsage: boolean;
  sales: number;
  orders: number;
  publicOrders: number;
  finances: number;
}

/** A deleted account. It is listed as long as its backup is kept. */
export interface AccountTrashEntry {
  id: string;
  accountName: string;
  accountEmail: string;
  ownerUid: string;
  storeCount: number;
  recordCount: number;
  storageFileCount: number;
  usage: AccountUsage;
  expiresAt: string;
  /**
   * Told by the cloud and not derived from expiresAt, so the two are independent here.
   */
  expired: boolean;
}

export interface AccountTrash {
  entries: AccountTrashEntry[];
  /**
   * Separate from operationKey, so the list can be loaded while an operation runs.
   */
  isLoading: boolean;
  isOpen: boolean;
  /**
   * The uid of the account that is being inspected or deleted, or the id of the entry that is being restored. Empty
   * when nothing runs.
   */
  operationKey: string;
}

export interface AccountTrashServices {
  /** The uid of the signed-in member of Quorvi's staff. */
  makerUid: string;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  /** Closes everything that still shows the account. */
  onAccountDeleted: () => void;
  refreshDirectory: () => Promise<unknown>;
}

const SECONDS_TO_THINK = 5;
const SECONDS_FOR_REAL_DATA = 10;

export const createAccountTrash = (): StoreApi<AccountTrash> =>
  createStore(() => ({ entries: [], isLoading: false, isOpen: false, operationKey: "" }));

/**
 * Creates the actions with which Quorvi's staff delete and restore whole accounts. The cloud checks their rights again.
 */
export function createAccountTrashActions(trash: StoreApi<AccountTrash>, services: AccountTrashServices) {
  // The actions keep no state of their own. Sets of actions made at different times over the same
  // store therefore share its lock, which matters because useAccountTrash makes a new set on each
  // render.
  const { makerUid, showNotification, setConfirmDialog } = services;

  /** Runs one operation at a time, and does nothing while another one runs. */
  const operate = async <Result>(key: string, whatFailed: string, work: () => Promise<Result>) => {
    // An empty key would look like a free lock, so an account without a uid is turned away.
    // Nothing is awaited between this check and the next line, so two calls can't both get
    // through.
    if (!key || trash.getState().operationKey) return undefined;
    trash.setState({ operationKey: key });
    try {
      // The await is needed here: without it a rejected promise would skip the catch, and the lock
      // would be released while the work still runs.
      return await work();
    } catch (error) {
      console.warn(`${whatFailed}:`, error);
      showNotification(describeAccountFailure(error, whatFailed), "error");
      // Undefined stands both for a failure and for a call that was turned away. Callers treat the
      // two alike and tell no success.
      return undefined;
    } finally {
      trash.setState({ operationKey: "" });
    }
  };

  const loadAccountTrash = async ({ open = false } = {}): Promise<void> => {
    if (trash.getState().isLoading) return;
    // Opens the dialog before the request goes out, so that it can show the loading. Without the
    // option isOpen stays as it is, and a reload in the background neither opens nor closes the
    // trash.
    trash.setState({ isLoading: true, ...(open && { isOpen: true }) });
    try {
      await ensureSecureAccountSession(makerUid);
      const { items } = await accountDataClient.developerListAccountTrash<{ items?: unknown }>({});
      // Replaces the whole list only after a good answer. When the request fails, the entries from
      // before stay.
      trash.setState({ entries: asArray(items).map(readTrashEntry) });
    } catch (error) {
      showNotification(describeAccountFailure(error, "No se pudo cargar la papelera"), "error");
    } finally {
      trash.setState({ isLoading: false });
    }
  };

  const inspectClientAccountDeletion = async (row: DeveloperClientRecord): Promise<void> => {
    const ownerUid = toText(row.uid);
    await operate(ownerUid, "No se pudo validar el borrado", async () => {
      await ensureSecureAccountSession(makerUid);
      const answer = await accountDataClient.developerInspectAccountDeletion<InspectedAccount>({ ownerUid });
      const usage = readUsage(answer.usage);
      // The cloud stops counting at some point, so the figures can be too low.
      const atLeast = answer.isPartial ? "al menos " : "";
      const activity = usage.hasRealUsage
        ? `Se detectó actividad: ${atLeast}${usage.sales} ventas, ${usage.orders} pedidos, ${usage.publicOrders} pedidos públicos y ${usage.finances} movimientos financieros. `
        : "No se detectaron ventas ni movimientos reales. ";
      // The question is set while the lock is still held, but its action takes the lock anew. The
      // inspection must have released it by then, or the deletion would be turned away.
      setConfirmDialog({
        title: usage.hasRealUsage ? "Cuenta con actividad registrada" : "Eliminar cuenta y enviar a papelera",
        msg: `${activity}Se eliminarán los datos activos de ${toText(row.email) || ownerUid} sin tocar otras cuentas y quedarán restaurables durante 45 días.`,
        waitSeconds: usage.hasRealUsage ? SECONDS_FOR_REAL_DATA : SECONDS_TO_THINK,
        confirmText: "Eliminar y respaldar",
        loadingText: "Eliminando y respaldando...",
        keepOpenWhileRunning: true,
        // Hands over the usage that the question was built from, so the acknowledgement sent later
        // matches what was shown.
        action: () => deleteClientAccount(row, usage),
      });
    });
  };

  /** Resolves to false when the deletion failed. The dialog then stays open, so that it can be confirmed again. */
  const deleteClientAccount = async (row: DeveloperClientRecord, usage: AccountUsage): Promise<boolean> => {
    const ownerUid = toText(row.uid);
    const isDeleted = await operate(ownerUid, "No se pudo borrar la cuenta", async () => {
      // Built once per attempt and outside the callback, so each call of the callback would send
      // the same request id. A new attempt after a failure gets a new one.
      const request = {
        ownerUid,
        confirmation: deletionWords.clientAccount,
        acknowledgeUsage: usage.hasRealUsage,
        requestId: createDeletionRequestId("developer-account-delete"),
      };
      const place = { scope: "developer-backend", functionName: "developerDeleteAccountData" };
      await runGuardedDeletion(makerUid, place, () =>
        accountDataClient.developerDeleteAccountData<{ status?: string }>(request),
      );
      return true;
    });
    // False covers a failure and a call turned away by the lock, and neither may close the views
    // of an account that still exists.
    if (!isDeleted) return false;
    services.onAccountDeleted();
    showNotification("Cuenta eliminada y respaldada en la papelera durante 45 días");
    // Not awaited, so the dialog that waits for this result need not wait for the lists as well.
    void reload();
    return true;
  };

  // Waits for both and doesn't reject when one of them does, so a directory that fails to refresh
  // can't turn a finished deletion or restore into an error.
  const reload = () => Promise.allSettled([loadAccountTrash(), services.refreshDirectory()]);

  const restoreAccountFromTrash = async (entry: AccountTrashEntry, overwrite = false): Promise<void> => {
    const isRestored = await operate(entry.id, "No se pudo restaurar la cuenta", async () => {
      await ensureSecureAccountSession(makerUid);
      const request = { trashId: entry.id, overwrite };
      const answer = await accountDataClient.developerRestoreAccountTrash<{ status?: string; conflict?: unknown }>(
        request,
      );
      // Asks only on the first try. If the cloud still reports a conflict with overwriting
      // allowed, the check below treats it as a failure, so the question can't come up in a loop.
      if (answer.status === "conflict" && !overwrite) {
        const { currentStoreCount } = toFields(answer.conflict);
        setConfirmDialog({
          title: "La cuenta volvió a tener datos",
          msg: `La cuenta ${entry.accountEmail || entry.ownerUid} tiene ${toCount(currentStoreCount)} tienda(s) nueva(s). Si continúas, sus datos actuales se eliminarán y serán reemplazados por el respaldo seleccionado.`,
          waitSeconds: SECONDS_FOR_REAL_DATA,
          confirmText: "Sobrescribir y restaurar",
          action: () => restoreAccountFromTrash(entry, true),
        });
        // Ends this run without an error and without a success message. The lock is released, and
        // the confirmed action starts a run of its own.
        return false;
      }
      // Anything but the exact status counts as failed, an empty answer included. Throwing lets
      // operate show the message and release the lock.
      if (answer.status !== "restored") throw new Error("Respuesta de restauración incompleta.");
      return true;
    });
    if (!isRestored) return;
    showNotification("Cuenta restaurada correctamente");
    await reload();
  };

  return {
    loadAccountTrash,
    // Only hides the dialog. The entries stay, and a load or restore that is under way goes on.
    closeAccountTrash: () => trash.setState({ isOpen: false }),
    inspectClientAccountDeletion,
    deleteClientAccount,
    restoreAccountFromTrash,
  };
}

/**
 * Missing or unreadable values become 0, as Number gives NaN for them: "12" gives 12, while
 * undefined and "abc" give 0.
 */
const toCount = (value: unknown) => Number(value) || 0;

function readUsage(value: unknown): AccountUsage {
  const { hasRealUsage, sales, orders, publicOrders, finances } = toFields(value);
  return {
    hasRealUsage: Boolean(hasRealUsage),
    sales: toCount(sales),
    orders: toCount(orders),
    publicOrders: toCount(publicOrders),
    finances: toCount(finances),
  };
}

/**
 * Accepts any value and fills each field. An entry without an id is still listed, but operate
 * refuses its empty key.
 */
function readTrashEntry(value: unknown): AccountTrashEntry {
  const entry = toFields(value);
  return {
    id: toText(entry.id),
    accountName: toText(entry.accountName),
    accountEmail: toText(entry.accountEmail),
    ownerUid: toText(entry.ownerUid),
    storeCount: toCount(entry.storeCount),
    recordCount: toCount(entry.recordCount),
    storageFileCount: toCount(entry.storageFileCount),
    usage: readUsage(entry.usage),
    expiresAt: toText(entry.expiresAt),
    expired: entry.expired === true,
  };
}
