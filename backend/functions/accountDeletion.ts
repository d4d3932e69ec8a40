import { deletionWords } from "../../src/core/rules/deletionWords";
import { isStoreDeleted } from "../deletion/deletedStores";
import { beginAccountDeletion, beginStoreDeletion, finishDeletions, settleAccount } from "../deletion/deletions";
import { noteStores } from "../deletion/directoryEntry";
import { changeWhileAwaited } from "../deletion/rowsInPieces";
import { ServiceError } from "../errors";
import type { FunctionCall, FunctionGroup, RunStep } from "../functionCall";
import { readText, requireConfirmation } from "../plainData";
import { chooseNextStoreId, moveOwnerFrom, requireOwnAccount } from "./ownStores";

/**
 * Deletes what an owner no longer wants: a store, or all data of the account. It is closed at once and then deleted
 * piece by piece. By the time the answer says "completed", its owner finds nothing of it any more. A request whose
 * answer was lost, or that was interrupted or took too long, can be made again.
 */
export const accountDeletionFunctions: FunctionGroup = {
  deleteOwnStoreData: {
    async inSteps(request, step) {
      const storeId = readText(request, "storeId");
      await finish(step, (call) => {
        const { uid, documents } = requireOwnAccount(call);
        requireConfirmation(request, deletionWords.store);
        const place = { ownerUid: uid, storeId };
        if (isStoreDeleted(call.draft, place)) return;
        if (!storeId || !documents.get("stores", storeId)) {
          throw new ServiceError("NOT_FOUND", "Esta tienda no existe en tu cuenta.");
        }
        const nextStoreId = chooseNextStoreId(documents, storeId);
        beginStoreDeletion(call.draft, place);
        moveOwnerFrom(documents, storeId, nextStoreId);
        noteStores(call.draft, uid, nextStoreId);
      });
      const nextStoreId = await step((call) => chooseNextStoreId(requireOwnAccount(call).documents, storeId));
      return { status: "completed", nextStoreId };
    },
  },

  /** Deletes all data of the account. The person can sign in again and start over. */
  deleteOwnAccountData: {
    async inSteps(request, step) {
      await finish(step, (call) => {
        const { uid, email } = requireOwnAccount(call);
        requireConfirmation(request, deletionWords.account);
        // A repeated request must not delete what the person has begun since.
        call.once(uid, readText(request, "requestId"), () => {
          beginAccountDeletion(call.draft, uid, email);
          noteStores(call.draft, uid, "", { catalogVerificationStatus: "account_deleted" });
          return { startedAt: call.now };
        });
      });
      return { status: "completed" };
    },
  },
};

async function finish(step: RunStep, begin: (call: FunctionCall) => void): Promise<void> {
  const { uid, bucket } = await step((call) => ({ uid: call.requireCaller().uid, bucket: call.bucket }));
  const change = changeWhileAwaited(step, "store_deletion_in_progress");
  await settleAccount(change, uid, bucket);
  await step(begin);
  await finishDeletions(change, uid, bucket);
}
