import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import { isRecord, toFields } from "../../core/rules/cloudValues";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreMember } from "../../core/rules/storeMembership";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { asArray, toText } from "../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { INVITE_SESSION_KEY } from "../../core/startup/lastUse";
import { getDeviceId } from "./deviceIdentity";
import type { ApprovedProfileSession, ProfileInviteStatus } from "./profileInviteClient";

/**
 * What an invited device remembers of the store that let it in, so that it opens there at every later start, also without
 * a network. It lasts until the administrator takes the access away.
 */
export interface ProfileInviteSession {
  inviteId: string;
  /** Whose data the device works on. */
  ownerUid: string;
  storeId: string;
  /** The store that let the device in; another one is open when the profile may work in several. */
  homeStoreId: string;
  profileId: string;
  deviceId: string;
  /** The nameless account under which the cloud last let the device in. */
  anonymousUid: string;
  accessMethod: string;
  store: StoreRecord | null;
  profile: TeamProfile | null;
  profiles: TeamProfile[];
  savedAt: string;
}

/** The stored session; null if something is missing without which the device couldn't go on. */
export function readProfileInviteSession(): ProfileInviteSession | null {
  const stored = readStoredJson(INVITE_SESSION_KEY);
  if (!isRecord(stored)) return null;
  const session = normalizeSession(stored);
  return session.inviteId && session.deviceId ? session : null;
}

/** Keeps what was stored when the new record doesn't say whose profile is open where. */
export function saveProfileInviteSession(record: Partial<ProfileInviteSession>): void {
  const session = normalizeSession({ ...record, deviceId: getDeviceId(), savedAt: new Date().toISOString() });
  const { inviteId, ownerUid, storeId, profileId } = session;
  if (inviteId && ownerUid && storeId && profileId) writeStored(INVITE_SESSION_KEY, JSON.stringify(session));
}

/** The store as it is by now: a start without a network sells by its prices and rules. */
export function keepInvitedStore(store: StoreRecord): void {
  const session = readProfileInviteSession();
  if (!session) return;
  keepWindowStore(session.ownerUid, store);
  // The session keeps its time: a newer one would mean that somebody has opened another profile.
  if (session.storeId === store.id) writeStored(INVITE_SESSION_KEY, JSON.stringify({ ...session, store }));
}

const WINDOW_STORE_KEY = "quorvi-window-store";

/** The session names the store that was opened last on the device. Another of its windows may be selling elsewhere. */
export function keepWindowStore(ownerUid: string, store: StoreRecord): void {
  writeStored(WINDOW_STORE_KEY, JSON.stringify({ ownerUid, store }), "sessionStorage");
}

/** The store that this window had open before a reload, if the profile may still work there. */
export function findWindowStore({ ownerUid, homeStoreId, profile }: ProfileInviteSession): StoreRecord | null {
  const kept = toFields(readStoredJson(WINDOW_STORE_KEY, "sessionStorage"));
  if (kept.ownerUid !== ownerUid || !isRecord<StoreRecord>(kept.store)) return null;
  return kept.store.id === homeStoreId || isStoreMember(profile) ? kept.store : null;
}

/**
 * The account's other store in which the device stays. The cloud's answer names the one that let it in: whoever may work in
 * all of them goes on where they are, with the cart that stands there. Undefined for anybody else, who goes home.
 */
export function findOtherOpenStore(
  { ownerUid, storeId, profile }: ApprovedProfileSession,
  open: ProfileInviteSession | null,
): StoreRecord | undefined {
  if (!open?.store || open.storeId === (storeId || open.homeStoreId)) return undefined;
  const isSameAccount = !ownerUid || ownerUid === open.ownerUid;
  const mayStay = isSameAccount && isStoreMember(profile) && isStoreInUse(open.store);
  return mayStay ? { ...open.store, id: open.storeId } : undefined;
}

export function clearProfileInviteSession(): void {
  removeStored(INVITE_SESSION_KEY);
}

/** What the invited device's access page shows. */
export interface InviteAccessState {
  loading: boolean;
  requesting: boolean;
  verifying: boolean;
  invite: ProfileInviteStatus | null;
  profiles: TeamProfile[];
  error: string;
}

