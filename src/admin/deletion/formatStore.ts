/*
 * Empties a store by listing its records in the cloud and deleting them from here in groups,
 * instead of calling one cloud function. The confirmed action first lets the queue settle, then
 * lists, deletes, clears the matching local parts and tells the other devices. A failure can
 * therefore leave a part deleted. Running it again makes a new list, which holds only what is
 * still there.
 */
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerCollection } from "../../core/backend/accountPaths";
import { getSyncPageSize } from "../../core/backend/collectionSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { type CollectionRef, toCollectionRef } from "../../core/rules/storeCollections";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { readStoreCollectionBaseline } from "../../local-first/pagedReads";
import { storeFormatCollections, storeFormatLocalStores } from "./accountRemoval";
import { deleteStoreRecords } from "./deleteStoreRecords";
import { askToDelete, type DeletionServices } from "./deletionServices";
import { forgetStoreOnDevice } from "./forgetStore";

/** Added to the question, because everything that will be deleted has to be named there. */
const SUPPLIERS_TOO = "También se borran los proveedores, con sus compras, deudas y pagos.";

/**
 * Asks for confirmation, and then empties a store. The store itself, its people, their chats and its imports remain.
 */
export function formatStore(services: DeletionServices, store: StoreRecord, restaurantMode = false): void {
  // Nothing is awaited before the dialog opens, so the check inside `askToDelete` is enough here.
  // The mode changes only the words: both delete the same collections.
  askToDelete(services, "store data", {
    ...(restaurantMode
      ? {
          title: "Restablecer datos del restaurante",
          msg: `Se borrarán los datos operativos de ${store.name || "este restaurante"}: menú e insumos, comensales, cobros, caja, jornadas y pedidos. Se conservan el restaurante, usuarios y perfiles. ${SUPPLIERS_TOO}`,
        }
      : {
          title: "Formatear tienda activa",
          msg: `Se borrarán los datos operativos de ${store.name || "esta tienda"}: inventario, clientes, ventas, finanzas, turnos, fiados, pedidos y estados de encargo. Se conservan tienda, usuarios y perfiles. ${SUPPLIERS_TOO}`,
        }),
    action: () =>
      runWithBusyIndicator(restaurantMode ? "Restableciendo restaurante..." : "Formateando tienda...", () =>
        emptyStore(services, store.id, restaurantMode),
      ),
  });
}

async function emptyStore(services: DeletionServices, storeId: string, restaurantMode: boolean): Promise<void> {
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  try {
    // Queued changes have to reach the cloud before the listing. Otherwise their records would be
    // missing from the list, and sending them later would bring data back into the emptied store.
    await services.withSettledOutbox(storeId, async () => {
      // The list is complete before the first deletion starts, so a failed read deletes nothing.
      await deleteStoreRecords(services, storeId, await listStoredRecords(storeId));
      // Names the parts to clear, not those that stay. Passing it also makes `forgetStoreOnDevice`
      // spare the store's designs.
      const kept = { includeStoreSnapshot: false, storeNames: storeFormatLocalStores };
      await forgetStoreOnDevice(storeId, kept);
      services.onStoreFormatted(storeId);
    });
    services.showNotification(
      say(
        "Tienda formateada. Se limpió este dispositivo y se conservaron perfiles y acceso.",
        "Datos operativos restablecidos. Se conservaron perfiles y acceso.",
      ),
    );
  } catch (error) {
    // The error isn't thrown again, so the announcement below is still reached.
    console.warn("Store format failed:", error);
    const failure = say("No se pudo formatear la tienda", "No se pudieron restablecer los datos del restaurante");
    services.showNotification(failure, "error");
  }
  // This also happens after a failure, because a part of the records may be deleted by then.
  await services.announceDeletion(storeId, storeFormatCollections);
}

/** Reads the records from the cloud, because this device may never have opened some of the store's pages. */
async function listStoredRecords(storeId: string): Promise<CollectionRef[]> {
  const ownerUid = getAccountDataOwner();
  // The stock movements are listed and deleted with the rest, but the announcement to other
  // devices names only `storeFormatCollections`.
  const lists = [...storeFormatCollections, "stock_movements"].map(async (name) => {
    const refs: CollectionRef[] = [];
    const collectionRef = ownerCollection(ownerUid, name);
    await readStoreCollectionBaseline({
      collectionRef,
      storeId,
      pageSize: getSyncPageSize(name),
      // Only the references are collected, page by page, since deleting needs no more than the
      // collection and the id.
      onPage: (rows) => refs.push(...rows.map(toCollectionRef(name))),
    });
    return refs;
  });
  // One failed collection rejects the whole list. Otherwise lists of 2, 0 and 3 references become
  // one of 5, in the order of the names.
  return (await Promise.all(lists)).flat();
}
