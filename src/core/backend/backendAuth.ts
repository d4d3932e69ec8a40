import { browserLocalPersistence, connectAuthEmulator, indexedDBLocalPersistence, initializeAuth } from "firebase/auth";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

/**
 * Made without the SDK's popup code: on a phone that code would load a script from Google at every start, and hold
 * back the stored session until it came. `signInWithGoogle` brings it along when it is needed.
 */
export const backendAuth = initializeAuth(firebaseApp, {
  persistence: [indexedDBLocalPersistence, browserLocalPersistence],
});

if (localBackend) connectAuthEmulator(backendAuth, localBackend.origin, { disableWarnings: true });
