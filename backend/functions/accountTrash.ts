import { deletionWords } from "../../src/core/rules/deletionWords";
import { beginReturn } from "../deletion/accountReturns";
import { type AccountTrash, findTrash, getTrashEnd, TRASH_TABLE } from "../deletion/accountTrash";
import { countUsage, describeUsage, hasRealUsage } from "../deletion/accountUsage";
import { beginAccountDeletion, finishDeletions, isDeletionUnfinished, settleAccount } from "../deletion/deletions";
import { noteStores } from "../deletion/directoryEntry";
import { changeBy, changeWhileAwaited } from "../deletion/rowsInPieces";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import { isValidName } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText, requireConfirmation } from "../plainData";
import { accountTable } from "../plainDocuments";
import { requireMaker } from "../rights/makers";

/** The most backups that are listed. Far fewer accounts are deleted within the 45 days for which a backup is kept. */
const MOST_ENTRIES = 300;

/** Lets Quorvi's own people delete a client's account and restore one. Nobody else can use these functions. */
export const accountTrashFunctions: FunctionGroup = {
  developerInspectAccountDeletion: {
    async inSteps(request, step) {
      const ownerUid = await step((call) => requireClient(request, call));
      return countUsage(changeBy(step), ownerUid);
    },
  },

  /**
   * Deletes a client's account. If it has sales or money movements, the caller has to confirm that they know, so that
   * nothing that came in since the inspection is deleted unseen.
   */
  developerDeleteAccountData: {
    async inSteps(request, step) {
      const change = changeWhileAwaited(step, "store_deletion_in_progress");
      const { ownerUid, bucket } = await step((call) => {
        requireMaker(call);
        requireConfirmation(request, deletionWords.clientAccount);
        return { ownerUid: requireClient(request, call), bucket: call.bucket };
      });
      await settleAccount(change, ownerUid, bucket);
      await step((call) =>
        call.once(ownerUid, readText(request, "requestId"), () => {
          if (request.acknowledgeUsage !== true && hasRealUsage(call.draft, ownerUid)) {
            throw refuse("La cuenta ya tiene ventas o movimientos.", "account_usage_not_acknowledged");
          }
          beginAccountDeletion(call.draft, ownerUid);
          noteStores(call.draft, ownerUid, "", { catalogVerificationStatus: "account_deleted" });
          return { startedAt: call.now };
        }),
      );
      await finishDeletions(change, ownerUid, bucket);
      return { status: "completed" };
    },
  },

  developerListAccountTrash(_request, call) {
    requireMaker(call);
    const page = { limit: MOST_ENTRIES, newestBy: "deletedAt" };
    const entries = call.draft.findPage<AccountTrash>(TRASH_TABLE, {}, page);
    return { items: entries.map(([id, trash]) => describeTrash(id, trash, call.now)) };
  },

  /**
   * Restores an account from its backup. What the account has by now goes into a backup of its own first, and only if
   * the caller has agreed to that.
   */
  developerRestoreAccountTrash: {
    async inSteps(request, step) {
      const change = changeWhileAwaited(step, "account_restoration_in_progress");
      const trashId = readText(request, "trashId");
      const { ownerUid, bucket } = await step((call) => {
        requireMaker(call);
        return { ownerUid: requireTrash(call.draft, trashId).ownerUid, bucket: call.bucket };
      });
      await settleAccount(change, ownerUid, bucket);
      const currentStoreCount = await step(({ draft }) => {
        // Another request, or an earlier one that was interrupted, has just finished the restoration.
        if (!findTrash(draft, trashId)) return 0;
        const stores = draft.find(accountTable(ownerUid, "stores"), {}).length;
        if (stores > 0 && request.overwrite !== true) return stores;
        if (stores > 0) beginAccountDeletion(draft, ownerUid);
        beginReturn(draft, trashId);
        return 0;
      });
      if (currentStoreCount > 0) return { status: "conflict", conflict: { currentStoreCount } };
      await settleAccount(change, ownerUid, bucket);
      return { status: "restored" };
    },
  },
};

/** Returns the account that one of Quorvi's own people names. It has to exist now, or to have existed. */
function requireClient(request: PlainRecord, call: FunctionCall): string {
  requireMaker(call);
  const ownerUid = readText(request, "ownerUid");
  const isKnown =
    isValidName(ownerUid) &&
    (call.rootDocuments.get("developer_clients", ownerUid) !== undefined ||
      isDeletionUnfinished(call.draft, ownerUid) ||
      ["stores", "users"].some((name) => call.draft.find(accountTable(ownerUid, name), {}).length > 0));
  if (isKnown) return ownerUid;
  throw new ServiceError("NOT_FOUND", "Esta cuenta no existe.");
}

function requireTrash(draft: Draft, trashId: string): AccountTrash {
  const trash = findTrash(draft, trashId);
  if (!trash) throw new ServiceError("NOT_FOUND", "Este respaldo ya no existe.", { reason: "account_trash_missing" });
  if (trash.isReturning || getTrashEnd(trash) > draft.now) return trash;
  throw refuse("Este respaldo ya venció.", "account_trash_expired");
}

const refuse = (message: string, reason: string) => new ServiceError("FAILED_PRECONDITION", message, { reason });

function describeTrash(id: string, trash: AccountTrash, now: string): PlainRecord {
  const { ownerUid, accountName, accountEmail } = trash;
  const { records, files, stores } = trash.counts;
  const expiresAt = getTrashEnd(trash);
  return {
    id,
    ownerUid,
    accountName,
    accountEmail,
    storeCount: stores,
    recordCount: records,
    storageFileCount: files,
    usage: describeUsage(trash.counts),
    expiresAt,
    expired: expiresAt <= now,
  };
}
