import type { StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import type { AuthUser } from "../state/session";

interface KnownAccount {
  user: UserRecord | null;
  stores: StoreRecord[];
  /** A question to the cloud failed: what is missing may exist. */
  hasFailed: boolean;
}

/**
 * What an account is, once the cloud was asked. A new store is offered only where the cloud itself said that there is
 * nothing: a second one in place of the first would hide a shop's whole history.
 */
type UserRecordDecision = "complete" | "repair" | "set-up" | "unknown";

export function decideUserRecord({ user, stores, hasFailed }: KnownAccount): UserRecordDecision {
  if (user && user.role !== "pending") return "complete";
  if (hasFailed) return "unknown";
  return stores.length ? "repair" : "set-up";
}

/** The record that an owner should have had: of the account's first store. */
export function buildRepairedUserRecord(
  authUser: AuthUser,
  store: StoreRecord,
  previous: UserRecord | null,
  placeholderEmail: string,
): UserRecord {
  return {
    ...previous,
    id: authUser.uid,
    uid: authUser.uid,
    email: authUser.email || placeholderEmail,
    role: "master",
    storeId: store.id,
    name: authUser.displayName || previous?.name || "Administrador",
  };
}
