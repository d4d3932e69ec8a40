import type { TeamProfile } from "../../core/rules/profiles";
import {
  type CollectionRef,
  collectProfileRecordRefs,
  dedupeCollectionRefs,
  type StoreCollection,
} from "../../core/rules/storeCollections";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { deleteCollectionRefs, getStoreIdList } from "./accountRemoval";
import { deleteStoreRecords } from "./deleteStoreRecords";
import { askToDelete, type DeletionServices } from "./deletionServices";

/** What somebody has in one store: each has a queue and devices of its own. */
interface OwnedInStore {
  storeId: string;
  refs: CollectionRef[];
}

/** Asks, and deletes somebody of the team with all that they sold, charged and asked for. */
export function deleteProfileWithRecords(
  services: DeletionServices,
  profile: TeamProfile,
  restaurantMode = false,
): void {
  const owned = listOwnedRecords(services, profile.id);
  const count = owned.reduce((total, { refs }) => total + refs.length, 0);
  const [title, kinds] = restaurantMode
    ? ["Borrado total del integrante", "cobros, jornadas, retiros y descuentos"]
    : ["Borrado total de perfil", "ventas, turnos, retiros y descuentos"];
  askToDelete(services, "profile", {
    title,
    msg: `Vas a borrar el perfil ${profile.name} y ${count} registros asociados entre ${kinds}. Esta acción no se puede deshacer.${nameOthers(owned)}`,
    action: () => runWithBusyIndicator("Eliminando perfil...", () => deleteProfile(services, profile.id, owned)),
  });
}

/** What customers still owe or wait for is named too, where there is any. */
function nameOthers(owned: readonly OwnedInStore[]): string {
  const count = (name: StoreCollection) =>
    owned.flatMap(({ refs }) => refs).filter(({ collectionName }) => collectionName === name).length;
  const [layaways, orders] = [count("layaways"), count("orders")];
  return layaways || orders ? ` Entre ellos hay ${layaways} fiados y ${orders} pedidos de clientes.` : "";
}

function listOwnedRecords({ getCollections }: DeletionServices, profileId: string): OwnedInStore[] {
  const collections = getCollections();
  const storeIds = getStoreIdList(collections.stores);
  const inStores = storeIds.map((storeId) => {
    const listOwn = (name: StoreCollection) =>
      collections[name].filter((row: { storeId?: string }) => row.storeId === storeId);
    const refs = collectProfileRecordRefs(
      profileId,
      {
        profiles: [],
        sales: listOwn("sales"),
        finances: listOwn("finances"),
        discountRequests: listOwn("discount_requests"),
        shifts: listOwn("shifts"),
        authorizationLogs: listOwn("authorization_logs"),
        layaways: listOwn("layaways"),
        orders: listOwn("orders"),
      },
      false,
    );
    return { storeId, refs: dedupeCollectionRefs(refs) };
  });
  return inStores.filter(({ refs }) => refs.length > 0);
}

async function deleteProfile(services: DeletionServices, profileId: string, owned: OwnedInStore[]): Promise<void> {
  try {
    for (const inStore of owned) await deleteRecords(services, inStore);
    // Last: for as long as the profile is there, what is left of its records can be deleted with it.
    await deleteCollectionRefs([{ collectionName: "profiles", id: profileId }]);
    services.onProfileRemoved(profileId);
    services.showNotification("Perfil y datos asociados eliminados");
  } catch (error) {
    console.warn("Profile delete failed:", error);
    services.showNotification("No se pudo eliminar el perfil completo", "error");
  }
}

async function deleteRecords(services: DeletionServices, { storeId, refs }: OwnedInStore): Promise<void> {
  try {
    await services.withSettledOutbox(storeId, () => deleteStoreRecords(services, storeId, refs));
  } finally {
    // Also after a failure: the part that went is gone for everybody.
    await services.announceDeletion(storeId, [...new Set(refs.map(({ collectionName }) => collectionName))]);
  }
}
