import { browserLocalPersistence, connectAuthEmulator, indexedDBLocalPersistence, initializeAuth } from "firebase/auth";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";
import { keepSessionThroughOutages } from "./sessionRequests";

// The SDK looks at the kept session as soon as it is there.
keepSessionThroughOutages();

/**
 * Leaves out the SDK's popup code: on a phone it would load a script from Google at every start, and the stored session
 * would wait for it. `signInWithGoogle` loads it when it is needed.
 */
export const backendAuth = initializeAuth(firebaseApp, {
  persistence: [indexedDBLocalPersistence, browserLocalPersistence],
});

if (localBackend) connectAuthEmulator(backendAuth, localBackend.origin, { disableWarnings: true });
