/*
 * Creates a separate Firebase app for each call and points its services at one local backend, so
 * several people can be signed in within one test. All addresses are set before signing in,
 * because the SDK wants them before the first request. Whoever connects a client has to close it.
 */
import { deleteApp, initializeApp, setLogLevel } from "firebase/app";
import {
  type Auth,
  connectAuthEmulator,
  GoogleAuthProvider,
  initializeAuth,
  inMemoryPersistence,
  signInWithCredential,
} from "firebase/auth";
import {
  connectFirestoreEmulator,
  type Firestore,
  type FirestoreSettings,
  initializeFirestore,
} from "firebase/firestore";
import { type Functions, getFunctions } from "firebase/functions";
import { connectStorageEmulator, type FirebaseStorage, getStorage } from "firebase/storage";
import { localFunctionsPath, localWebConfig } from "../../src/core/settings/localProject";
import type { Backend } from "../startBackend";

/** A device of its own, with the real SDK. */
export interface Client {
  /**
   * Empty when nobody has signed in.
   */
  uid: string;
  auth: Auth;
  db: Firestore;
  storage: FirebaseStorage;
  functions: Functions;
  close(): Promise<void>;
}

export interface ClientOptions {
  /** The email address of whoever signs in. When left out, nobody does. */
  email?: string;
  firestore?: FirestoreSettings;
}

// The SDK prints each refusal, and tests provoke many.
setLogLevel("silent");

/**
 * The SDK tells apps apart by name, so each client gets a new one: `client-1`, then `client-2`.
 */
let clientCount = 0;

export async function connectClient(
  { url }: Pick<Backend, "url">,
  { email, firestore = {} }: ClientOptions = {},
): Promise<Client> {
  const { hostname, port } = new URL(url);
  const app = initializeApp(localWebConfig, `client-${++clientCount}`);
  const auth = initializeAuth(app, { persistence: inMemoryPersistence });
  connectAuthEmulator(auth, url, { disableWarnings: true });
  const db = initializeFirestore(app, firestore);
  connectFirestoreEmulator(db, hostname, Number(port));
  const storage = getStorage(app);
  connectStorageEmulator(storage, hostname, Number(port));
  // Given a URL instead of a region, the SDK sends each call to that address followed by the
  // function's name.
  const functions = getFunctions(app, url + localFunctionsPath);

  if (email) {
    const identity = JSON.stringify({ sub: email, email, name: email.split("@")[0], email_verified: true });
    await signInWithCredential(auth, GoogleAuthProvider.credential(identity));
  }
  return { uid: auth.currentUser?.uid ?? "", auth, db, storage, functions, close: () => deleteApp(app) };
}
