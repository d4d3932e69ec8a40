import { onAuthStateChanged, type User } from "firebase/auth";
import { lazy, startTransition, useEffect, useState } from "react";
import { backendAuth } from "../core/backend/backendAuth";
import { LoadingScreen } from "../ui/LoadingScreen";
import { SignInPage } from "./SignInPage";

const StorePage = lazy(() => import("./StorePage"));

export default function AppShell() {
  const [user, setUser] = useState<User | null>();
  // As a transition, so that the present screen stays until the next one's code is there. A fallback in between would
  // hold the next screen back for another third of a second.
  useEffect(() => onAuthStateChanged(backendAuth, (next) => startTransition(() => setUser(next))), []);

  if (user === undefined) return <LoadingScreen label="Abriendo tu negocio..." />;
  return user ? <StorePage ownerUid={user.uid} /> : <SignInPage />;
}
