import { useEffect } from "react";
import { stableStringify } from "../../core/rules/fingerprint";
import { buildLocalBootState, type LocalBootState } from "../../local-first/bootStateRules";
import { readFastBootRecord, saveLocalBootState } from "../../local-first/localBootState";
import { useCollections } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { useSession } from "../state/session";

/** What the next start will show, from what is on the screen now. */
export function buildCurrentBootState(
  previous: LocalBootState | null,
  syncStatus: LocalBootState["syncStatus"],
): LocalBootState | null {
  const { stores, profiles } = useCollections.getState();
  return buildLocalBootState({ ...useSession.getState(), stores, profiles, syncStatus, previous });
}

let savedSignature = "";

/** Keeps that current while somebody works; only what really changed is written. */
export function useBootRecord(): void {
  useEffect(() => {
    const stop = [useSession.subscribe(saveChange), useCollections.subscribe(saveChange)];
    return () => {
      for (const unsubscribe of stop) unsubscribe();
    };
  }, []);
}

function saveChange(): void {
  const { authUser, localBootStatus, currentUserData } = useSession.getState();
  if (isInviteMode() || !authUser || !currentUserData) return;
  const previous = readFastBootRecord(authUser.uid);
  const state = buildCurrentBootState(previous, localBootStatus.syncing ? "syncing" : "local");
  if (!state) return;
  const signature = describe(state);
  if (signature === savedSignature) return;
  savedSignature = signature;
  void saveLocalBootState({ ...state, signature }).catch(() => null);
}

function describe({ authUid, activeStoreId, currentUserData, activeStore, ...state }: LocalBootState): string {
  return stableStringify({
    uid: authUid,
    storeId: activeStoreId,
    user: currentUserData.updatedAt || currentUserData.createdAt || currentUserData.role,
    store: activeStore.updatedAt || activeStore.createdAt,
    profile: state.activeProfileId || state.trustedProfileId,
    profiles: state.profiles.map(({ id, updatedAt, name, permissions }) => [id, updatedAt || name, permissions]),
    directory: state.developerClient?.updatedAt || state.developerClient?.validUntil,
  });
}
