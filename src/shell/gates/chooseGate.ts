/*
 * Reduces the session, invite and store state to the name of one screen. The checks run in a fixed
 * order: sign-in progress, local start, invite or access flow, account, store. The account checks
 * return undefined when they have no objection, and that alone lets the store checks run. Nothing
 * is stored or changed here, so equal input gives an equal gate.
 */
import { needsBusinessOnboarding } from "../../admin/businessProfile/businessCapabilities";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { isStoreInUse } from "../../core/rules/storeStatus";
import type { Session } from "../state/session";

/** Screens that can stand between the start and the open store. */
export type Gate =
  | "authenticating"
  | "preparing"
  | "restoring-invite"
  | "invite"
  | "redeeming-access"
  | "sign-in"
  | "offline-without-data"
  | "offline-before-setup"
  | "boot-error"
  | "syncing"
  | "business-setup"
  | "account-pending"
  | "no-store"
  | "business-type-missing"
  | "business-type"
  | "profile-lock"
  | "archived-store"
  | "open";

export interface GateState
  extends Pick<
    Session,
    | "authUser"
    | "authLoading"
    | "isOnline"
    | "localBootStatus"
    | "bootCacheMissing"
    | "needsBusinessSetup"
    | "currentUserData"
    | "profileLockActive"
  > {
  /** The device's own copy of the last session, inside the Android shell, already shows a store. */
  isLocalBootTrusted: boolean;
  isInviteMode: boolean;
  hasInviteSession: boolean;
  isInviteApproved: boolean;
  isAccessFlowActive: boolean;
  activeStoreId: string;
  activeStore: StoreRecord | null;
  /** The chosen profile, or the one that the store's only person doesn't have to choose. */
  effectiveProfile: TeamProfile | null;
}

/** The first reason to stop decides; nothing behind it is asked. */
export function chooseGate(state: GateState): Gate {
  if (state.authLoading && !state.isLocalBootTrusted) return "authenticating";
  if (isBootPending(state)) return "preparing";
  if (state.isInviteMode) {
    // With a session, a signed-in user and an active lock but no approval, this is false, so the
    // next lines give "invite" rather than "restoring-invite". An approved, unlocked invite falls
    // through to the account and store checks.
    const isWaiting = !state.authUser || !(state.isInviteApproved || state.profileLockActive);
    if (state.hasInviteSession && isWaiting) return "restoring-invite";
    if (!state.isInviteApproved || state.profileLockActive) return "invite";
  } else if (state.authUser && state.isAccessFlowActive) {
    return "redeeming-access";
  }
  if (!state.authUser) return "sign-in";
  return chooseAccountGate(state) ?? chooseStoreGate(state);
}

/** Signed in, but the device doesn't know yet as whom. */
function isBootPending({
  authUser,
  isInviteMode,
  localBootStatus: { source },
}: Pick<GateState, "authUser" | "isInviteMode" | "localBootStatus">): boolean {
  return authUser !== null && !isInviteMode && ["initial", "loading", "miss"].includes(source);
}

function chooseAccountGate(state: GateState): Gate | undefined {
  const { bootCacheMissing, needsBusinessSetup, currentUserData, isOnline, localBootStatus } = state;
  if (bootCacheMissing) return "syncing";
  // Past this block without a return, either the account data is there or the setup is still due
  // online. The store checks are therefore reached only with account data.
  if (!currentUserData) {
    if (!isOnline) return needsBusinessSetup ? "offline-before-setup" : "offline-without-data";
    if (localBootStatus.source === "error") return "boot-error";
    if (!needsBusinessSetup) return "preparing";
  }
  return needsBusinessSetup ? "business-setup" : undefined;
}

function chooseStoreGate({
  currentUserData,
  activeStoreId,
  activeStore,
  effectiveProfile,
  profileLockActive,
}: GateState): Gate {
  if (currentUserData?.role === "pending") return "account-pending";
  if (!activeStoreId) return "no-store";
  // A store that is null doesn't count as archived, so it still goes through the onboarding
  // question.
  const isArchived = activeStore !== null && !isStoreInUse(activeStore);
  if (!isArchived && needsBusinessOnboarding(activeStore)) {
    return currentUserData?.role === "master" ? "business-type" : "business-type-missing";
  }
  // This comes before the archived screen: even an archived store asks for its profile first.
  // Onboarding, in contrast, is skipped for it.
  if (!effectiveProfile || profileLockActive) return "profile-lock";
  return isArchived ? "archived-store" : "open";
}
