import { decodeFields } from "../../src/core/backend/documentValues";
import { isStoreMember } from "../../src/core/rules/storeMembership";
import type { Caller } from "../auth/tokens";
import { isStoreDeleted } from "../deletion/deletedStores";
import { type DeviceAccess, findDeviceAccess } from "../deviceAccess/deviceAccess";
import type { RowReader } from "../draft";
import { readDocument, type StoredDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { StorePlace } from "../storePlace";
import type { Right, WorkingProfile } from "./profileRights";

/**
 * Who works in a store. Everything belongs to an account and, nearly always, to one of its stores. It may be used by:
 *
 * - the owner of the account;
 * - the devices that the owner let into that store. A device whose profile works in all stores may use what belongs to
 *   any of them, or to none. A device that was removed, or whose profile no longer exists, may use nothing.
 */

/** Somebody who asks, and what their access is read from. */
export interface Visitor {
  caller: Caller | undefined;
  /**
   * Where accepted devices are looked up. Each question looks again, since access ends as soon as the owner revokes it.
   */
  reader: RowReader;
  /** True when a function writes for the visitor. The function also checks by itself what it writes. */
  asksFunction?: boolean;
}

/**
 * Returns whether somebody may use what belongs to a store and has all of the given rights. All other checks of access
 * to a store end here.
 */
export function actsForStore(visitor: Visitor, place: StorePlace, rights: readonly Right[] = []): boolean {
  return worksInStore(visitor, place, rights) && !isStoreDeleted(visitor.reader, place);
}

/** The same for a store that may be gone. */
export function worksInStore(visitor: Visitor, place: StorePlace, rights: readonly Right[] = []): boolean {
  const access = findAccess(visitor, place.ownerUid);
  if (!access || (access.storeId && access.storeId !== place.storeId)) return false;
  if (access === OWNER || (access.storeId && rights.length === 0)) return true;
  const profile: PlainRecord & WorkingProfile = {
    ...decodeFields(readProfile(visitor.reader, place.ownerUid, access.profileId)?.fields),
    id: access.profileId,
  };
  // A device with access to all stores loses it as soon as its profile does, even if nobody updated the device's
  // access.
  const worksThere = access.storeId || profile.storeId === place.storeId || isStoreMember(profile);
  return Boolean(worksThere) && rights.every((isHeldBy) => isHeldBy(profile));
}

/** Returns whether somebody works in any of the account's stores. This alone opens nothing inside them. */
export function worksInAccount(visitor: Visitor, ownerUid: string): boolean {
  return findAccess(visitor, ownerUid) !== undefined;
}

/** The owner's access: to all stores, and without a profile that could lack a right. */
const OWNER: Pick<DeviceAccess, "profileId" | "storeId"> = { profileId: "", storeId: null };

function findAccess({ caller, reader }: Visitor, ownerUid: string): typeof OWNER | undefined {
  if (!caller || !ownerUid) return undefined;
  if (caller.uid === ownerUid) return OWNER;
  const access = findDeviceAccess(reader, ownerUid, caller.uid);
  return access && readProfile(reader, ownerUid, access.profileId) ? access : undefined;
}

const readProfile = (reader: RowReader, ownerUid: string, id: string): StoredDocument | undefined =>
  readDocument(reader, `artifacts/QUORVI/accounts/${ownerUid}/public/data/profiles/${id}`);

/**
 * Returns the profile that is open on a device, or undefined when the device doesn't work in the store any more. It is
 * empty for the owner's own devices, which report their open profile themselves.
 */
export function findProfileAtWork(reader: RowReader, place: StorePlace, deviceUid: string): string | undefined {
  const visitor: Visitor = { caller: { uid: deviceUid, provider: "anonymous" }, reader };
  if (!actsForStore(visitor, place)) return undefined;
  return findAccess(visitor, place.ownerUid)?.profileId;
}

/**
 * Returns whether the caller owns the account but signed in anonymously. Nobody answers for such an account, and
 * anybody can get another one at once. Its owner may set up a store and try everything there, but may neither publish
 * anything nor let in devices, which could publish in the owner's place.
 */
export function isNamelessOwner(caller: Caller | undefined, ownerUid: string): boolean {
  return caller?.uid === ownerUid && caller.provider === "anonymous";
}
