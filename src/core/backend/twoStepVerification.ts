/*
 * Adds, lists and removes authenticator apps for an account, and completes a sign-in that asks for
 * one. Enrolment takes two calls: generateTotpSecret gives the secret to show to the person, and
 * enrollTotpFactor needs that same secret with a code made from it. At sign-in, the error of the
 * first step goes unchanged to resolveTotpSignIn, since Firebase builds the resolver from it.
 * Input is checked before Firebase is asked, and enrolling or removing answers with the list as it
 * then stands.
 */
import {
  type Auth,
  FactorId,
  getMultiFactorResolver,
  type MultiFactorError,
  type MultiFactorInfo,
  multiFactor,
  TotpMultiFactorGenerator,
  type TotpSecret,
  type User,
  type UserCredential,
} from "firebase/auth";
import { digitsOnly, toText } from "../rules/text";
import { getAuthErrorCode } from "./googleSignInRules";

/** A second proof besides Google: the changing code of an authenticator app. Errors carry a code as their message. */
const SHORTEST_CODE = 6;
const LONGEST_CODE = 8;
const LONGEST_NAME = 80;

export function normalizeTotpCode(text: unknown): string {
  // Separators go first and the cut comes after, so "123 4-56" gives "123456" and ten digits give
  // the first eight.
  return digitsOnly(text).slice(0, LONGEST_CODE);
}

export function isUsableTotpCode(text: unknown): boolean {
  return normalizeTotpCode(text).length >= SHORTEST_CODE;
}

export function isMultiFactorRequiredError(error: unknown): error is MultiFactorError {
  return getAuthErrorCode(error) === "auth/multi-factor-auth-required";
}

/** Whether this is a signed-in user, and not just the device's memory of the last one. */
export function isAuthUserReady(user: unknown): user is User {
  // A remembered user is plain data without methods, which is what gives it away. Null and
  // undefined become an empty object and count as not ready.
  const { uid, getIdToken, reload } = (user ?? {}) as Partial<User>;
  return Boolean(uid) && typeof getIdToken === "function" && typeof reload === "function";
}

export function listTotpFactors(user: unknown): MultiFactorInfo[] {
  // An empty list can also mean that the factors couldn't be read, so it doesn't prove that the
  // account has none.
  try {
    return isAuthUserReady(user) ? multiFactor(user).enrolledFactors.filter(isTotpFactor) : [];
  } catch {
    return [];
  }
}

const isTotpFactor = ({ factorId }: MultiFactorInfo) => factorId === FactorId.TOTP;

export async function generateTotpSecret(user: unknown): Promise<TotpSecret> {
  if (!isAuthUserReady(user)) throw new Error("mfa-user-not-ready");
  if (!user.emailVerified) throw new Error("mfa-verified-email-required");
  return TotpMultiFactorGenerator.generateSecret(await multiFactor(user).getSession());
}

interface Enrolment {
  user: unknown;
  secret: TotpSecret | undefined;
  verificationCode: unknown;
  displayName?: unknown;
}

export async function enrollTotpFactor({
  user,
  secret,
  verificationCode,
  displayName,
}: Enrolment): Promise<MultiFactorInfo[]> {
  if (!isAuthUserReady(user)) throw new Error("mfa-user-not-ready");
  if (!secret || !isUsableTotpCode(verificationCode)) throw new Error("mfa-invalid-enrollment");
  const proof = TotpMultiFactorGenerator.assertionForEnrollment(secret, normalizeTotpCode(verificationCode));
  // A missing name gets the default before the cut.
  await multiFactor(user).enroll(proof, (toText(displayName) || "Quorvi Authenticator").slice(0, LONGEST_NAME));
  return listTotpFactors(user);
}

export async function unenrollTotpFactor({
  user,
  enrollmentId,
}: {
  user: unknown;
  enrollmentId: unknown;
}): Promise<MultiFactorInfo[]> {
  // An id of spaces alone counts as missing.
  const id = toText(enrollmentId).trim();
  if (!isAuthUserReady(user)) throw new Error("mfa-user-not-ready");
  if (!id) throw new Error("mfa-enrollment-required");
  await multiFactor(user).unenroll(id);
  return listTotpFactors(user);
}

interface SecondStep {
  auth: Auth | undefined;
  /** The error of the first step, which asks for the second. */
  error: unknown;
  verificationCode: unknown;
}

export async function resolveTotpSignIn({ auth, error, verificationCode }: SecondStep): Promise<UserCredential> {
  if (!auth || !isMultiFactorRequiredError(error) || !isUsableTotpCode(verificationCode)) {
    throw new Error("mfa-invalid-sign-in");
  }
  const resolver = getMultiFactorResolver(auth, error);
  // The hints are the second factors that this account can use, and some may be of another kind,
  // such as a phone.
  const factor = resolver.hints.find(isTotpFactor);
  if (!factor?.uid) throw new Error("mfa-totp-factor-unavailable");
  return resolver.resolveSignIn(
    TotpMultiFactorGenerator.assertionForSignIn(factor.uid, normalizeTotpCode(verificationCode)),
  );
}
