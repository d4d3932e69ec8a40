import type { RowReader } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";

export const ACCOUNT_TABLE = "accounts";
export const TOKEN_LIFETIME_SECONDS = 3600;

export interface Account {
  uid: string;
  /** The person's id at Google. Anonymous accounts have none. */
  googleId?: string;
  email?: string;
  /** True when Google has made sure that the address is theirs. */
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

/** The person who makes a request, according to the request's token. */
export type Caller = Pick<Account, "uid" | "email" | "isEmailVerified" | "name" | "provider">;

/** The project's name in the tokens. The backend itself serves any project. */
export const PROJECT_ID = "quorvi-local";

/**
 * Creates a token without a signature. It needs none, since this server only answers on this machine or on the network
 * that its user chose.
 */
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

/**
 * Returns the account that a token stands for. Undefined when the token has expired or the account no longer exists.
 */
export function findTokenAccount(reader: RowReader, token: string): Account | undefined {
  const claims = decodeClaims(token);
  if (typeof claims?.sub !== "string" || typeof claims.exp !== "number") return undefined;
  return claims.exp * 1000 < Date.now() ? undefined : reader.get<Account>(ACCOUNT_TABLE, claims.sub);
}

/**
 * Returns the caller behind an `Authorization` header. Undefined without a header, refused when its session has ended.
 */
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
