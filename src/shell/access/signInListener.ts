import { onAuthStateChanged, signOut, type User } from "firebase/auth";
import { startTransition, useEffect } from "react";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { backendAuth } from "../../core/backend/backendAuth";
import { authPersistenceReady } from "../../core/backend/secureSession";
import { isAuditModeRequested, logBootDebug } from "../../core/diagnostics/supportSwitches";
import { readAuthorisedInvite } from "../state/invite";
import { useSession } from "../state/session";
import { isAccessFlowRunning } from "./deviceAccess";
import { getInviteIdFromUrl } from "./inviteLinks";

/** Follows who is signed in, for as long as the application is open. */
export function useSignInListener(): void {
  useEffect(() => {
    let isOver = false;
    let stopListening = () => {};
    void authPersistenceReady.then(() => {
      if (!isOver) stopListening = onAuthStateChanged(backendAuth, receiveUser);
    });
    return () => {
      isOver = true;
      stopListening();
    };
  }, []);
}

function receiveUser(user: User | null): void {
  logBootDebug("auth state received", { authenticated: user !== null, anonymous: user?.isAnonymous ?? false });
  const invite = readAuthorisedInvite();
  const isExpected = isAuditModeRequested() || getInviteIdFromUrl() !== "" || isAccessFlowRunning() || invite !== null;
  // Nameless sessions are for invited devices, and for reviewers who came by the address for it.
  const isStranger = Boolean(user?.isAnonymous) && !isExpected;
  if (isStranger) void signOut(backendAuth).catch(() => {});
  const authUser = isStranger ? null : user;
  setAccountDataOwner(invite?.ownerUid ?? authUser?.uid);
  // As a transition, so that the present screen stays until the next one's code is there. A fallback in between would
  // hold the next screen back for another third of a second.
  startTransition(() => useSession.setState({ authUser, authLoading: false }));
  logBootDebug("auth loading released", { hasUser: authUser !== null });
}
