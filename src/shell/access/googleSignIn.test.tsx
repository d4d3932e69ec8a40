/*
 * Runs the sign-in and the redirect's pick-up together, with Google's calls and the wait for a
 * session faked and the clock under the test's control. A case sets what the fakes answer, signs
 * in or writes the marker, and then checks the notice along with calls, marker or state.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { setNotification, useNotices } from "../services/notices";

/** Google's side of a sign-in, as the SDK reports it. */
const google = vi.hoisted(() => ({
  canLeaveForGoogle: true,
  signInWithGooglePopup: vi.fn(),
  signInWithGoogleRedirect: vi.fn(),
  signInWithGoogleTokens: vi.fn(),
  readGoogleRedirectResult: vi.fn(),
}));
const waitForAuthUser = vi.hoisted(() => vi.fn());
// Vitest lifts these mocks above the imports, so the fakes they return have to come from
// vi.hoisted.
vi.mock("../../core/backend/googleSignIn", () => google);
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: { config: {} } }));
vi.mock("../../core/backend/secureSession", () => ({ authPersistenceReady: Promise.resolve(true), waitForAuthUser }));
const { signInWithGoogle } = await import("./googleSignIn");
const { hasPendingGoogleRedirect, setGoogleRedirectPending, useGoogleRedirectResult } = await import(
  "./googleRedirect"
);
const { useSignIn } = await import("./signInState");

const show = prepareTestPage();
const ana = { uid: "ana" };
const failWith = (code: string) => Promise.reject(Object.assign(new Error(code), { code: `auth/${code}` }));
const readNotice = () => useNotices.getState().notification?.msg;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  vi.spyOn(console, "warn").mockReturnValue();
  // By default Google has no answer and there is no session; a case overrides what it needs.
  google.readGoogleRedirectResult.mockResolvedValue(undefined);
  waitForAuthUser.mockResolvedValue(null);
});
afterEach(() => {
  setGoogleRedirectPending(false);
  setNotification(null);
  history.replaceState(null, "", "/");
  // The reset takes the fakes' answers away too, so beforeEach sets them anew.
  vi.resetAllMocks();
});

function SignInPage() {
  useGoogleRedirectResult(true);
  return null;
}

async function comeBack(): Promise<void> {
  show(<SignInPage />);
  // 200 ms outlast the 150 ms pause between the two rounds. The faked wait answers at once, so its
  // limits cost no time.
  await act(() => vi.advanceTimersByTimeAsync(200));
}

test("a window that the browser blocked is explained, and the button works again", async () => {
  google.signInWithGooglePopup.mockImplementation(() => failWith("popup-blocked"));
  // The first call sets signingIn before it awaits anything, so the second returns without opening
  // a window.
  await Promise.all([signInWithGoogle(), signInWithGoogle()]);
  expect(google.signInWithGooglePopup).toHaveBeenCalledOnce();
  expect(readNotice()).toContain("El navegador bloqueó la ventana de Google.");
  expect(useSignIn.getState().signingIn).toBe(false);
});

test.each([
  { how: "with the answer", answer: () => Promise.resolve(ana) },
  { how: "signed in already, without an answer", session: ana },
  {
    how: "cancelled",
    answer: () => failWith("redirect-cancelled-by-user"),
    says: "El inicio con Google fue cancelado antes de completarse.",
  },
  { how: "empty-handed", says: "El inicio con Google no terminó de regresar a Quorvi. Intenta de nuevo." },
])("a page that left for Google and is back $how", async ({ answer, session, says }) => {
  history.replaceState(null, "", "/?source=chat_pwa");
  // The faked redirect resolves without leaving the page, so the marker stays for comeBack to
  // find.
  await signInWithGoogle();
  expect(google.signInWithGoogleRedirect).toHaveBeenCalledOnce();
  if (answer) google.readGoogleRedirectResult.mockImplementation(answer);
  if (session) waitForAuthUser.mockResolvedValue(session);
  await comeBack();
  // The two successful cases have no "says", so they expect no notice at all.
  expect(readNotice()).toBe(says);
  expect(hasPendingGoogleRedirect()).toBe(false);
});

test("nobody waits for an answer that is a quarter of an hour late", async () => {
  setGoogleRedirectPending(true);
  // One millisecond past the quarter hour makes the marker stale before the page mounts.
  vi.advanceTimersByTime(15 * 60_000 + 1);
  await comeBack();
  expect(google.readGoogleRedirectResult).not.toHaveBeenCalled();
  expect(readNotice()).toBeUndefined();
});
