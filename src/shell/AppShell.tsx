import { Suspense, useEffect, useState } from "react";
import { isQuorviNativeAndroid } from "../core/native/nativeBridge";
import { expectFirstScreen } from "../core/runtime/idlePage";
import { wasStoreLeftOpen } from "../core/startup/lastUse";
import { openLocalDb } from "../local-first/localDatabaseConnection";
import { lazyAhead } from "../ui/modal/lazyAhead";
import { useSignInListener } from "./access/signInListener";
import { showLastSession } from "./boot/lastSession";
import { GateChain } from "./gates/GateChain";
import { useInstallInvitation } from "./install/installation";
import { ShellFrame } from "./layout/ShellFrame";
import { installTouchKeyboardDismissal } from "./layout/touchKeyboardDismissal";
import { takeStartAddress } from "./notifications/startAddress";
import { useConnectivity } from "./services/connectivity";
import { useDiagnosticCopy } from "./services/diagnosticCopy";
import { isInviteMode, useInvite } from "./state/invite";
import { useSession } from "./state/session";

const AccountServices = lazyAhead(() => import("./AccountServices"));
const MainLayout = lazyAhead(() => import("./layout/MainLayout"));

// On the owner's phone the last session is part of the first drawing. In a browser other people may sit down at the
// same page, so there it waits.
if (isQuorviNativeAndroid()) showLastSession();
// The last person is most likely still here, so their store's code is loaded while the sign-in service is asked.
if (wasStoreLeftOpen() || isInviteMode()) {
  expectFirstScreen();
  void openLocalDb().catch(() => {});
  for (const part of [AccountServices, MainLayout]) void part.loadAhead().catch(() => {});
}

/** The staff's application: who is signed in, which store opens, and what stands before it. */
export default function AppShell() {
  useConnectivity();
  useSignInListener();
  useDiagnosticCopy();
  useEffect(installTouchKeyboardDismissal, []);
  useEffect(takeStartAddress, []);
  useInstallInvitation(useSession(({ authUser }) => (authUser && !authUser.isAnonymous ? authUser.uid : "")));

  return (
    <ShellFrame>
      {useHadAccount() && (
        <Suspense>
          <AccountServices />
        </Suspense>
      )}
      <GateChain>
        <MainLayout />
      </GateChain>
    </ShellFrame>
  );
}

/** True from the first account on: after signing out, there are things to be put away. */
function useHadAccount(): boolean {
  const isSignedIn = useSession(({ authUser }) => authUser !== null);
  const isInvited = useInvite(({ inviteId }) => inviteId !== "");
  const [hadAccount, setHadAccount] = useState(false);
  if (!hadAccount && (isSignedIn || isInvited)) setHadAccount(true);
  return hadAccount;
}
