import type { DeveloperClientRecord, StoreRecord, UserRecord } from "../core/rules/accountRecords";
import { isRecord } from "../core/rules/cloudValues";
import type { TeamProfile } from "../core/rules/profiles";
import { asArray, firstText } from "../core/rules/text";

/**
 * What the last use left of an account: enough to show its store at once, before and without the cloud. This file knows
 * when such a state can be used; `localBootState` keeps it.
 */
export interface LocalBootState {
  key: string;
  bootVersion: 1;
  authUid: string;
  lastKnownUser: { uid: string; email: string; displayName: string };
  currentUserData: UserRecord;
  activeStoreId: string;
  activeStore: StoreRecord;
  stores: StoreRecord[];
  activeProfileId: string;
  trustedProfileId: string;
  activeProfile: TeamProfile | null;
  /** Those of the active store. */
  profiles: TeamProfile[];
  developerClient: DeveloperClientRecord | null;
  lastBootAt: string;
  /** When the cloud last answered everything that a start asks; empty before. */
  lastRemoteSyncAt: string;
  syncStatus: "local" | "syncing" | "remote";
  cachedAtLocal: string;
  updatedAtLocal: string;
  /** A short text of all that was saved: while it stays the same, the shell needn't save again. */
  signature?: string;
}

export interface BootStateInput {
  authUser?: { uid: string; email?: string | null; displayName?: string | null } | null;
  currentUserData: UserRecord | null;
  stores: StoreRecord[];
  profiles: TeamProfile[];
  selectedProfile?: TeamProfile | null;
  activeStoreId?: string;
  trustedProfileId?: string;
  developerClient?: DeveloperClientRecord | null;
  syncStatus?: LocalBootState["syncStatus"];
  /** The state that this one replaces: its first start and the cloud's last answer stay known. */
  previous?: LocalBootState | null;
}

/** Null when the parts don't belong together. */
export function buildLocalBootState(input: BootStateInput): LocalBootState | null {
  const { authUser, currentUserData: user, selectedProfile, developerClient, syncStatus = "local", previous } = input;
  const uid = firstText(authUser?.uid, user?.uid, previous?.authUid);
  const storeIds = [input.activeStoreId, user?.storeId, selectedProfile?.storeId, previous?.activeStoreId];
  const activeStoreId = firstText(...storeIds);
  if (!user || firstText(user.uid, user.id) !== uid) return null;

  const lastKnownUser = previous?.lastKnownUser;
  const isOfActiveStore = ({ storeId }: TeamProfile) => firstText(storeId) === activeStoreId;
  const now = new Date().toISOString();
  return normalizeLocalBootState({
    key: getBootStateKey(uid),
    bootVersion: 1,
    authUid: uid,
    lastKnownUser: {
      uid,
      email: firstText(authUser?.email, user.email, lastKnownUser?.email),
      displayName: firstText(authUser?.displayName, user.name, lastKnownUser?.displayName),
    },
    currentUserData: user,
    activeStoreId,
    stores: input.stores,
    activeProfile: selectedProfile && isOfActiveStore(selectedProfile) ? selectedProfile : null,
    trustedProfileId: input.trustedProfileId,
    profiles: input.profiles.filter(isOfActiveStore),
    developerClient: developerClient ?? previous?.developerClient ?? null,
    lastBootAt: previous?.lastBootAt || now,
    lastRemoteSyncAt: previous?.lastRemoteSyncAt ?? "",
    syncStatus,
    cachedAtLocal: previous?.cachedAtLocal || now,
    updatedAtLocal: now,
  });
}

export const getBootStateKey = (uid: string) => `boot:${uid}`;

/**
 * A stored state, with its ids as text and its parts in agreement. Null when it can't be used: it is damaged, another
 * user's, or shows a store that this user may not open.
 */
export function normalizeLocalBootState(stored: unknown, forUid?: string): LocalBootState | null {
  if (!isRecord<LocalBootState>(stored)) return null;
  const uid = firstText(stored.authUid, stored.currentUserData?.uid);
  const activeStoreId = firstText(stored.activeStoreId, stored.activeStore?.id, stored.activeStore?.storeId);
  const stores = listRecords(stored.stores).filter(isNamedStore).map(withStoreIds);
  const activeStore = [stored.activeStore, ...stores]
    .filter((store) => isRecord<StoreRecord>(store))
    .map(withStoreIds)
    .find(({ storeId }) => storeId === activeStoreId);
  const user = isRecord<UserRecord>(stored.currentUserData) ? stored.currentUserData : null;
  const isThisUser = uid !== "" && uid === (forUid ?? uid) && firstText(user?.uid, user?.id, uid) === uid;
  if (!user || !isThisUser || !activeStoreId || !activeStore) return null;

  const currentUserData = { ...user, uid, storeId: firstText(user.storeId, activeStoreId) };
  if (!isActiveStoreAllowedForUser(currentUserData, stores, activeStoreId, uid)) return null;
  return {
    ...stored,
    authUid: uid,
    currentUserData,
    activeStoreId,
    activeStore,
    stores,
    ...normalizeProfiles(stored, activeStoreId),
  };
}

type BootProfiles = Pick<LocalBootState, "profiles" | "activeProfile" | "activeProfileId" | "trustedProfileId">;

function normalizeProfiles(stored: Partial<BootProfiles>, storeId: string): BootProfiles {
  const ofStore = (profiles: (TeamProfile | null | undefined)[] | undefined) =>
    listRecords(profiles)
      .filter((profile) => firstText(profile.id) && firstText(profile.storeId, storeId) === storeId)
      .map((profile) => ({ ...profile, id: firstText(profile.id), storeId }));

  const profiles = ofStore(stored.profiles);
  const find = (id: unknown) => profiles.find((profile) => profile.id === firstText(id));
  const [selected] = ofStore([stored.activeProfile]);
  const activeProfile = selected ?? find(stored.trustedProfileId) ?? find(stored.activeProfileId) ?? null;
  return {
    profiles: activeProfile && !find(activeProfile.id) ? [...profiles, activeProfile] : profiles,
    activeProfile,
    activeProfileId: activeProfile?.id ?? firstText(stored.activeProfileId),
    trustedProfileId: activeProfile?.id ?? firstText(stored.trustedProfileId),
  };
}

/** People see the store of their user record. Only the account's owner changes to another, and only among their own. */
export function isActiveStoreAllowedForUser(
  user: UserRecord,
  stores: StoreRecord[],
  activeStoreId: string,
  uid: string,
): boolean {
  const ownStoreId = firstText(user.storeId);
  if (!activeStoreId || !ownStoreId || ownStoreId === activeStoreId) return true;
  const isOwner =
    user.role === "master" || user.isOwner === true || firstText(user.accountOwnerUid, user.ownerUid) === uid;
  const isListed = (storeId: string) => stores.some((store) => [store.id, store.storeId].includes(storeId));
  return isOwner && isListed(ownStoreId) && isListed(activeStoreId);
}

function isNamedStore(store: StoreRecord): boolean {
  return firstText(store.id, store.storeId) !== "";
}

function withStoreIds(store: StoreRecord): StoreRecord {
  return { ...store, id: firstText(store.id, store.storeId), storeId: firstText(store.storeId, store.id) };
}

function listRecords<Row extends object>(values: (Row | null | undefined)[] | undefined): Row[] {
  return asArray(values).filter((value) => isRecord<Row>(value));
}
