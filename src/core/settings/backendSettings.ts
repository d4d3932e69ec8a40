import type { FirebaseOptions } from "firebase/app";
import { functionsRegion } from "./functionsRegion";
import { localFunctionsPath, localWebConfig } from "./localProject";

/**
 * Where the cloud is. A build with `VITE_LOCAL_BACKEND_URL` talks to the local backend, any other to the Firebase
 * project that the remaining settings name; nothing else differs. Each is read by its full name: a script inside the page
 * uses some of them, and would otherwise carry them all. The local backend has no build, and so none of them.
 */
export const localBackend: URL | undefined = import.meta.env?.VITE_LOCAL_BACKEND_URL
  ? new URL(import.meta.env?.VITE_LOCAL_BACKEND_URL)
  : undefined;

/** The page connects to this address before any code asks for it. */
export const databaseAddress = localBackend?.origin ?? "https://firestore.googleapis.com";
export const fileAddress = localBackend?.origin ?? "https://firebasestorage.googleapis.com";

export const firebaseWebConfig: FirebaseOptions = localBackend
  ? localWebConfig
  : {
      apiKey: import.meta.env?.VITE_FIREBASE_API_KEY,
      authDomain: import.meta.env?.VITE_FIREBASE_AUTH_DOMAIN,
      databaseURL: import.meta.env?.VITE_FIREBASE_DATABASE_URL,
      projectId: import.meta.env?.VITE_FIREBASE_PROJECT_ID,
      storageBucket: import.meta.env?.VITE_FIREBASE_STORAGE_BUCKET,
      messagingSenderId: import.meta.env?.VITE_FIREBASE_MESSAGING_SENDER_ID,
      appId: import.meta.env?.VITE_FIREBASE_APP_ID,
      measurementId: import.meta.env?.VITE_FIREBASE_MEASUREMENT_ID,
    };

/** The cloud's functions are one service, and under its address each has its name. */
export const functionsAddress = localBackend
  ? localBackend.origin + localFunctionsPath
  : `https://${functionsRegion}-${firebaseWebConfig.projectId}.cloudfunctions.net/api`;

/** The address of each public file is this one and the file's path, encoded as a single part. */
export const storageDownloadBase = `${fileAddress}/v0/b/${firebaseWebConfig.storageBucket ?? ""}/o`;

/** The project's own web addresses. Signing in from one of them stays on it. */
export const ownAuthHosts: readonly string[] = splitNames(import.meta.env?.VITE_OWN_AUTH_HOSTS);

/** The project's client at Google. Only shown, to find out why nobody can sign in. */
export const googleOAuthClientId = import.meta.env?.VITE_GOOGLE_OAUTH_CLIENT_ID ?? "";

/** The public half of the key with which the project signs what it sends to browsers (VAPID). */
export const webPushPublicKey = import.meta.env?.VITE_WEB_PUSH_PUBLIC_KEY ?? "";

/** Proves to the cloud that a request comes from this application (App Check). Without a key no proof is sent. */
export const appCheckSiteKey = import.meta.env?.VITE_APP_CHECK_SITE_KEY ?? "";
export const appCheckDebug = import.meta.env?.VITE_APP_CHECK_DEBUG ?? "";

/** Functions that take each proof only once. */
export const appCheckLimitedUseFunctions: readonly string[] = splitNames(
  import.meta.env?.VITE_APP_CHECK_LIMITED_USE_FUNCTIONS,
);

/* @__NO_SIDE_EFFECTS__ */
function splitNames(list = ""): string[] {
  return list
    .split(",")
    .map((name) => name.trim())
    .filter(Boolean);
}
