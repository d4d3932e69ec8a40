import type { RowReader } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";

export const ACCOUNT_TABLE = "accounts";
export const TOKEN_LIFETIME_SECONDS = 3600;

export interface Account {
  uid: string;
  /** How Google knows the person; an anonymous account has none. */
  googleId?: string;
  email?: string;
  /** Google has seen that the address is theirs. */
  isEmailVerified?: boolean;
  name?: string;
  photoUrl?: string;
  provider: "google.com" | "anonymous";
  createdAt: number;
  lastLoginAt: number;
  timeCodes?: TimeCodeFactor[];
}

/** An authenticator application that shows the codes for the account's second step. */
export interface TimeCodeFactor {
  enrollmentId: string;
  displayName?: string;
  secret: string;
  enrolledAt: string;
  /** The time step of the last accepted code. No code up to it is accepted again. */
  lastUsedStep: number;
}

/** Who makes a request, as its token says. */
export type Caller = Pick<Account, "uid" | "email" | "isEmailVerified" | "name" | "provider">;

/** The name of the project that tokens are made out to; the backend itself serves any. */
export const PROJECT_ID = "quorvi-local";

/** An unsigned token: this server answers only on this machine or the network that its user chose. */
export function createIdToken(account: Account): string {
  const now = Math.floor(Date.now() / 1000);
  const { uid, email, isEmailVerified = true, name, photoUrl, provider, lastLoginAt } = account;
  return [
    encodePart({ alg: "none", typ: "JWT" }),
    encodePart({
      iss: `https://securetoken.google.com/${PROJECT_ID}`,
      aud: PROJECT_ID,
      sub: uid,
      user_id: uid,
      iat: now,
      exp: now + TOKEN_LIFETIME_SECONDS,
      auth_time: Math.floor(lastLoginAt / 1000),
      ...(email ? { email, email_verified: isEmailVerified } : {}),
      ...(name ? { name } : {}),
      ...(photoUrl ? { picture: photoUrl } : {}),
      firebase: { sign_in_provider: provider, identities: email ? { email: [email] } : {} },
    }),
    "",
  ].join(".");
}

/** The account that a token stands for; undefined when the token or the account has ended. */
export function findTokenAccount(reader: RowReader, token: string): Account | undefined {
  const claims = decodeClaims(token);
  if (typeof claims?.sub !== "string" || typeof claims.exp !== "number") return undefined;
  return claims.exp * 1000 < Date.now() ? undefined : reader.get<Account>(ACCOUNT_TABLE, claims.sub);
}

/** The caller behind an `Authorization` header; undefined without one, refused when it no longer holds. */
export function readCaller(reader: RowReader, authorization: string | undefined): Caller | undefined {
  if (!authorization) return undefined;
  const account = findTokenAccount(reader, authorization.replace(/^(Bearer|Firebase) /, ""));
  if (!account) throw new ServiceError("UNAUTHENTICATED", "The session has ended. Sign in again.");
  const { uid, email, isEmailVerified, name, provider } = account;
  return { uid, email, isEmailVerified, name, provider };
}

function encodePart(part: object): string {
  return Buffer.from(JSON.stringify(part)).toString("base64url");
}

function decodeClaims(token: string): Record<string, unknown> | undefined {
  try {
    const claims: unknown = JSON.parse(Buffer.from(token.split(".")[1] ?? "", "base64url").toString("utf8"));
    return isRecord(claims) ? claims : undefined;
  } catch {
    return undefined;
  }
}
