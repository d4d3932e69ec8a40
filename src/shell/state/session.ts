import { create } from "zustand";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import type { DeveloperClientRecord, UserRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";

/** Who is signed in. Inside the Android shell first a copy from the last time, then the cloud's own record. */
export interface AuthUser {
  uid: string;
  email: string | null;
  displayName: string | null;
  photoURL?: string | null;
  isAnonymous: boolean;
  /** The copy from the last time: it can show a store, and send nothing. */
  quorviLocalBoot?: true;
}

/** Where the shown data came from. */
export type BootSource =
  | "initial"
  | "loading"
  | "local-native-immediate"
  | "local-fast"
  | "local"
  | "local-stale"
  | "miss"
  | "offline-miss"
  | "remote"
  | "local+remote"
  | "error"
  | "signed-out"
  | "profile-invite"
  | "profile-invite-pending"
  | "profile-invite-local";

export interface LocalBootStatus {
  source: BootSource;
  /** The cloud is being asked, or will be. */
  syncing: boolean;
  lastSyncedAt: string;
  cacheAgeMs: number | null;
}

/** Whose store is open, and under which profile. */
export interface Session {
  authUser: AuthUser | null;
  /** True until the sign-in service has said whether somebody is signed in. */
  authLoading: boolean;
  isOnline: boolean;
  localBootStatus: LocalBootStatus;
  /** True if the device has no data yet: stores are loaded after the first reads. */
  bootCacheMissing: boolean;
  needsBusinessSetup: boolean;
  currentUserData: UserRecord | null;
  developerClient: DeveloperClientRecord | null;
  activeStoreId: string;
  selectedProfile: TeamProfile | null;
  /** The profile that this device opens without asking. */
  trustedProfileId: string;
  profileLockActive: boolean;
  /**
   * True until the cloud has answered, or somebody has chosen a profile. A store that asks at each start who is there
   * does it in this time.
   */
  isStarting: boolean;
  /** The cloud has said which profiles the store has: an empty list then means none. */
  areProfilesKnown: boolean;
}

export const initialBootStatus: LocalBootStatus = {
  source: "initial",
  syncing: false,
  lastSyncedAt: "",
  cacheAgeMs: null,
};

/** The account's fields before there is one. */
export const emptyAccount = {
  needsBusinessSetup: false,
  currentUserData: null,
  developerClient: null,
  activeStoreId: "",
  selectedProfile: null,
  trustedProfileId: "",
  profileLockActive: false,
  isStarting: true,
  areProfilesKnown: false,
} satisfies Partial<Session>;

export const useSession = create<Session>(() => ({
  authUser: null,
  authLoading: true,
  isOnline: isDeviceOnline(),
  localBootStatus: initialBootStatus,
  bootCacheMissing: true,
  ...emptyAccount,
}));
