/*
 * Carries out the account operations: entering with a Google identity or anonymously, looking an
 * account up and deleting it. Each function takes the draft or reader of the database plus the
 * unchecked request, and returns the object for the JSON answer. The two ways in compose an
 * account and leave saving it to `openSession`, while lookup and deletion start from the account
 * behind the request's token. Refusals are thrown as `ServiceError`.
 */
import { randomBytes } from "node:crypto";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import { parseJsonRecord } from "../exchange";
import { accountUid } from "./samplePeople";
import { askForTimeCode, describeFactors } from "./secondFactor";
import { type AuthRequest, openSession, readText, requireAccount } from "./sessions";
import { dropTicketsOf } from "./tickets";
import { ACCOUNT_TABLE, type Account } from "./tokens";

export function signInWithGoogle(draft: Draft, request: AuthRequest) {
  if (request.idToken !== undefined) {
    throw new ServiceError("UNIMPLEMENTED", "OPERATION_NOT_ALLOWED : Accounts can't be linked here.");
  }
  const person = readIdentity(readText(request, "postBody"));
  const uid = accountUid(person.googleId);
  const known = draft.get<Account>(ACCOUNT_TABLE, uid);
  if (!known && request.autoCreate === false) throw new ServiceError("NOT_FOUND", "EMAIL_NOT_FOUND");

  const now = Date.now();
  // The order of the spreads decides which value wins. A stored `createdAt` replaces `now`, so the
  // first date survives, while the fresh identity replaces the stored name, email and photo.
  // `timeCodes` isn't part of the identity and carries over from `known`.
  const account: Account = { createdAt: now, lastLoginAt: now, ...known, ...person, uid, provider: "google.com" };
  return {
    providerId: account.provider,
    isNewUser: !known,
    email: account.email,
    emailVerified: account.isEmailVerified,
    displayName: account.name,
    photoUrl: account.photoUrl,
    ...(account.timeCodes?.length ? askForTimeCode(draft, account) : openSession(draft, account)),
  };
}

export function signUpAnonymously(draft: Draft, request: AuthRequest) {
  if (request.email !== undefined || request.password !== undefined) {
    throw new ServiceError("INVALID_ARGUMENT", "PASSWORD_LOGIN_DISABLED");
  }
  const now = Date.now();
  // 14 random bytes make 28 hex digits, the same length as the ids from `accountUid`.
  const uid = randomBytes(14).toString("hex");
  return openSession(draft, { uid, provider: "anonymous", createdAt: now, lastLoginAt: now });
}

export function lookUpAccount(reader: RowReader, request: AuthRequest) {
  const account = requireAccount(reader, request);
  const { uid, googleId, email, isEmailVerified, name, photoUrl, provider, createdAt, lastLoginAt } = account;
  const profile = { email, displayName: name, photoUrl };
  return {
    users: [
      {
        localId: uid,
        ...profile,
        emailVerified: isEmailVerified ?? email !== undefined,
        createdAt: String(createdAt),
        lastLoginAt: String(lastLoginAt),
        providerUserInfo: googleId ? [{ providerId: provider, rawId: googleId, ...profile }] : [],
        mfaInfo: describeFactors(account),
      },
    ],
  };
}

export function deleteAccount(draft: Draft, request: AuthRequest) {
  const { uid } = requireAccount(draft, request);
  // Ids derive from the Google id, so a person who comes back gets the same `uid`. A renewal
  // ticket left behind would then open the new account.
  dropTicketsOf(draft, uid);
  draft.delete(ACCOUNT_TABLE, uid);
  return {};
}

/** Reads who the person is, as the application passed it on from the account chooser. */
function readIdentity(
  postBody: string,
): Pick<Account, "email" | "isEmailVerified" | "name" | "photoUrl"> & { googleId: string } {
  const identity = parseIdentity(new URLSearchParams(postBody).get("id_token") ?? "");
  const googleId = readText(identity, "sub");
  const email = readText(identity, "email");
  const name = readText(identity, "name");
  // `readText` treats a value that isn't text as missing, so a numeric name is refused here too.
  if (!googleId || !email || !name) throw invalidIdentity();
  // The account chooser doesn't send this field: it stands for a Google that knows everybody.
  const isEmailVerified = identity.email_verified !== false;
  return { googleId, email, isEmailVerified, name, photoUrl: readText(identity, "picture") || undefined };
}

function parseIdentity(text: string): Record<string, unknown> {
  try {
    return parseJsonRecord(text);
  } catch {
    throw invalidIdentity();
  }
}

function invalidIdentity(): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", "INVALID_IDP_RESPONSE");
}
