import { useEffect } from "react";
import { logBootDebug } from "../../core/diagnostics/supportSwitches";
import { stableStringify } from "../../core/rules/fingerprint";
import { buildLocalBootState, type LocalBootState } from "../../local-first/bootStateRules";
import { saveLocalBootState } from "../../local-first/localBootState";
import { useCollections } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { hashPlainPins } from "./hashPlainPins";

/**
 * The stored state of the open account. The next one takes over when the account was first opened here, and the cloud's
 * last answer.
 */
let keptState: LocalBootState | null = null;
let savedSignature = "";

/** Lets the next states build on this one, which was found on the device. */
export function continueBootState(found: LocalBootState | null): void {
  keptState = found;
  savedSignature = "";
}

/** The state that the next start will show, taken from the screen. Null while no store is open. */
export function buildCurrentBootState(syncStatus: LocalBootState["syncStatus"]): LocalBootState | null {
  const { stores, profiles } = useCollections.getState();
  return buildLocalBootState({ ...useSession.getState(), stores, profiles, syncStatus, previous: keptState });
}

/** A device without room goes on with what is on the screen. */
export async function keepBootState(state: LocalBootState): Promise<void> {
  keptState = state;
  const epoch = getAccountEpoch();
  try {
    const safeState = await hashPlainPins(state);
    // Meanwhile there may be a newer one, or another account.
    if (keptState === state && epoch === getAccountEpoch()) await saveLocalBootState(safeState);
  } catch (error) {
    logBootDebug("boot state not kept", { error: String(error) });
  }
}

/** Keeps it current while somebody works; only what really changed is written. */
export function useBootRecord(): void {
  useEffect(() => {
    const stopSession = useSession.subscribe(keepChange);
    const stopCollections = useCollections.subscribe((now, before) => {
      if (now.stores !== before.stores || now.profiles !== before.profiles) keepChange();
    });
    return () => {
      stopSession();
      stopCollections();
    };
  }, []);
}

function keepChange(): void {
  const { authUser, localBootStatus } = useSession.getState();
  if (isInviteMode() || !authUser) return;
  const state = buildCurrentBootState(localBootStatus.syncing ? "syncing" : "local");
  if (!state) return;
  const signature = describe(state);
  if (signature === savedSignature) return;
  savedSignature = signature;
  void keepBootState({ ...state, signature });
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
