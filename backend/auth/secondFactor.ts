/*
 * Enrolls, withdraws and checks time codes as the second step of a sign-in. Enrollment and sign-in
 * each take two requests, joined by a ticket whose text the client sends back. The factors are
 * kept in the account's `timeCodes`, and changes to them are saved through `openSession`, which
 * also returns new tokens. Codes are checked before a ticket is dropped, so a mistyped code can be
 * corrected with the same ticket.
 */
import { randomUUID } from "node:crypto";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import { type AuthRequest, openSession, readRecord, readText, requireAccount } from "./sessions";
import { dropTicket, findTicket, issueTicket } from "./tickets";
import { createSecret, findStep, TIME_CODE } from "./timeCodes";
import { ACCOUNT_TABLE, type Account, type TimeCodeFactor } from "./tokens";

/** How long a person has to type the code, at sign-in and after scanning the secret. */
const TIME_TO_ANSWER_MS = 10 * 60_000;

export function startEnrollment(draft: Draft, request: AuthRequest) {
  const { uid, email } = requireAccount(draft, request);
  // Anonymous accounts have no address, so they stop here.
  if (!email) throw new ServiceError("INVALID_ARGUMENT", "UNVERIFIED_EMAIL");
  if (!request.totpEnrollmentInfo) {
    throw new ServiceError("UNIMPLEMENTED", "OPERATION_NOT_ALLOWED : Only time codes can be a second factor here.");
  }
  // The secret waits in the ticket and reaches the account only when a code proves that the
  // application has it. An abandoned enrollment leaves the account as it was.
  const secret = createSecret();
  const until = addTime(draft.now, TIME_TO_ANSWER_MS);
  return {
    totpSessionInfo: {
      sharedSecretKey: secret,
      hashingAlgorithm: TIME_CODE.hashingAlgorithm,
      verificationCodeLength: TIME_CODE.digits,
      periodSec: TIME_CODE.stepSeconds,
      sessionInfo: issueTicket(draft, { uid, purpose: "enrollment", secret }, { until }),
      finalizeEnrollmentTime: until,
    },
  };
}

export function finalizeEnrollment(draft: Draft, request: AuthRequest) {
  const account = requireAccount(draft, request);
  const verification = readRecord(request, "totpVerificationInfo");
  const sessionInfo = readText(verification, "sessionInfo");
  const { uid, secret } = findTicket(draft, "enrollment", sessionInfo) ?? {};
  // An unknown ticket gives an undefined `uid`, which can't equal the account's. The comparison
  // also refuses a ticket that was issued to another account.
  if (uid !== account.uid || !secret) throw new ServiceError("INVALID_ARGUMENT", "SESSION_EXPIRED");

  // The step of the enrolling code is stored as used, so the same code can't serve for a sign-in
  // right afterwards.
  const factor: TimeCodeFactor = {
    enrollmentId: randomUUID(),
    displayName: readText(request, "displayName") || undefined,
    secret,
    enrolledAt: new Date().toISOString(),
    lastUsedStep: requireStep(verification, secret),
  };
  dropTicket(draft, sessionInfo);
  return openSession(draft, { ...account, timeCodes: [...(account.timeCodes ?? []), factor] });
}

export function withdrawEnrollment(draft: Draft, request: AuthRequest) {
  const account = requireAccount(draft, request);
  const factor = requireFactor(account, request);
  // The comparison is by identity, which works because `requireFactor` returns the object from
  // this very list. Withdrawing the last factor leaves an empty list, and sign-in then asks for no
  // code.
  return openSession(draft, { ...account, timeCodes: account.timeCodes?.filter((other) => other !== factor) });
}

/** Returns the answer to a sign-in that still needs its second step. It has no tokens. */
export function askForTimeCode(draft: Draft, account: Account) {
  const until = addTime(draft.now, TIME_TO_ANSWER_MS);
  return {
    localId: account.uid,
    mfaPendingCredential: issueTicket(draft, { uid: account.uid, purpose: "second-factor" }, { until }),
    mfaInfo: describeFactors(account),
  };
}

export function finalizeSignIn(draft: Draft, request: AuthRequest) {
  const pendingCredential = readText(request, "mfaPendingCredential");
  // The purpose has to match, so a renewal or enrollment ticket can't complete a sign-in.
  const ticket = findTicket(draft, "second-factor", pendingCredential);
  const account = ticket && draft.get<Account>(ACCOUNT_TABLE, ticket.uid);
  if (!account) throw new ServiceError("INVALID_ARGUMENT", "INVALID_MFA_PENDING_CREDENTIAL");

  const factor = requireFactor(account, request);
  const verification = readRecord(request, "totpVerificationInfo");
  // With 100 as the last used step and 101 as the present one, only the codes of steps 101 and 102
  // are accepted.
  const usedFactor = { ...factor, lastUsedStep: requireStep(verification, factor.secret, factor.lastUsedStep) };
  dropTicket(draft, pendingCredential);
  return openSession(draft, {
    ...account,
    timeCodes: account.timeCodes?.map((other) => (other === factor ? usedFactor : other)),
  });
}

/**
 * The secret and the last used step are left out, since this list goes to the client.
 */
export function describeFactors({ timeCodes = [] }: Account) {
  return timeCodes.map(({ enrollmentId, displayName, enrolledAt }) => ({
    mfaEnrollmentId: enrollmentId,
    displayName,
    enrolledAt,
    totpInfo: {},
  }));
}

function requireFactor({ timeCodes = [] }: Account, request: AuthRequest): TimeCodeFactor {
  const enrollmentId = readText(request, "mfaEnrollmentId");
  const factor = timeCodes.find((candidate) => candidate.enrollmentId === enrollmentId);
  if (!factor) throw new ServiceError("INVALID_ARGUMENT", "MFA_ENROLLMENT_NOT_FOUND");
  return factor;
}

function requireStep(verification: AuthRequest, secret: string, lastUsedStep?: number): number {
  const step = findStep(secret, readText(verification, "verificationCode"), lastUsedStep);
  if (step === undefined) throw new ServiceError("INVALID_ARGUMENT", "INVALID_CODE");
  return step;
}
