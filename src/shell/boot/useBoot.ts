import { useEffect } from "react";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { trackLocalFirstCacheRead } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import type { LocalBootState } from "../../local-first/bootStateRules";
import { getLocalBootStateFreshness, readFastBootRecord, readLocalBootState } from "../../local-first/localBootState";
import { showDeviceList } from "../loading/deviceLists";
import { readUntilDone } from "../loading/readUntilDone";
import { getTabCollections } from "../loading/tabCollections";
import { useInvite } from "../state/invite";
import { useNavigation } from "../state/navigation";
import { getAccountEpoch, resetAccount } from "../state/resetAccount";
import { type AuthUser, type LocalBootStatus, type Session, useSession } from "../state/session";
import { applyCriticalData } from "./applyBootState";
import { applyLocalBootState } from "./applyLocalBootState";
import { readCriticalAccountData } from "./criticalReads";
import { buildCurrentBootState, continueBootState, keepBootState } from "./currentBootState";

/**
 * From "who is signed in" to an open store:
 *
 *   account changes ──> what the device remembers is shown ──> the page rests ──> the cloud confirms it, or not
 */
const IDLE_PAGE = { limitMs: 1_200, fallbackMs: 350 };

export function useBoot(): void {
  const authUser = useSession((session) => session.authUser);
  const authLoading = useSession((session) => session.authLoading);
  const isOnline = useSession((session) => session.isOnline);
  const isInvited = useInvite(({ inviteId }) => inviteId !== "");
  useEffect(() => {
    const run = { authUser, authLoading, isOnline, isInvited, isCurrent: true };
    void boot(run);
    return () => {
      run.isCurrent = false;
    };
  }, [authUser, authLoading, isOnline, isInvited]);
}

/** One attempt to start. If what it began with changes, it ends, and the next one begins. */
interface BootRun {
  authUser: AuthUser | null;
  authLoading: boolean;
  isOnline: boolean;
  isInvited: boolean;
  isCurrent: boolean;
}

let bootedUid = "";

async function boot(run: BootRun): Promise<void> {
  const { authUser } = run;
  if (run.isInvited) return showInvitedStatus(authUser);
  if (!authUser) {
    if (!run.authLoading) closeAccount();
    return;
  }
  const { uid } = authUser;
  setAccountDataOwner(uid);
  // The screen may be newer than what the device was able to store.
  const known = uid === bootedUid ? buildCurrentBootState("local") : startAccount(uid);
  try {
    const record = known ?? (await readLocalBootState(uid).catch(() => null));
    if (!run.isCurrent) return;
    showRecord(record, run.isOnline);
    // The phone's own copy of the user can't ask the cloud: the real one starts this again.
    if (record && authUser.quorviLocalBoot) return;
    if (record) await waitForIdlePage(IDLE_PAGE);
    if (run.isCurrent) await confirm(authUser, record, run);
  } catch (error) {
    console.error("Local-first boot failed:", error);
    if (run.isCurrent) changeStatus({ source: "error", syncing: false }, { bootCacheMissing: false });
  }
}

type SessionChange = Partial<Pick<Session, "bootCacheMissing" | "needsBusinessSetup">>;

function changeStatus(change: Partial<LocalBootStatus>, session: SessionChange = {}): void {
  useSession.setState(({ localBootStatus }) => ({ localBootStatus: { ...localBootStatus, ...change }, ...session }));
}

const NOTHING_STORED = { syncing: false, lastSyncedAt: "", cacheAgeMs: null };

function closeAccount(): void {
  bootedUid = "";
  setAccountDataOwner();
  resetAccount();
  useNavigation.setState(useNavigation.getInitialState());
  changeStatus({ source: "signed-out", ...NOTHING_STORED }, { bootCacheMissing: false });
}

function showInvitedStatus(authUser: AuthUser | null): void {
  bootedUid = "";
  const { session } = useInvite.getState();
  const source = !authUser ? "profile-invite-local" : session ? "profile-invite" : "profile-invite-pending";
  if (session) setAccountDataOwner(session.ownerUid);
  changeStatus({ source, ...NOTHING_STORED }, { bootCacheMissing: false, needsBusinessSetup: false });
}

/** Clears everything of the last account before this one shows. */
function startAccount(uid: string): LocalBootState | null {
  const record = readFastBootRecord(uid);
  if (record) logBootDebug("fast local boot cache applied");
  bootedUid = uid;
  resetAccount();
  changeStatus({ source: record ? "local-fast" : "loading", ...NOTHING_STORED }, { bootCacheMissing: !record });
  return record;
}

function showRecord(record: LocalBootState | null, isOnline: boolean): void {
  const { isStale, ageMs, ttlMs } = getLocalBootStateFreshness(record);
  const result = !record ? "miss" : isStale ? "stale" : "hit";
  logBootDebug(record ? "local boot cache applied" : "local boot cache miss");
  trackLocalFirstCacheRead({
    module: "critical-boot",
    storeName: "appMeta",
    result,
    count: record ? 1 : 0,
    ageMs,
    ttlMs,
  });
  continueBootState(record);
  if (!record) {
    changeStatus({ source: "miss", ...NOTHING_STORED, syncing: isOnline }, { bootCacheMissing: true });
    return;
  }
  applyLocalBootState(record);
  if (!useSession.getState().profileLockActive) openFirstList(record.activeStoreId);
  changeStatus(
    {
      source: isStale ? "local-stale" : "local",
      syncing: isOnline,
      lastSyncedAt: record.lastRemoteSyncAt,
      cacheAgeMs: ageMs,
    },
    { bootCacheMissing: false },
  );
}

/** The disk looks for it while the page around it is drawn. */
function openFirstList(storeId: string): void {
  const [first] = getTabCollections(useNavigation.getState().activeTab);
  if (first) void showDeviceList(first, storeId);
}

async function confirm(authUser: AuthUser, record: LocalBootState | null, run: BootRun): Promise<void> {
  // Somebody who has worked for a while without the cloud isn't interrupted: if the store now asks who is there, it
  // does so at the next start.
  const stopStarting = () => record && useSession.setState({ isStarting: false });
  if (!run.isOnline) {
    stopStarting();
    changeStatus(record ? { syncing: false } : { source: "offline-miss", syncing: false }, { bootCacheMissing: false });
    return;
  }
  const epoch = getAccountEpoch();
  const isNeeded = () => run.isCurrent && epoch === getAccountEpoch();
  // Who has no store to work in until the cloud answers isn't left with the one question that a weak line swallowed.
  await readUntilDone(async () => {
    const data = await readCriticalAccountData(authUser.uid, record);
    if (!isNeeded()) return true;
    const isKnown = applyCriticalData(authUser, data, record);
    stopStarting();
    const source = record ? (data.hasFailed ? "local-stale" : "local+remote") : isKnown ? "remote" : "error";
    const lastSyncedAt = data.hasFailed ? (record?.lastRemoteSyncAt ?? "") : new Date().toISOString();
    changeStatus({ source, syncing: false, lastSyncedAt }, { bootCacheMissing: false });
    const next = buildCurrentBootState("remote");
    if (next) await keepBootState({ ...next, lastRemoteSyncAt: lastSyncedAt });
    return source !== "error";
  }, isNeeded);
}