export const emptyInviteAccess: InviteAccessState = {
  loading: false,
  requesting: false,
  verifying: false,
  invite: null,
  profiles: [],
  error: "",
};

type SessionIdentity = Pick<
  ProfileInviteSession,
  "inviteId" | "ownerUid" | "storeId" | "homeStoreId" | "profileId" | "anonymousUid"
>;

/** An invited device's part of the shell's state. */
export interface ProfileInviteShellState {
  inviteId: string;
  ownerUid: string;
  storeId: string;
  profileId: string;
  technicalUid: string;
  store: StoreRecord;
  profiles: TeamProfile[];
  selectedProfile: TeamProfile;
  userRecord: UserRecord;
  session: SessionIdentity;
  inviteState: InviteAccessState;
}

/** A stored session, or what the cloud answered: some answers name the profile and the store without their records. */
type SessionSource = Partial<ProfileInviteSession> & {
  profileName?: string;
  profileRole?: string;
  storeName?: string;
};

export function buildProfileInviteShellState(source: SessionSource): ProfileInviteShellState | null {
  const given = normalizeSession(source);
  const { inviteId, ownerUid, storeId, homeStoreId, anonymousUid, accessMethod } = given;
  const profileId = given.profileId || toTrimmed(given.profile?.id);
  if (!inviteId || !ownerUid || !storeId || !profileId) return null;

  const selectedProfile = {
    ...given.profile,
    id: profileId,
    storeId,
    name: toTrimmed(given.profile?.name || source.profileName) || "Perfil autorizado",
    role: toTrimmed(given.profile?.role || source.profileRole) || "seller",
    profileInviteApproved: true,
  } as TeamProfile;
  const offered = given.profiles
    .filter(({ id }) => id)
    .map((profile) => ({
      ...profile,
      // Whoever has gone to another store than their own belongs to its team.
      storeId: (profile.id !== profileId && profile.storeId) || storeId,
      profileInviteApproved: true,
    }));
  const profiles = offered.some(({ id }) => id === profileId) ? offered : [selectedProfile, ...offered];
  const store: StoreRecord = {
    ...given.store,
    id: given.store?.id || storeId,
    storeId: given.store?.storeId || given.store?.id || storeId,
    name: toTrimmed(given.store?.name || source.storeName || "Tienda Quorvi"),
  };
  const technicalUid = anonymousUid || "profile-invite";

  return {
    inviteId,
    ownerUid,
    storeId,
    profileId,
    technicalUid,
    store,
    profiles,
    selectedProfile,
    userRecord: {
      id: technicalUid,
      uid: technicalUid,
      role: "profile_invite",
      storeId,
      name: selectedProfile.name,
      email: "",
      profileInvite: true,
    },
    session: { inviteId, ownerUid, storeId, homeStoreId, profileId, anonymousUid },
    inviteState: {
      ...emptyInviteAccess,
      invite: {
        ok: true,
        approved: true,
        deviceStatus: "approved",
        accessMethod: accessMethod || "local-restore",
        store,
      },
      profiles,
    },
  };
}

/** Stored data can be of any form, and older than this version. */
function normalizeSession(record: { [Field in keyof ProfileInviteSession]?: unknown }): ProfileInviteSession {
  return {
    inviteId: toTrimmed(record.inviteId),
    ownerUid: toTrimmed(record.ownerUid),
    storeId: toTrimmed(record.storeId),
    homeStoreId: toTrimmed(record.homeStoreId || record.storeId),
    profileId: toTrimmed(record.profileId),
    deviceId: toTrimmed(record.deviceId),
    anonymousUid: toTrimmed(record.anonymousUid),
    accessMethod: toTrimmed(record.accessMethod),
    store: isRecord(record.store) ? (record.store as StoreRecord) : null,
    profile: isRecord(record.profile) ? (record.profile as unknown as TeamProfile) : null,
    profiles: asArray(record.profiles).filter(isRecord) as unknown as TeamProfile[],
    savedAt: toText(record.savedAt),
  };
}

const toTrimmed = (value: unknown) => toText(value).trim();
