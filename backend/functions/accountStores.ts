import { isStoreMember, listPermissionsAsMember } from "../../src/core/rules/storeMembership";
import { isStoreInUse } from "../../src/core/rules/storeStatus";
import { beginAccess, findRequest, keepDevicesOf, listDevicesOf } from "../deviceAccess/deviceRequests";
import { requireOpenProfile } from "../deviceAccess/profileSession";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { findConnection } from "../mercadoLibre/connections";
import { renewLinks } from "../mercadoLibre/links";
import { readNumber, readText } from "../plainData";
import { listStoreTeam } from "../storeTeam";
import { chooseNextStoreId, moveOwnerFrom, requireOwnAccount } from "./ownStores";

/** Manages an account's stores, and who works in more than one of them. */
export const accountStoreFunctions: FunctionGroup = {
  /** Creates a store in the caller's own account. Asked again with the same id, it returns the store as it is. */
  accountStoreCreate(request, call) {
    const { uid } = call.requireCaller();
    const storeId = readText(request, "storeId");
    if (!storeId || !isRecord(request.store)) {
      throw new ServiceError("INVALID_ARGUMENT", "Faltan los datos de la tienda.");
    }
    const documents = call.openAccount(uid);
    const existing = documents.get("stores", storeId);
    if (!existing) documents.set("stores", storeId, { ...request.store, id: storeId, ownerUid: uid });
    return { storePayload: documents.get("stores", storeId) ?? {} };
  },

  /**
   * Takes a store out of use and keeps everything that it has. Another store has to stay in use, so that somebody can
   * work somewhere.
   */
  accountStoreArchive(request, call) {
    const { documents, storeId, store } = requireOwnStore(request, call);
    const nextStoreId = chooseNextStoreId(documents, storeId);
    const next = nextStoreId && documents.get("stores", nextStoreId);
    if (!next || !isStoreInUse({ ...next, id: nextStoreId })) {
      const message = "Es la única tienda activa de tu cuenta. Crea o reactiva otra antes de archivarla.";
      throw new ServiceError("FAILED_PRECONDITION", message);
    }
    if (isStoreInUse(store)) changeStatus(call, storeId, "archived");
    moveOwnerFrom(documents, storeId, nextStoreId);
    return { store: documents.get("stores", storeId) ?? {}, nextStoreId };
  },

  accountStoreReactivate(request, call) {
    const { documents, storeId, store } = requireOwnStore(request, call);
    if (!isStoreInUse(store)) changeStatus(call, storeId, "active");
    return { store: documents.get("stores", storeId) ?? {} };
  },

  /** Lets a profile work in all stores, or ends that. */
  accountStoreSetMembership(request, call) {
    const { account, profileId, profile } = requireOwnProfile(request, call);
    if (typeof request.enabled !== "boolean") {
      throw new ServiceError("INVALID_ARGUMENT", "Falta decir si el perfil administra todas las tiendas.");
    }
    const permissions = listPermissionsAsMember(profile, request.enabled);
    const membershipRevision = readNumber(profile, "membershipRevision") + 1;
    const updatedAt = call.now;
    account.update("profiles", profileId, { permissions, membershipRevision, updatedAt });
    return { permissions };
  },

  /** Names the staff's devices that are refused once this profile is deleted. */
  accountProfileListDevices(request, call) {
    const { uid, profileId } = requireOwnProfile(request, call);
    return { devices: listDevicesOf(call.draft, uid, profileId) };
  },

  /** Notes which of these devices are the store's own. They are still let in when the profile is gone. */
  accountProfileKeepDevices(request, call) {
    const { uid, profileId } = requireOwnProfile(request, call);
    const { keptRequestIds } = request;
    if (!Array.isArray(keptRequestIds)) {
      throw new ServiceError("INVALID_ARGUMENT", "Falta decir qué dispositivos son de la tienda.");
    }
    keepDevicesOf(call.draft, { ownerUid: uid, profileId }, keptRequestIds);
    return {};
  },

  /** Lets an accepted device into another of the owner's stores, under the profile that was unlocked on it. */
  accountStoreAuthorizeSwitch(request, call) {
    const { uid: deviceUid } = call.requireCaller();
    const ownerUid = readText(request, "ownerUid");
    const profileId = readText(request, "profileId");
    const storeId = readText(request, "homeStoreId");
    const device = findRequest(call.draft, { ownerUid, storeId, deviceUid, status: "approved" });
    const isOpen = device && requireOpenProfile(device) === profileId;
    const account = isOpen ? call.accountDocuments(ownerUid) : undefined;
    const profile = account?.get("profiles", profileId);
    if (!device || profile?.storeId !== storeId || !isStoreMember(profile)) {
      throw new ServiceError(
        "PERMISSION_DENIED",
        "Este perfil no tiene autorizacion para administrar todas las tiendas.",
      );
    }
    const targetStoreId = readText(request, "targetStoreId");
    if (!targetStoreId || !account?.get("stores", targetStoreId)) {
      throw new ServiceError("FAILED_PRECONDITION", "Esta tienda ya no existe.");
    }
    beginAccess(call.draft, device, { ...profile, id: profileId }, null);
    // The device knows the team of its own store alone, and its chats need this one's.
    const team = listStoreTeam(account, targetStoreId).map((person) => ({
      id: person.id,
      name: readText(person, "name"),
    }));
    return { membershipRevision: readNumber(profile, "membershipRevision"), team };
  },
};

/** Only the owner changes and deletes profiles, so they are looked up in the caller's own account. */
function requireOwnProfile(request: PlainRecord, call: FunctionCall) {
  const { uid } = call.requireCaller();
  const profileId = readText(request, "profileId");
  const account = call.openAccount(uid);
  const profile = profileId ? account.get("profiles", profileId) : undefined;
  if (!profile) throw new ServiceError("NOT_FOUND", "Este perfil ya no existe en tu cuenta.");
  return { uid, account, profileId, profile };
}

function requireOwnStore(request: PlainRecord, call: FunctionCall) {
  const { documents } = requireOwnAccount(call);
  const storeId = readText(request, "storeId");
  const store = storeId ? documents.get("stores", storeId) : undefined;
  if (!store) throw new ServiceError("NOT_FOUND", "Esta tienda no existe en tu cuenta.");
  return { documents, storeId, store: { ...store, id: storeId } };
}

/** Also writes `storeStatus`, where older records have the status. The marketplace sells nothing of an archived store. */
function changeStatus(call: FunctionCall, storeId: string, status: "active" | "archived"): void {
  const { uid: ownerUid, documents } = requireOwnAccount(call);
  const archived = status === "archived";
  const { now } = call;
  const change = { archived, accountStoreStatus: status, storeStatus: status, archivedAt: archived ? now : "" };
  documents.update("stores", storeId, { ...change, updatedAt: now });
  const connection = findConnection(call.draft, { ownerUid, storeId });
  if (connection) renewLinks(call.draft, connection);
}
