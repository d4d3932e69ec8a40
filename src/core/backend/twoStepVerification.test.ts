/*
 * Runs the second sign-in step against a real backend started for these tests, and checks the
 * refusals that need none. The first test follows one account through its whole course: enrolment
 * on one client, a sign-in on another that is stopped and then completed with a code, and removal
 * of the factor. The clock is set by hand there, because the codes depend on the time.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { timeCodeAt } from "../../../backend/auth/timeCodes";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { connectClient } from "../../../backend/testing/connectClient";
import {
  enrollTotpFactor,
  generateTotpSecret,
  listTotpFactors,
  normalizeTotpCode,
  resolveTotpSignIn,
  unenrollTotpFactor,
} from "./twoStepVerification";

let backend: Backend;
// Port 0 lets the system pick a free one, so parallel runs don't collide.
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(async () => {
  vi.useRealTimers();
  await backend.close();
});

test("an account with an authenticator app is entered with its code, until the app is taken away", async () => {
  // Without fake timers this fixes just the date: codes stay the same while requests and their
  // timeouts go on normally.
  vi.setSystemTime(Date.now());
  const email = "two-steps@quorvi.test";
  const phone = await connectClient(backend, { email });
  const user = phone.auth.currentUser;
  const secret = await generateTotpSecret(user);
  const codeNow = () => timeCodeAt(secret.secretKey, Date.now());
  // The code is typed with a space in the middle, as apps show it, and the name is longer than the
  // 80 characters that are kept.
  const [factor] = await enrollTotpFactor({
    user,
    secret,
    verificationCode: `${codeNow().slice(0, 3)} ${codeNow().slice(3)}`,
    displayName: "a".repeat(100),
  });
  expect(factor?.displayName).toBe("a".repeat(80));

  const { auth } = await connectClient(backend);
  const identity = JSON.stringify({ sub: email, email, name: "two-steps", email_verified: true });
  const signIn = () => signInWithCredential(auth, GoogleAuthProvider.credential(identity));
  // The refusal is kept as a value because both attempts below need it: a wrong code doesn't use
  // it up.
  const error = await signIn().catch((refusal: unknown) => refusal);
  await expect(resolveTotpSignIn({ auth, error, verificationCode: "000000" })).rejects.toMatchObject({
    code: "auth/invalid-verification-code",
  });
  // One time step further, so that the sign-in uses a newer code than the enrolment did.
  vi.setSystemTime(Date.now() + 30_000);
  const { user: entered } = await resolveTotpSignIn({ auth, error, verificationCode: codeNow() });
  expect(entered.uid).toBe(phone.uid);

  expect(await unenrollTotpFactor({ user: entered, enrollmentId: factor?.uid })).toEqual([]);
  await expect(signIn()).resolves.toMatchObject({ user: { uid: phone.uid } });
});

test("what can't work is refused before the cloud is asked", async () => {
  // The first has the methods of a live user but no verified address, the second has a verified
  // address but no methods.
  const ready = { uid: "ana", emailVerified: false, getIdToken() {}, reload() {} };
  const remembered = { uid: "ana", emailVerified: true };
  const refusals = [
    generateTotpSecret(remembered),
    generateTotpSecret(ready),
    enrollTotpFactor({ user: ready, secret: undefined, verificationCode: "123456" }),
    unenrollTotpFactor({ user: ready, enrollmentId: " " }),
    resolveTotpSignIn({ auth: undefined, error: { code: "auth/internal-error" }, verificationCode: "123456" }),
  ].map((operation) => operation.then(String, (error: Error) => error.message));
  expect(await Promise.all(refusals)).toEqual([
    "mfa-user-not-ready",
    "mfa-verified-email-required",
    "mfa-invalid-enrollment",
    "mfa-enrollment-required",
    "mfa-invalid-sign-in",
  ]);
  expect(listTotpFactors(remembered)).toEqual([]);
});

test.each([
  ["123 4-56", "123456"],
  ["1234567890", "12345678"],
  [undefined, ""],
])("the typed code %j counts as %j", (text, code) => {
  expect(normalizeTotpCode(text)).toBe(code);
});
