import { lazy } from "react";
import { LoadingScreen } from "../ui/LoadingScreen";
import { useSignInListener } from "./access/signInListener";
import { SignInScreen } from "./gates/SignInScreen";
import { useInstallInvitation } from "./install/installation";
import { ShellFrame } from "./layout/ShellFrame";
import { useSession } from "./state/session";

const StorePage = lazy(() => import("./StorePage"));

export default function AppShell() {
  useSignInListener();
  const { authUser, authLoading } = useSession();
  useInstallInvitation(authUser && !authUser.isAnonymous ? authUser.uid : "");

  if (authLoading) return <LoadingScreen label="Abriendo tu negocio..." />;
  return <ShellFrame>{authUser ? <StorePage ownerUid={authUser.uid} /> : <SignInScreen />}</ShellFrame>;
}
