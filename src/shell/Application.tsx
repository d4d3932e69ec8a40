import { onAuthStateChanged, type User } from "firebase/auth";
import { lazy, startTransition, useEffect, useState } from "react";
import { backendAuth } from "../core/backend/backendAuth";
import { SignInPage } from "./SignInPage";

const StorePage = lazy(() => import("./StorePage"));

export function Application() {
  const [user, setUser] = useState<User | null>();
  // As a transition, so that the present screen stays until the next one's code is there. A fallback in between would
  // hold the next screen back for another third of a second.
  useEffect(() => onAuthStateChanged(backendAuth, (next) => startTransition(() => setUser(next))), []);

  if (user === undefined) return null;
  return user ? <StorePage ownerUid={user.uid} /> : <SignInPage />;
}
