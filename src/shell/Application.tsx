import { onAuthStateChanged, type User } from "firebase/auth";
import { lazy, Suspense, useEffect, useState } from "react";
import { backendAuth } from "../core/backend/backendAuth";
import { SignInPage } from "./SignInPage";

const StorePage = lazy(() => import("./StorePage"));

export function Application() {
  const [user, setUser] = useState<User | null>();
  useEffect(() => onAuthStateChanged(backendAuth, setUser), []);

  if (user === undefined) return null;
  if (!user) return <SignInPage />;
  return (
    <Suspense>
      <StorePage ownerUid={user.uid} />
    </Suspense>
  );
}
