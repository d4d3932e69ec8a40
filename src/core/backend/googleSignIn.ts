import { FirebaseError } from "firebase/app";
import {
  browserPopupRedirectResolver,
  GoogleAuthProvider,
  getRedirectResult,
  signInWithCredential,
  signInWithPopup,
  signInWithRedirect,
  type User,
  type UserCredential,
} from "firebase/auth";
import { localBackend } from "../settings/backendSettings";
import { backendAuth } from "./backendAuth";

/** The three roads to a Google account. Where the local backend stands in for Google, its account chooser is the only one. */
export const canLeaveForGoogle = !localBackend;

const CLOSED_CHECK_INTERVAL_MS = 250;

/** Call it straight from the click: browsers block a window that opens any later. */
export async function signInWithGooglePopup(): Promise<UserCredential> {
  if (!localBackend) return signInWithPopup(backendAuth, new GoogleAuthProvider(), browserPopupRedirectResolver);
  const identity = await chooseAccount(localBackend);
  return signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
}

/** The page leaves; `readGoogleRedirectResult` takes up the answer when it is back. */
export function signInWithGoogleRedirect(): Promise<never> {
  return signInWithRedirect(backendAuth, new GoogleAuthProvider(), browserPopupRedirectResolver);
}

export async function readGoogleRedirectResult(): Promise<User | undefined> {
  return (await getRedirectResult(backendAuth, browserPopupRedirectResolver))?.user;
}

/** Signs in with the tokens from the phone's own account window. */
export function signInWithGoogleTokens(idToken?: string, accessToken?: string): Promise<UserCredential> {
  return signInWithCredential(backendAuth, GoogleAuthProvider.credential(idToken, accessToken));
}

/** The local backend's account chooser takes the place of Google's window, which doesn't open offline. */
function chooseAccount(backend: URL): Promise<string> {
  const address = new URL("/accounts", backend);
  address.searchParams.set("origin", location.origin);
  const chooser = window.open(address, "quorvi-accounts", "popup,width=480,height=640");
  if (!chooser) throw new FirebaseError("auth/popup-blocked", "The browser blocked the account chooser.");

  return new Promise((resolve, reject) => {
    let wasClosed = false;
    const stopWaiting = () => {
      clearInterval(closedCheck);
      removeEventListener("message", receiveAnswer);
    };
    const receiveAnswer = ({ origin, data }: MessageEvent<unknown>) => {
      if (origin !== backend.origin || typeof data !== "string") return;
      stopWaiting();
      resolve(data);
    };
    // No event tells that another window closed. It closes itself after answering, and the answer may still be on its
    // way then: hence one more round.
    const closedCheck = setInterval(() => {
      if (wasClosed) {
        stopWaiting();
        reject(new FirebaseError("auth/popup-closed-by-user", "The account chooser was closed."));
      }
      wasClosed = chooser.closed;
    }, CLOSED_CHECK_INTERVAL_MS);
    addEventListener("message", receiveAnswer);
  });
}
