import { getDocFromServer } from "firebase/firestore";
import type { DeveloperClientRecord } from "../rules/accountRecords";
import { toText } from "../rules/text";
import { getAccountDataOwner } from "./accountDataOwner";
import { developerClientDoc, ownerDoc } from "./accountPaths";
import { awaitCloudWrite } from "./awaitedWrites";
import { backendAuth } from "./backendAuth";

/** The account for which a device uploads. An invited device does it for the one that let it in. */
export interface StoreMediaOwnerContext {
  accountOwnerUid: string;
  /** Empty on the owner's own devices. */
  profileInviteSessionId: string;
  storeId: string;
}

interface InvitedSession {
  ownerUid: string;
  storeId: string;
  profileId: string;
  anonymousUid: string;
}

export function resolveStoreMediaOwner(
  storeId: string,
  signedInUid: string,
  session: InvitedSession | null,
): StoreMediaOwnerContext {
  const [store, uid] = [storeId.trim(), signedInUid.trim()];
  const isDelegated =
    session?.ownerUid && session.profileId && uid && session.anonymousUid === uid && session.storeId === store;
  return describeOwner(store, uid, isDelegated ? session.ownerUid : uid);
}

function describeOwner(storeId: string, uid: string, accountOwnerUid: string): StoreMediaOwnerContext {
  const isInvited = accountOwnerUid !== uid;
  return { accountOwnerUid, profileInviteSessionId: isInvited ? `${uid}_${accountOwnerUid}_${storeId}` : "", storeId };
}

/**
 * Finds out for whom a screen's pictures are uploaded. Call it before sending the first: it fails as long as the cloud
 * doesn't know who owns the store, and would refuse them.
 */
export async function confirmStoreMediaOwner(storeId: string): Promise<StoreMediaOwnerContext> {
  const uid = backendAuth.currentUser?.uid ?? "";
  const owner = describeOwner(storeId, uid, getAccountDataOwner() || uid);
  const isReady =
    owner.profileInviteSessionId !== "" ||
    (await awaitCloudWrite(() => isStoreMediaOwnershipReady(owner.accountOwnerUid, storeId)));
  if (!isReady) throw new Error("store-media-ownership-not-ready");
  return owner;
}

/** A store that was just made can still be on its way. */
const RETRY_DELAYS_MS = [0, 150, 350, 700, 1_200];

/** The cloud takes photos of a store only from the account that it knows as the owner: asked before they are sent. */
export async function isStoreMediaOwnershipReady(uid: string, storeId: string): Promise<boolean> {
  if (!uid.trim() || !storeId.trim()) return false;
  let lastError: unknown;
  for (const delayMs of RETRY_DELAYS_MS) {
    if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
    try {
      if (await isStoreKnown(uid.trim(), storeId.trim())) return true;
    } catch (error) {
      lastError = error;
    }
  }
  if (lastError) console.warn("No se pudo confirmar ownership para media de tienda:", lastError);
  return false;
}

async function isStoreKnown(uid: string, storeId: string): Promise<boolean> {
  const [store, account] = await Promise.all([
    getDocFromServer(ownerDoc(uid, "stores", storeId)),
    getDocFromServer(developerClientDoc(uid)),
  ]);
  return store.exists() || developerClientListsStore(account.data() ?? {}, storeId);
}

/** Whether the account's entry in the directory names the store as one of its own. */
export function developerClientListsStore(record: DeveloperClientRecord, storeId: string): boolean {
  const { primaryStoreId, activeStoreId, catalogVerificationStoreId } = record;
  const storeIds = [record.storeId, primaryStoreId, activeStoreId, catalogVerificationStoreId];
  return storeId.trim() !== "" && storeIds.some((id) => toText(id).trim() === storeId.trim());
}
