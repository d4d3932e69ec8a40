import { type DocumentReference, getDocFromServer, updateDoc } from "firebase/firestore";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import type { Fields } from "../../core/rules/cloudValues";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isCustomerUpdateRequest } from "../../local-first/publicInboxReads";
import { isChangeTaken, noteTakenChange } from "../../local-first/sync/changeNotes";

/**
 * Changes entries that buyers sent, without those that are gone: the cloud's access rules let nobody change an entry
 * that doesn't exist.
 */
export async function changeInboxEntries(
  entries: readonly DocumentReference[],
  change: (entry: DocumentReference, stored: Fields) => Promise<void>,
): Promise<void> {
  await Promise.all(
    entries.map((entry) =>
      awaitCloudWrite(async () => {
        const stored = await getDocFromServer(entry);
        if (stored.exists()) await change(entry, stored.data());
      }),
    ),
  );
}

/**
 * Deletes what a buyer has answered, once for each change. Whoever fills in the same form again does so under the same id,
 * perhaps before a device that missed the cloud's answer sends its deletion again.
 */
export function deleteEntryOnce(
  entry: DocumentReference,
  { ownerUid, storeId, clientMutationId }: Pick<OutboxOperation, "storeId" | "clientMutationId"> & { ownerUid: string },
): Promise<void> {
  const change = { ownerUid, storeId, changeId: `${clientMutationId}:${entry.id}` };
  return runCloudTransaction(entry.firestore, async (transaction) => {
    if (await isChangeTaken(transaction, change)) return;
    noteTakenChange(transaction, change);
    transaction.delete(entry);
  });
}

/**
 * Notes on buyers' answers that something was sold to them. Those that the store hasn't compared with its customers yet still
 * wait for that.
 */
export const markSoldForms = (forms: readonly DocumentReference[], changes: Fields): Promise<void> =>
  changeInboxEntries(forms, async (form, stored) => {
    if (!isCustomerUpdateRequest(stored)) await updateDoc(form, changes);
  });
