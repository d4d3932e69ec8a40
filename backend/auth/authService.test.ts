/*
 * Tests the account service through the Firebase client SDK, and with plain `fetch` where a
 * request has to be malformed or the answer is a page. Most of the code shares one backend, so the
 * tests that sign in by email use an address of their own. The backend runs in the test's process,
 * which is why moving the clock here moves it for client and server alike.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  type Auth,
  deleteUser,
  GoogleAuthProvider,
  getMultiFactorResolver,
  type MultiFactorError,
  multiFactor,
  reload,
  signInAnonymously,
  signInWithCredential,
  TotpMultiFactorGenerator,
  type User,
} from "firebase/auth";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { accountUid } from "./samplePeople";
import { timeCodeAt } from "./timeCodes";
import { readCaller } from "./tokens";

const HOUR_MS = 3_600_000;

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, which the tests then take from `backend.url`.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());
// Without this, a moved clock would leak into the next test, where tokens would seem to have been
// issued at another time.
afterEach(() => void vi.useRealTimers());

test("a person who signs in on two devices has one account, known before the first sign-in", async () => {
  const email = "marta@quorvi.test";
  // The two first sign-ins run at the same time. They still meet in one account because its id is
  // a hash of the Google id rather than a random value.
  const [phone, counter] = await Promise.all([connectClient(backend, { email }), connectClient(backend, { email })]);
  expect(phone.uid).toBe(accountUid(email));
  expect(counter.uid).toBe(phone.uid);
  expect(userOf(phone.auth)).toMatchObject({ email, displayName: "marta", emailVerified: true, isAnonymous: false });
});

test("each anonymous visitor has an account of their own", async () => {
  // Two clients are needed, since `signInAnonymously` returns the current user when that client is
  // already signed in anonymously.
  const visitors = await Promise.all([connectClient(backend), connectClient(backend)]);
  const [first, second] = await Promise.all(visitors.map(({ auth }) => signInAnonymously(auth)));
  expect(first?.user.isAnonymous).toBe(true);
  expect(first?.user.uid).not.toBe(second?.user.uid);
});

test("a session outlives its token", async () => {
  const { auth } = await connectClient(backend, { email: "renewal@quorvi.test" });
  const firstToken = await userOf(auth).getIdToken();
  // A token lasts 3600 seconds, so after two hours it is one hour past its end.
  vi.setSystemTime(Date.now() + 2 * HOUR_MS);
  expect(() => readCaller(backend.database, `Bearer ${firstToken}`)).toThrow("The session has ended");

  // `true` forces a renewal. It works although the token has expired, because the renewal ticket
  // is issued without an end.
  const nextToken = await userOf(auth).getIdToken(true);
  expect(readCaller(backend.database, `Bearer ${nextToken}`)).toMatchObject({ email: "renewal@quorvi.test" });
});

test("a deleted account signs out its other devices", async () => {
  const email = "deleted@quorvi.test";
  const [phone, counter] = await Promise.all([connectClient(backend, { email }), connectClient(backend, { email })]);
  // This token is taken before the deletion and is still within its hour, so the refusal below
  // comes from the missing account and not from its age.
  const token = await userOf(counter.auth).getIdToken();
  await deleteUser(userOf(phone.auth));

  expect(() => readCaller(backend.database, `Bearer ${token}`)).toThrow("The session has ended");
  await expect(userOf(counter.auth).getIdToken(true)).rejects.toMatchObject({ code: "auth/user-token-expired" });
  expect(counter.auth.currentUser).toBeNull();
});

test("an enrolled account is entered with a fresh time code only", async () => {
  const email = "codes@quorvi.test";
  // Setting the time also stops the clock. The 30-second step can't change halfway through, and
  // `codeNow` returns the same code until the clock is moved.
  vi.setSystemTime(Date.now());
  const { auth, uid } = await connectClient(backend, { email });
  const factors = multiFactor(userOf(auth));
  const secret = await TotpMultiFactorGenerator.generateSecret(await factors.getSession());
  const enrollWith = (code: string) =>
    factors.enroll(TotpMultiFactorGenerator.assertionForEnrollment(secret, code), "Teléfono");
  const codeNow = () => timeCodeAt(secret.secretKey, Date.now());
  // One hour is 120 steps back, far outside the single step of tolerance.
  const oldCode = timeCodeAt(secret.secretKey, Date.now() - HOUR_MS);
  await expect(enrollWith(oldCode)).rejects.toMatchObject({ code: "auth/invalid-verification-code" });
  await enrollWith(codeNow());
  expect(factors.enrolledFactors).toMatchObject([{ factorId: "totp", displayName: "Teléfono" }]);

  const counter = await connectClient(backend);
  // A sign-in that succeeds has to fail the test, so the first handler throws, and only the error
  // of `signIn` itself reaches the second.
  const refusal = await signIn(counter.auth, email).then(
    () => expect.unreachable(),
    (error: MultiFactorError) => error,
  );
  const resolver = getMultiFactorResolver(counter.auth, refusal);
  const [factor] = resolver.hints;
  const signInWith = (code: string) =>
    resolver.resolveSignIn(TotpMultiFactorGenerator.assertionForSignIn(factor?.uid ?? "", code));
  // The first code is too old. The second is current, but enrolling has already used its step.
  for (const refusedCode of [oldCode, codeNow()]) {
    await expect(signInWith(refusedCode)).rejects.toMatchObject({ code: "auth/invalid-verification-code" });
  }
  // This moves the clock by exactly one step. If enrolling used step 100, the search now starts at
  // 101 and finds the new code. The refused attempts didn't use up the pending sign-in, so the
  // same resolver still works.
  vi.setSystemTime(Date.now() + 30_000);
  expect((await signInWith(codeNow())).user.uid).toBe(uid);

  await factors.unenroll(factor?.uid ?? "");
  expect((await signIn((await connectClient(backend)).auth, email)).user.uid).toBe(uid);
});

test("accounts and their sessions survive a restart", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "quorvi-auth-"));
  const first = await startBackend({ port: 0, dataDir });
  const { auth } = await connectClient(first, { email: "restart@quorvi.test" });
  await first.close();

  // The client keeps calling the address it first connected to, so the second backend has to take
  // over the same port as well as the data folder.
  const second = await startBackend({ port: Number(new URL(first.url).port), dataDir });
  // The renewal needs the stored ticket, and the reload needs the stored account.
  await userOf(auth).getIdToken(true);
  await reload(userOf(auth));
  await second.close();
  rmSync(dataDir, { recursive: true });
});

test.each([
  { request: "no JSON", path: "v1/accounts:signInWithIdp", body: "{", message: "The request is not valid JSON." },
  { request: "no identity", path: "v1/accounts:signInWithIdp", body: "{}", message: "INVALID_IDP_RESPONSE" },
  {
    request: "an identity without a name",
    path: "v1/accounts:signInWithIdp",
    body: JSON.stringify({ postBody: `id_token=${JSON.stringify({ sub: "a", email: "a@quorvi.test", name: 5 })}` }),
    message: "INVALID_IDP_RESPONSE",
  },
  { request: "an unknown token", path: "v1/accounts:lookup", body: `{"idToken":"a.e30.b"}`, message: "TOKEN_EXPIRED" },
  {
    request: "an unknown pending sign-in",
    path: "v2/accounts/mfaSignIn:finalize",
    body: `{"mfaPendingCredential":7}`,
    message: "INVALID_MFA_PENDING_CREDENTIAL",
  },
])("a request with $request is refused with $message", async ({ path, body, message }) => {
  // With a text body `fetch` doesn't declare a form, so the service reads these bodies as JSON.
  const response = await fetch(`${backend.url}/identitytoolkit.googleapis.com/${path}`, { method: "POST", body });
  expect(response.status).toBe(400);
  expect(await response.json()).toMatchObject({ error: { code: 400, message } });
});

test.each([
  { origin: "http://localhost:5173", status: 200, target: "http://localhost:5173" },
  { origin: 'http://a"onload=alert()', status: 200, target: "http://a&#34;onload=alert()" },
  { origin: "javascript:alert()", status: 400 },
  { origin: "null", status: 400 },
])("the account chooser opened by $origin answers $status", async ({ origin, status, target = "" }) => {
  // `URLSearchParams` encodes the origin for the address. The quotation mark therefore reaches the
  // page intact, and the page has to escape it inside the attribute.
  const response = await fetch(`${backend.url}/accounts?${new URLSearchParams({ origin })}`);
  expect(response.status).toBe(status);
  expect(await response.text()).toContain(target && `data-opener-origin="${target}"`);
});

function signIn(auth: Auth, email: string) {
  // The backend expects the identity as plain JSON in the place of Google's signed token.
  const identity = JSON.stringify({ sub: email, email, name: "Carla" });
  return signInWithCredential(auth, GoogleAuthProvider.credential(identity));
}

function userOf(auth: Auth): User {
  if (!auth.currentUser) throw new Error("Nobody is signed in.");
  return auth.currentUser;
}
