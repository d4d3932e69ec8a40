import { httpsCallable } from "firebase/functions";
import { createAppCheckCallableFactory } from "./appCheck";
import { backendFunctions } from "./backendFunctions";
import type { CallableClientSettings } from "./callableClient";
import { firebaseApp } from "./firebaseApp";

/**
 * How the application reaches the cloud's functions. It stands apart from the clients because a sign-in needs few of
 * them.
 */
export const callableClientSettings: CallableClientSettings = {
  functionsInstance: backendFunctions,
  callableFactory: createAppCheckCallableFactory({ firebaseApp, callableFactory: httpsCallable }),
};
