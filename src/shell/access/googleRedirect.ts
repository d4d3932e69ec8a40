/*
 * Finishes a Google sign-in that ran as a full-page redirect. The marker lives in browser storage
 * because the page's own memory is lost on the way, and nothing is read without a fresh one. The
 * hook tries a pick-up when it mounts and again on each event it listens to, while module-level
 * state keeps it to one run at a time. A run clears the marker, then ends silently, asks for a
 * TOTP code or shows an error.
 */
import type { User } from "firebase/auth";
import { useEffect } from "react";
import { readGoogleRedirectResult } from "../../core/backend/googleSignIn";
import {
  createGoogleRedirectMarker,
  getAuthErrorCode,
  getGoogleSignInErrorMessage,
  isGooglePopupConflictError,
  isGoogleRedirectMarkerFresh,
} from "../../core/backend/googleSignInRules";
import { waitForAuthUser } from "../../core/backend/secureSession";
import { isMultiFactorRequiredError } from "../../core/backend/twoStepVerification";
import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { readLanguagePreference } from "../../core/preferences/language";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { showNotification } from "../services/notices";
import { describeSignInSettings } from "./signInSettings";
import { askForTotpCode } from "./signInState";

/**
 * A sign-in that leaves the page:
 *
 *   marker written, page leaves ──> page is back ──> answer read, at most twice ──> signed in, or told why not
 *
 * The page can come back in three ways: loaded anew, taken out of the browser's memory, or brought to the front.
 */
const PENDING_KEY = "quorvi-google-auth-redirect-pending-v1";
const AREAS = ["sessionStorage", "localStorage"] as const;
const RESUME_EVENT = "quorvi-google-auth-redirect-resume";

/**
 * Limits handed to waitForAuthUser in each round. At their longest they add up to 1,200 + 150 +
 * 1,800 = 3,150 ms with the pause, on top of the time the reads take.
 */
const ATTEMPTS = [
  { userLimitMs: 900, conflictLimitMs: 1_200 },
  { userLimitMs: 1_800, conflictLimitMs: 1_800 },
];
const PAUSE_MS = 150;

export function setGoogleRedirectPending(isPending: boolean): void {
  for (const area of AREAS) {
    if (isPending) writeStored(PENDING_KEY, createGoogleRedirectMarker(), area);
    else removeStored(PENDING_KEY, area);
  }
}

/**
 * More than a question: a stale or absent marker is removed on the way. The filter visits both
 * areas even when the first is fresh, so an old copy in the second goes too. One fresh copy is
 * enough.
 */
export function hasPendingGoogleRedirect(): boolean {
  const fresh = AREAS.filter((area) => {
    const isFresh = isGoogleRedirectMarkerFresh(readStored(PENDING_KEY, area));
    if (!isFresh) removeStored(PENDING_KEY, area);
    return isFresh;
  });
  return fresh.length > 0;
}

export function resumeGoogleRedirect(): void {
  window.dispatchEvent(new Event(RESUME_EVENT));
}

/**
 * Counts the mounted, enabled hooks. A run that ends after the last one has gone reports no error.
 */
let watcherCount = 0;
let runningPickUp: Promise<void> | undefined;

export function useGoogleRedirectResult(isEnabled: boolean): void {
  useEffect(() => {
    if (!isEnabled) return;
    const pickUpWhenVisible = () => {
      if (!document.hidden) pickUpRedirect();
    };
    watcherCount++;
    // Called at once too, since pageshow may have fired before this effect ran.
    pickUpRedirect();
    window.addEventListener("pageshow", pickUpRedirect);
    window.addEventListener(RESUME_EVENT, pickUpRedirect);
    document.addEventListener("visibilitychange", pickUpWhenVisible);
    return () => {
      watcherCount--;
      window.removeEventListener("pageshow", pickUpRedirect);
      window.removeEventListener(RESUME_EVENT, pickUpRedirect);
      document.removeEventListener("visibilitychange", pickUpWhenVisible);
    };
  }, [isEnabled]);
}

function pickUpRedirect(): void {
  // No await stands between this check and the assignment, so a mount and an event close together
  // start a single run.
  if (runningPickUp || !hasPendingGoogleRedirect()) return;
  runningPickUp = finishRedirect().finally(() => {
    runningPickUp = undefined;
  });
}

async function finishRedirect(): Promise<void> {
  const { user, error } = await findRedirectedUser();
  // Cleared whatever the outcome, or the next event would read again. Until here it stays, so a
  // page closed during the read can still pick up later.
  setGoogleRedirectPending(false);
  if (user || !watcherCount) return;
  if (isMultiFactorRequiredError(error)) {
    askForTotpCode(error);
    return;
  }
  quorviLogger.warn("Quorvi OAuth redirect result failed", {
    ...describeSignInSettings(),
    code: getAuthErrorCode(error),
  });
  showNotification(getGoogleSignInErrorMessage(error, { redirect: true, language: readLanguagePreference() }), "error");
}

/** The session is sometimes there before the answer, and sometimes the answer comes only when asked again. */
async function findRedirectedUser(): Promise<{ user?: User | null; error?: unknown }> {
  // Reported when both rounds come back empty. A caught error replaces it and stays, even if the
  // next round is merely empty.
  let lastError: unknown = Object.assign(new Error("google-auth-redirect-result-empty"), {
    code: "auth/redirect-result-unavailable",
  });
  for (const [index, { userLimitMs, conflictLimitMs }] of ATTEMPTS.entries()) {
    if (index > 0) await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    try {
      const user = (await readGoogleRedirectResult()) ?? (await waitForAuthUser(userLimitMs));
      if (user) return { user };
    } catch (error) {
      lastError = error;
      // Only a conflict earns a wait for the session and a second round; a cancelled sign-in, for
      // one, ends the loop here.
      if (!isGooglePopupConflictError(getAuthErrorCode(error))) break;
      const user = await waitForAuthUser(conflictLimitMs);
      if (user) return { user };
    }
  }
  return { error: lastError };
}
