/*
 * Checks how the session helpers wait for a signed-in user, whom they accept, and when they give
 * up. A small fake replaces the SDK's service: tests set its current user, call its listeners by
 * hand or keep it from ever becoming ready. Because that object is shared by all tests, its user
 * and its ready state are put back after each one. The clock is faked, so that the limits can be
 * checked to the millisecond.
 */
import type { User } from "firebase/auth";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isUnauthenticatedCallableError } from "./cloudErrors";

type Listener = (user: Partial<User> | null) => void;

/** The SDK's service as far as the session checks see it. */
const auth = vi.hoisted(() => ({
  currentUser: null as Partial<User> | null,
  listeners: new Set<Listener>(),
  // Ready at once by default; the test of the twelve-second limit replaces this with a promise
  // that never settles.
  authStateReady: () => Promise.resolve(),
  // Works only when called as a method, since it finds the listeners through "this". The function
  // it returns removes the listener, so the set's size shows who still listens.
  onAuthStateChanged(listener: Listener) {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  },
}));
// Vitest lifts this call above the other statements, which is why the fake has to come from
// vi.hoisted.
vi.mock("./backendAuth", () => ({ backendAuth: auth }));
const { ensureSecureAccountSession, ensureSecureCurrentSession, waitForAuthUser } = await import("./secureSession");

/**
 * Copies made by spreading ana share this one getIdToken mock, so calls through any copy are
 * counted here. It has to be cleared before each test.
 */
const ana = { uid: "ana", isAnonymous: false, getIdToken: vi.fn(() => Promise.resolve("token")) };

beforeEach(() => {
  vi.useFakeTimers();
  ana.getIdToken.mockClear();
});
afterEach(() => {
  auth.currentUser = null;
  auth.authStateReady = () => Promise.resolve();
  vi.useRealTimers();
});

test("whoever signs in within the time is answered at once, and then nobody listens any more", async () => {
  const waiting = waitForAuthUser();
  await vi.advanceTimersByTimeAsync(300);
  for (const listener of auth.listeners) listener(ana);
  await expect(waiting).resolves.toBe(ana);
  expect(auth.listeners.size).toBe(0);
});

// A limit of 100 ms is raised to 250, and without a limit the wait lasts 1,800 ms.
test.each([
  { limitMs: 100, endsAfterMs: 250 },
  { limitMs: undefined, endsAfterMs: 1_800 },
])("without anybody, a wait of $limitMs ms ends after $endsAfterMs", async ({ limitMs, endsAfterMs }) => {
  const answer = vi.fn();
  void waitForAuthUser(limitMs).then(answer);
  // Stopping one millisecond early proves that the wait doesn't end too soon; the next step proves
  // that it ends on time.
  await vi.advanceTimersByTimeAsync(endsAfterMs - 1);
  expect(answer).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(answer).toHaveBeenCalledWith(null);
});

test.each([
  { user: null, as: "nobody" },
  { user: { ...ana, isAnonymous: true }, as: "a visitor" },
  { user: { ...ana, uid: "eva" }, as: "somebody else" },
])("$as can't delete an account, and no token is renewed for it", async ({ user }) => {
  auth.currentUser = user;
  const refusal = await ensureSecureAccountSession("ana").catch((error: unknown) => error);
  expect(refusal).toMatchObject({ message: "No se pudo validar la sesion segura de la cuenta." });
  // The refusal has to look like the cloud's own, so that callers can treat both alike.
  expect(isUnauthenticatedCallableError(refusal)).toBe(true);
  expect(ana.getIdToken).not.toHaveBeenCalled();
});

test("the right person's token is renewed first, and that of an invited device", async () => {
  auth.currentUser = ana;
  // The spaces around the id show that it is trimmed before it is compared with the user's uid.
  await expect(ensureSecureAccountSession(" ana ")).resolves.toBe(ana);
  auth.currentUser = { ...ana, isAnonymous: true };
  await expect(ensureSecureCurrentSession()).resolves.toBe(auth.currentUser);
  // The argument true makes Firebase fetch a new token instead of using the cached one. There is
  // one call for each of the two sessions, the second through a copy of ana.
  expect(ana.getIdToken.mock.calls).toEqual([[true], [true]]);
  auth.currentUser = null;
  await expect(ensureSecureCurrentSession()).rejects.toMatchObject({ code: "functions/unauthenticated" });
});

test("a session that doesn't come back is given up after twelve seconds", async () => {
  auth.authStateReady = () => new Promise(() => {});
  // Both checks start before the clock moves, so a single step of twelve seconds ends both. Their
  // errors are caught right here, so that neither rejection goes unhandled meanwhile.
  const checks = [ensureSecureAccountSession("ana"), ensureSecureCurrentSession()].map((check) =>
    check.catch((error: Error) => error.message),
  );
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await Promise.all(checks)).toEqual([
    "La sesion segura tardo demasiado en estar disponible.",
    "La sesión segura tardó demasiado en estar disponible.",
  ]);
});

test("the cloud's refusal is also known by its details", () => {
  expect(isUnauthenticatedCallableError({ details: { code: "UNAUTHENTICATED" } })).toBe(true);
  // An internal error doesn't count as a missing sign-in, and neither null details nor a missing
  // error may make the check throw.
  expect(isUnauthenticatedCallableError({ code: "functions/internal", details: null })).toBe(false);
  expect(isUnauthenticatedCallableError(undefined)).toBe(false);
});
