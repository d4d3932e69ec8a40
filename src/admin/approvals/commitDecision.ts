import { deleteField } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { stockClient } from "../../core/backend/backendClients";
import { transactNow } from "../../core/backend/writeNow";
import type { TeamProfile } from "../../core/rules/profiles";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { createInventoryTransactionClient } from "../../inventory/stock/inventoryTransactionClient";
import type { ApprovalEffect } from "./approvalEffects";

interface DecisionKey {
  storeId: string;
  requestId: string;
  decision: "approved" | "rejected";
  administratorId: string;
}

/**
 * Applies an answer and its effects in one transaction. If the cloud's reply was lost, the same answer can be sent
 * again and counts only once. A different answer is refused, because the request is no longer open.
 */
export async function commitDecision(
  { storeId, requestId, decision, administratorId }: DecisionKey,
  { writes, returnedStock = [] }: ApprovalEffect,
): Promise<void> {
  const source = "authorization-decision";
  const transaction = createInventoryTransactionClient({
    client: stockClient,
    ownerUid: getAccountDataOwner(),
    storeId,
    profileId: administratorId,
    source,
    idempotencyKey: [source, storeId, requestId, decision, administratorId].join(":"),
  });
  for (const { collection, id, mode, data = {}, expected } of writes) {
    const place = accountDoc(collection, id);
    const options = { precondition: { fieldEquals: expected } };
    if (mode === "delete") transaction.delete(place, options);
    else transaction[mode](place, data, options);
  }
  transaction.setInventoryDeltas(returnedStock);
  await awaitCloudWrite(() => transaction.commit());
}

/** Saves a new PIN directly, because only the owner may write profiles, and no function does it. */
export function commitNewCredential(
  { id, profileId }: AuthorizationLog,
  answer: object,
  credential: Partial<TeamProfile>,
): Promise<void> {
  const request = accountDoc("authorization_logs", id);
  return transactNow(request, async (transaction) => {
    const { status } = (await transaction.get(request)).data() ?? {};
    if (status !== "pending") throw new Error("authorization-already-answered");
    // Removes the PIN that older versions stored in another field.
    transaction.update(accountDoc("profiles", profileId), { ...credential, pin: deleteField() });
    transaction.update(request, answer);
  });
}
