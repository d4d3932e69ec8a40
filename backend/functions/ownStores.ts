import { isStoreInUse } from "../../src/core/rules/storeStatus";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";

/** Returns the caller's own account. Staff devices have none, whatever their profile may do in the store. */
export function requireOwnAccount(call: FunctionCall): { uid: string; email?: string; documents: PlainDocuments } {
  const { uid, email, provider } = call.requireCaller();
  if (provider === "anonymous") {
    throw new ServiceError("PERMISSION_DENIED", "Solo el dueño de la cuenta puede hacer esto.");
  }
  return { uid, email, documents: call.accountDocuments(uid) };
}

/** Returns the oldest other store in use, or an archived one if none is in use. Empty when there is no other store. */
export function chooseNextStoreId(account: PlainDocuments, leftStoreId: string): string {
  const others = account.list("stores").filter(([id]) => id !== leftStoreId);
  const byAge = others.sort(([, one], [, other]) =>
    readText(one, "createdAt") < readText(other, "createdAt") ? -1 : 1,
  );
  const next = byAge.find(([id, store]) => isStoreInUse({ ...store, id })) ?? byAge[0];
  return next?.[0] ?? "";
}

/** Changes the store that opens for the owner on a new device, if it was the given one. */
export function moveOwnerFrom(account: PlainDocuments, storeId: string, nextStoreId: string): void {
  for (const [id, user] of account.list("users")) {
    if (user.storeId === storeId) account.update("users", id, { storeId: nextStoreId, updatedAt: account.now });
  }
}
