/*
 * Confirms and runs the deletion of one whole store, which a single cloud function carries out.
 * The exported function collects what the question must mention and gives the dialog an action.
 * That action works in a fixed order: cloud, this device, the shell's callback, the success
 * message. A failure along the way skips the remaining steps and ends as a notification.
 */
import { createDeletionRequestId, runGuardedDeletion } from "../../core/backend/accountDataClient";
import { accountDataClient } from "../../core/backend/backendClients";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { deletionWords } from "../../core/rules/deletionWords";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { describeDrawersElsewhere } from "../team/openDrawers";
import { describeDeletionFailure } from "./deletionErrors";
import { askToDelete, canDeleteNow, type DeletionServices } from "./deletionServices";
import { forgetStoreOnDevice } from "./forgetStore";

/** Asks for confirmation, and then deletes one store of the account with all its data. */
export async function deleteStoreCompletely(
  services: DeletionServices,
  store: StoreRecord,
  restaurantMode = false,
): Promise<void> {
  // `askToDelete` checks this again. The early check spares a refused person the search for
  // drawers, and the later one covers a connection lost during that search.
  if (!canDeleteNow(services, "store")) return;
  const stores = services.getCollections().stores as StoreRecord[];
  const lost = await describeDrawersElsewhere(store.id, stores);
  const question = restaurantMode
    ? {
        title: "Eliminar restaurante completo",
        msg: `Vas a eliminar ${store.name || "este restaurante"} con todos sus perfiles, pedidos, cobros, menú, insumos, comensales, caja y jornadas guardados en la nube. Esta acción no se puede deshacer.`,
      }
    : {
        title: "Eliminar tienda completa",
        msg: `Vas a eliminar ${store.name || "esta tienda"} con todos sus perfiles, ventas, inventario, clientes, finanzas y turnos guardados en la nube. Esta acción no se puede deshacer.`,
      };
  // `msg` has to follow the spread, which would otherwise put back the question without the
  // drawers.
  askToDelete(services, "store", {
    ...question,
    msg: `${question.msg} ${lost}`.trim(),
    action: () => runWithBusyIndicator("Eliminando tienda...", () => deleteStore(services, store.id)),
  });
}

async function deleteStore(services: DeletionServices, storeId: string): Promise<void> {
  // Built outside the callback, so the id stays the same however often `runGuardedDeletion` calls
  // it. Confirming again creates a new id.
  const request = { confirmation: deletionWords.store, requestId: createDeletionRequestId("store-delete"), storeId };
  const place = { scope: "store-backend", functionName: "deleteOwnStoreData" };
  try {
    await services.withClosedStores([storeId], async () => {
      const { nextStoreId = "" } = await runGuardedDeletion(services.getAccountUid(), place, () =>
        accountDataClient.deleteOwnStoreData<{ status?: string; nextStoreId?: string }>(request),
      );
      // Reached only once the cloud call has succeeded, so a refusal leaves the device's data in
      // place. Without `parts`, the store's designs go too.
      await forgetStoreOnDevice(storeId);
      services.onStoreDeleted(nextStoreId, storeId);
    });
    services.showNotification("Tienda eliminada completamente");
  } catch (error) {
    const { code, message } = toFields(error);
    console.warn("Store delete failed:", code || message || error);
    // A known reason replaces the general text. Otherwise the code is appended, as in "No se pudo
    // eliminar la tienda (unavailable)".
    services.showNotification(describeDeletionFailure(error, "No se pudo eliminar la tienda"), "error");
  }
}
