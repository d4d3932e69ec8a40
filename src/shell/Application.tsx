import { onAuthStateChanged, type User } from "firebase/auth";
import { useEffect, useState } from "react";
import { backendAuth } from "../core/backend/backendAuth";
import { SignInPage } from "./SignInPage";
import { StorePage } from "./StorePage";

export function Application() {
  const [user, setUser] = useState<User | null>();
  useEffect(() => onAuthStateChanged(backendAuth, setUser), []);

  if (user === undefined) return null;
  return user ? <StorePage ownerUid={user.uid} /> : <SignInPage />;
}
