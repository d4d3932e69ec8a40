import { browserLocalPersistence, onAuthStateChanged, setPersistence, type User } from "firebase/auth";
import { isQuorviNativeAndroid } from "../native/nativeBridge";
import { withTimeout } from "../runtime/timeLimits";
import { backendAuth } from "./backendAuth";
import { isUnauthenticatedCallableError } from "./cloudErrors";

/** Who is signed in, asked with a limit: a start must not hang on it, and nothing is deleted on a guess. */
const SESSION_LIMIT_MS = 12_000;
const USER_LIMIT_MS = 1_800;
const SHORTEST_USER_LIMIT_MS = 250;

/**
 * The Android shell can lose the session with its window: there it is told to keep it on the device. The application
 * works without that too, hence no failure, only false.
 */
export const authPersistenceReady: Promise<boolean> = isQuorviNativeAndroid()
  ? backendAuth
      .authStateReady()
      .then(() => setPersistence(backendAuth, browserLocalPersistence))
      .then(
        () => true,
        () => false,
      )
  : Promise.resolve(true);

/** The signed-in user as soon as there is one, or null when the limit passes. */
export async function waitForAuthUser(limitMs = USER_LIMIT_MS): Promise<User | null> {
  if (backendAuth.currentUser) return backendAuth.currentUser;
  await backendAuth.authStateReady().catch(() => {});
  if (backendAuth.currentUser) return backendAuth.currentUser;

  return new Promise((resolve) => {
    let stopListening = () => {};
    const answer = (user: User | null) => {
      clearTimeout(timer);
      stopListening();
      resolve(user);
    };
    const giveUp = () => answer(backendAuth.currentUser);
    const timer = setTimeout(giveUp, Math.max(SHORTEST_USER_LIMIT_MS, limitMs || USER_LIMIT_MS));
    stopListening = onAuthStateChanged(backendAuth, (user) => user && answer(user), giveUp);
  });
}

/** Makes sure that this account is signed in, before something irreversible is done to it. */
export async function ensureSecureAccountSession(expectedUid: string): Promise<User> {
  const uid = expectedUid.trim();
  await withTimeout(
    backendAuth.authStateReady(),
    SESSION_LIMIT_MS,
    "La sesion segura tardo demasiado en estar disponible.",
  );
  const user = backendAuth.currentUser;
  if (!uid || !user || user.isAnonymous || user.uid !== uid) throw createUnauthenticatedError();
  await withTimeout(user.getIdToken(true), SESSION_LIMIT_MS, "No se pudo renovar la sesion segura de la cuenta.");
  return user;
}

/**
 * Makes sure that somebody is signed in, before the cloud is asked for what only they may have. Invited devices count:
 * they are signed in without a name, and the cloud knows what their profile may do.
 */
export async function ensureSecureCurrentSession(): Promise<User> {
  await withTimeout(
    backendAuth.authStateReady(),
    SESSION_LIMIT_MS,
    "La sesión segura tardó demasiado en estar disponible.",
  );
  const user = backendAuth.currentUser;
  if (!user) {
    throw createUnauthenticatedError("No se pudo validar la sesión. Espera unos segundos e intenta nuevamente.");
  }
  await withTimeout(user.getIdToken(true), SESSION_LIMIT_MS, "No se pudo renovar la sesión segura de la cuenta.");
  return user;
}

/** The error has the code of the cloud's own refusal, so that callers handle both alike. */
function createUnauthenticatedError(message = "No se pudo validar la sesion segura de la cuenta."): Error {
  return Object.assign(new Error(message), { code: "functions/unauthenticated" });
}

/** The message for a missing session. Empty for any other failure, for which the screen has a message of its own. */
export function getUnauthenticatedErrorMessage(error: unknown): string {
  return isUnauthenticatedCallableError(error)
    ? "No se pudo validar la sesión de Firebase. Espera unos segundos e intenta nuevamente."
    : "";
}
