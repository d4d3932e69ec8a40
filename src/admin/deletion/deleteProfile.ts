import { documentId, orderBy, query, where } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerCollection } from "../../core/backend/accountPaths";
import { getSyncPageSize } from "../../core/backend/collectionSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import {
  type CollectionRef,
  collectProfileRecordRefs,
  dedupeCollectionRefs,
  type ProfileOwnedCollection,
  profileOwnerFields,
  type StoreCollection,
} from "../../core/rules/storeCollections";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import type { LocalDbRecord } from "../../local-first/localDatabase";
import { continueAfterCursor, readFirestorePages } from "../../local-first/pagedReads";
import { findProfileDevices, type ProfileDevices } from "../deviceAccess/profileDevices";
import { describeLostDrawers, findOpenDrawers } from "../team/openDrawers";
import { deleteCollectionRefs, getStoreIdList } from "./accountRemoval";
import { deleteStoreRecords } from "./deleteStoreRecords";
import { askToDelete, canDeleteNow, type DeletionServices } from "./deletionServices";

/** The person's records in one store. They are separated by store, because each has its own queue and devices. */
interface OwnedInStore {
  storeId: string;
  refs: CollectionRef[];
}

const FAILURE = "No se pudo eliminar el perfil completo";

/**
 * Asks for confirmation, and then deletes a member of the team with everything that they sold, charged and requested.
 */
export async function deleteProfileWithRecords(
  services: DeletionServices,
  profile: TeamProfile,
  restaurantMode = false,
): Promise<void> {
  if (!canDeleteNow(services, "profile")) return;
  const stored = await runWithBusyIndicator("Buscando sus registros...", () => readOwnedRecords(profile.id)).catch(
    (error) => console.warn("Profile records not found:", error),
  );
  if (!stored) return services.showNotification(FAILURE, "error");
  const stores = services.getCollections().stores as StoreRecord[];
  const [drawers, devices] = await Promise.all([findOpenDrawers(profile.id), findProfileDevices(profile.id, stores)]);
  const lost = describeLostDrawers(profile.name, drawers, stores);
  const owned = listOwnedRecords(services, profile.id, stored);
  const count = owned.reduce((total, { refs }) => total + refs.length, 0);
  const [title, kinds] = restaurantMode
    ? ["Borrado total del integrante", "cobros, jornadas, retiros y descuentos"]
    : ["Borrado total de perfil", "ventas, turnos, retiros y descuentos"];
  const question = `Vas a borrar el perfil ${profile.name} y ${count} registros asociados entre ${kinds}. Esta acción no se puede deshacer.${nameOthers(owned)} ${lost}`;
  askToDelete(services, "profile", {
    title,
    msg: devices.addTo(question.trim()),
    action: () =>
      runWithBusyIndicator("Eliminando perfil...", () => deleteProfile(services, { id: profile.id, owned, devices })),
  });
}

/** Mentions open store credit and orders of customers, if there are any. */
function nameOthers(owned: readonly OwnedInStore[]): string {
  const count = (name: StoreCollection) =>
    owned.flatMap(({ refs }) => refs).filter(({ collectionName }) => collectionName === name).length;
  const [layaways, orders] = [count("layaways"), count("orders")];
  return layaways || orders ? ` Entre ellos hay ${layaways} fiados y ${orders} pedidos de clientes.` : "";
}

type StoredRecords = Record<ProfileOwnedCollection, LocalDbRecord[]>;

/**
 * Reads the person's records from the cloud. This device may never have opened some of the stores, and once the profile
 * is deleted, the remaining records can't be found.
 */
async function readOwnedRecords(profileId: string): Promise<StoredRecords> {
  const ownerUid = getAccountDataOwner();
  const names = Object.keys(profileOwnerFields) as ProfileOwnedCollection[];
  const lists = names.map(async (name) => {
    const readings = profileOwnerFields[name].map((field) => {
      const own = query(ownerCollection(ownerUid, name), where(field, "==", profileId), orderBy(documentId()));
      return readFirestorePages({ buildQuery: continueAfterCursor(own), pageSize: getSyncPageSize(name) });
    });
    return [name, (await Promise.all(readings)).flatMap(({ rows }) => rows)];
  });
  return Object.fromEntries(await Promise.all(lists));
}

/** Adds the records of this device, since recent sales may not be in the cloud yet. */
function listOwnedRecords(
  { getCollections }: DeletionServices,
  profileId: string,
  stored: StoredRecords,
): OwnedInStore[] {
  const collections = getCollections();
  const storeIds = getStoreIdList(collections.stores);
  const inStores = storeIds.map((storeId) => {
    const listOwn = (name: ProfileOwnedCollection) =>
      [...collections[name], ...stored[name]].filter((row: { storeId?: unknown }) => row.storeId === storeId);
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

interface DeletedProfile {
  id: string;
  owned: readonly OwnedInStore[];
  devices: ProfileDevices;
}

async function deleteProfile(services: DeletionServices, { id, owned, devices }: DeletedProfile): Promise<void> {
  try {
    await devices.save();
    for (const inStore of owned) await deleteRecords(services, inStore);
    // The profile is deleted last. While it exists, the deletion can be repeated for the records that remain.
    await deleteCollectionRefs([{ collectionName: "profiles", id }]);
    services.onProfileRemoved(id);
    services.showNotification("Perfil y datos asociados eliminados");
  } catch (error) {
    console.warn("Profile delete failed:", error);
    services.showNotification(FAILURE, "error");
  }
}

async function deleteRecords(services: DeletionServices, { storeId, refs }: OwnedInStore): Promise<void> {
  try {
    await services.withSettledOutbox(storeId, () => deleteStoreRecords(services, storeId, refs));
  } finally {
    // This also happens after a failure, because a part of the records may be deleted by then.
    await services.announceDeletion(storeId, [...new Set(refs.map(({ collectionName }) => collectionName))]);
  }
}
