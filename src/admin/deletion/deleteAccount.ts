import { createDeletionRequestId, runGuardedDeletion } from "../../core/backend/accountDataClient";
import { accountDataClient } from "../../core/backend/backendClients";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { deletionWords } from "../../core/rules/deletionWords";
import type { StoreCollection } from "../../core/rules/storeCollections";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { clearAccountLocalData, getStoreIdList } from "./accountRemoval";
import { describeDeletionFailure } from "./deletionErrors";
import { askToDelete, type DeletionServices } from "./deletionServices";
import { verifyAccountDeletion } from "./verifyAccountDeletion";

const SECONDS_TO_THINK = 10;

/** The collections whose records are counted for the warning. */
const COUNTED: readonly StoreCollection[] = [
  ...(["inventory", "customers", "sales", "finances", "discount_requests", "stores", "users", "profiles"] as const),
  ...([
    "shifts",
    "saved_carts",
    "authorization_logs",
    "layaways",
    "orders",
    "support_chats",
    "internal_chats",
  ] as const),
];

/**
 * Asks for confirmation, and then deletes everything that belongs to the signed-in person. The cloud keeps a backup for
 * a while.
 */
export function deleteAccountWithBackup(services: DeletionServices): void {
  const collections = services.getCollections();
  // The ids are read now. If the cloud's answer gets lost and the deletion is repeated, the stores are no longer
  // listed, but this device still has to delete their data.
  const storeIds = getStoreIdList(collections.stores as StoreRecord[]);
  const count = COUNTED.reduce((total, name) => total + collections[name].length, 0);
  askToDelete(services, "account", {
    title: "Borrar cuenta permanentemente",
    msg: `Se borrarán al menos ${count} documentos de esta cuenta: tiendas, usuarios, perfiles, inventario, clientes, ventas, finanzas y turnos. Podrás volver a iniciar sesión y empezar desde cero. Al terminar se cerrará la sesión.`,
    waitSeconds: SECONDS_TO_THINK,
    confirmText: "Eliminar y respaldar",
    loadingText: "Eliminando y respaldando...",
    keepOpenWhileRunning: true,
    action: () => runWithBusyIndicator("Borrando cuenta...", () => deleteAccount(services, storeIds)),
  });
}

/** Resolves to false when the deletion failed. The dialog then stays open, so that it can be confirmed again. */
async function deleteAccount(services: DeletionServices, storeIds: readonly string[]): Promise<boolean> {
  const uid = services.getAccountUid();
  const request = { confirmation: deletionWords.account, requestId: createDeletionRequestId("account-delete") };
  const place = { scope: "account-backend", functionName: "deleteOwnAccountData" };
  try {
    await services.withClosedStores(storeIds, async () => {
      await runGuardedDeletion(uid, place, () => accountDataClient.deleteOwnAccountData<{ status?: string }>(request));
      await verifyAccountDeletion(uid);
      // This comes before deleting the device's data, because pages that are still open would save them again.
      await services.onAccountDeleted();
      await clearAccountLocalData(uid, storeIds);
    });
    return true;
  } catch (error) {
    const { code, message } = toFields(error);
    console.warn("Full account delete failed:", code || message || error);
    services.showNotification(describeDeletionFailure(error, "No se pudo completar el borrado total"), "error");
    return false;
  }
}
