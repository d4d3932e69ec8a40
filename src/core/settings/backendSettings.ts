import type { FirebaseOptions } from "firebase/app";

/**
 * Where the cloud is. A build with `VITE_LOCAL_BACKEND_URL` talks to the local backend, any other to the Firebase
 * project that the remaining settings name; nothing else differs.
 */
const env = import.meta.env;

export const localBackend: URL | undefined = env.VITE_LOCAL_BACKEND_URL
  ? new URL(env.VITE_LOCAL_BACKEND_URL)
  : undefined;

/** The local backend serves any project; the SDK insists on names. */
export const localWebConfig: FirebaseOptions = {
  apiKey: "local",
  projectId: "quorvi-local",
  storageBucket: "quorvi-local.appspot.com",
};

export const firebaseWebConfig: FirebaseOptions = localBackend
  ? localWebConfig
  : {
      apiKey: env.VITE_FIREBASE_API_KEY,
      authDomain: env.VITE_FIREBASE_AUTH_DOMAIN,
      projectId: env.VITE_FIREBASE_PROJECT_ID,
      storageBucket: env.VITE_FIREBASE_STORAGE_BUCKET,
      messagingSenderId: env.VITE_FIREBASE_MESSAGING_SENDER_ID,
      appId: env.VITE_FIREBASE_APP_ID,
    };
