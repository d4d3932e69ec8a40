import { onAuthStateChanged, signOut, type User } from "firebase/auth";
import { useEffect } from "react";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { backendAuth } from "../../core/backend/backendAuth";
import { compareCloudTime, renewCloudTime, watchClock } from "../../core/backend/cloudTime";
import { authPersistenceReady } from "../../core/backend/secureSession";
import { takeRefusedPass } from "../../core/backend/sessionRequests";
import { isAuditModeRequested, logBootDebug } from "../../core/diagnostics/supportSwitches";
import { removeStored } from "../../core/runtime/deviceStorage";
import { LAST_UID_KEY } from "../../core/startup/lastUse";
import { showLastSession } from "../boot/lastSession";
import { readAuthorisedInvite } from "../state/invite";
import { useSession } from "../state/session";
import { forgetAccessFlow, isAccessFlowRunning } from "./deviceAccess";
import { getInviteIdFromUrl } from "./inviteLinks";

/**
 * On a line that swallows everything, the service takes half a minute, and the queue at the counter can't wait for it.
 */
const ANSWER_LIMIT_MS = 3_000;

/** Follows who is signed in, for as long as the application is open. */
export function useSignInListener(): void {
  useEffect(() => {
    let isOver = false;
    let stopListening = () => {};
    forgetAccessFlow();
    const impatience = setTimeout(showLastSession, ANSWER_LIMIT_MS);
    const stopClock = watchClock();
    void authPersistenceReady.then(() => {
      if (!isOver) stopListening = onAuthStateChanged(backendAuth, receiveUser);
    });
    return () => {
      isOver = true;
      clearTimeout(impatience);
      stopClock();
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
  compareCloudTime(authUser);
  void renewCloudTime({ isPassOver: takeRefusedPass() });
  setAccountDataOwner(invite?.ownerUid ?? authUser?.uid);
  // Otherwise the next start would show somebody who has signed out.
  if (!authUser) removeStored(LAST_UID_KEY);
  useSession.setState({ authUser, authLoading: false });
  logBootDebug("auth loading released", { hasUser: authUser !== null });
}
