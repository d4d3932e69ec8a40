import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { findTicket, issueTicket } from "./tickets";
import {
  ACCOUNT_TABLE,
  type Account,
  createIdToken,
  findTokenAccount,
  PROJECT_ID,
  TOKEN_LIFETIME_SECONDS,
} from "./tokens";

/** What a client sent, which isn't checked yet. */
export type AuthRequest = Record<string, unknown>;

const EXPIRES_IN = String(TOKEN_LIFETIME_SECONDS);

/** Saves the account with the time of this sign-in, and returns the tokens for its client. */
export function openSession(draft: Draft, account: Account) {
  const signedIn = { ...account, lastLoginAt: Date.now() };
  draft.set(ACCOUNT_TABLE, account.uid, signedIn);
  return {
    localId: account.uid,
    idToken: createIdToken(signedIn),
    refreshToken: issueTicket(draft, { uid: account.uid, purpose: "renewal" }),
    expiresIn: EXPIRES_IN,
  };
}

/** Renews a session. This is the only answer that isn't in camel case, since it follows OAuth. */
export function renewSession(reader: RowReader, request: AuthRequest) {
  const refreshToken = readText(request, "refresh_token");
  const ticket = findTicket(reader, "renewal", refreshToken);
  const account = ticket && reader.get<Account>(ACCOUNT_TABLE, ticket.uid);
  if (!account) throw sessionEnded();
  const idToken = createIdToken(account);
  return {
    access_token: idToken,
    id_token: idToken,
    refresh_token: refreshToken,
    expires_in: EXPIRES_IN,
    token_type: "Bearer",
    user_id: account.uid,
    project_id: PROJECT_ID,
  };
}

export function requireAccount(reader: RowReader, request: AuthRequest): Account {
  const account = findTokenAccount(reader, readText(request, "idToken"));
  if (!account) throw sessionEnded();
  return account;
}

export function readText(request: AuthRequest, name: string): string {
  const value = request[name];
  return typeof value === "string" ? value : "";
}

export function readRecord(request: AuthRequest, name: string): AuthRequest {
  const value = request[name];
  return isRecord(value) ? value : {};
}

/** With this error code, the SDK signs its user out. */
function sessionEnded(): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", "TOKEN_EXPIRED");
}
