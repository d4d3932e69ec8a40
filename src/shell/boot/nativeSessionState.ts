import { useEffect, useEffectEvent, useRef } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import type { TabId } from "../settings/tabIds";
import { useDeviceScope } from "../state/deviceScope";
import { setActiveTab, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";

/** Android may end the application at any time, and an update starts it again: then the same page opens as before. */
interface NativeSessionState {
  version: 1;
  activeTab: TabId;
  profileId: string;
  savedAt: string;
}

interface TabOwner {
  /** The person, or the invited device's profile. */
  identity: string;
  storeId: string;
  profileId: string;
  /** The pages that the profile may open now. */
  allowedTabs: readonly TabId[];
}

const MAX_AGE_MS = 604_800_000;

/**
 * Keeps the open page for the next start of the Android application. `menuTabs` are the pages that the side menu offers
 * the profile.
 */
export function useNativeSessionState(profileId: string, menuTabs: readonly TabId[]): void {
  const { identity, storeId } = useDeviceScope();
  const isSignInKnown = useSession(({ authLoading }) => !authLoading);
  const activeTab = useNavigation((navigation) => navigation.activeTab);
  const restoredKey = useRef("");

  const restoreOnceThenSave = useEffectEvent((tab: TabId, owner: Omit<TabOwner, "allowedTabs">) => {
    // The catalog opens beside the application, not in it.
    const session = { ...owner, allowedTabs: menuTabs.filter((id) => id !== "catalog") };
    const key = `${getNativeSessionStorageKey(owner.identity, owner.storeId)}:${owner.profileId}`;
    if (restoredKey.current !== key) {
      restoredKey.current = key;
      const saved = useNavigation.getState().hasUserNavigated ? null : readNativeSessionState(session);
      if (saved && saved.activeTab !== tab) {
        setActiveTab(saved.activeTab);
        return;
      }
    }
    saveNativeSessionState({ ...session, activeTab: useNavigation.getState().activeTab });
  });

  useEffect(() => {
    if (isQuorviNativeAndroid() && isSignInKnown) restoreOnceThenSave(activeTab, { identity, storeId, profileId });
  }, [isSignInKnown, activeTab, identity, storeId, profileId]);
}

/** Returns false when nothing was stored. */
function saveNativeSessionState({
  identity,
  storeId,
  profileId,
  activeTab,
  allowedTabs,
}: TabOwner & { activeTab: TabId }): boolean {
  const key = getNativeSessionStorageKey(identity, storeId);
  const tab = allowedTabs.includes(activeTab) ? activeTab : "pos";
  if (!key || !profileId || !allowedTabs.includes(tab)) return false;
  const state: NativeSessionState = { version: 1, activeTab: tab, profileId, savedAt: new Date().toISOString() };
  return writeStored(key, JSON.stringify(state));
}

/** Reads the stored page, and forgets one that is too old, another profile's, or no longer allowed. */
function readNativeSessionState({ identity, storeId, profileId, allowedTabs }: TabOwner): NativeSessionState | null {
  const key = getNativeSessionStorageKey(identity, storeId);
  if (!key || !profileId) return null;
  const state = readStoredJson(key) as Partial<NativeSessionState> | null | undefined;
  const ageMs = Date.now() - Date.parse(state?.savedAt ?? "");
  const isValid =
    state?.version === 1 &&
    state.profileId === profileId &&
    allowedTabs.some((tab) => tab === state.activeTab) &&
    ageMs >= 0 &&
    ageMs <= MAX_AGE_MS;
  if (isValid) return state as NativeSessionState;
  removeStored(key);
  return null;
}

function getNativeSessionStorageKey(identity: string, storeId: string): string {
  return identity && storeId ? `quorvi-native-session-v1:${identity}:${storeId}` : "";
}
