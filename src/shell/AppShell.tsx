import { lazy, useEffect } from "react";
import { useSignInListener } from "./access/signInListener";
import { useInviteRestore } from "./access/useInviteRestore";
import { useMultiStoreAccess } from "./actions/multiStoreAccess";
import { useSelectedProfileRule } from "./actions/selectedProfile";
import { useBootRecord } from "./boot/currentBootState";
import { showLastNativeSession } from "./boot/nativeStart";
import { useBoot } from "./boot/useBoot";
import { GateChain } from "./gates/GateChain";
import { useInstallInvitation } from "./install/installation";
import { ShellFrame } from "./layout/ShellFrame";
import { installTouchKeyboardDismissal } from "./layout/touchKeyboardDismissal";
import { useAccountPresence } from "./services/accountPresence";
import { useConnectivity } from "./services/connectivity";
import { useDeviceMemory } from "./services/deviceMemory";
import { useDiagnosticCopy } from "./services/diagnosticCopy";
import { useMenuDrafts } from "./services/handOffs";
import { useProfilePresence } from "./services/profilePresence";
import { useSession } from "./state/session";

const MainLayout = lazy(() => import("./layout/MainLayout"));

showLastNativeSession();

/** The staff's application: who is signed in, which store opens, and what stands before it. */
export default function AppShell() {
  useConnectivity();
  useSignInListener();
  useBoot();
  useBootRecord();
  useInviteRestore();
  useSelectedProfileRule();
  useMultiStoreAccess();
  useDeviceMemory();
  useMenuDrafts();
  useAccountPresence();
  useProfilePresence();
  useDiagnosticCopy("");
  useEffect(installTouchKeyboardDismissal, []);
  useInstallInvitation(useSession(({ authUser }) => (authUser && !authUser.isAnonymous ? authUser.uid : "")));

  return (
    <ShellFrame>
      <GateChain>
        <MainLayout />
      </GateChain>
    </ShellFrame>
  );
}
