import { type DocumentReference, getDocFromServer, updateDoc } from "firebase/firestore";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { Fields } from "../../core/rules/cloudValues";
import { isCustomerUpdateRequest } from "../../local-first/publicInboxReads";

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
 * Notes on buyers' answers that something was sold to them. Those that the store hasn't compared with its customers yet still
 * wait for that.
 */
export const markSoldForms = (forms: readonly DocumentReference[], changes: Fields): Promise<void> =>
  changeInboxEntries(forms, async (form, stored) => {
    if (!isCustomerUpdateRequest(stored)) await updateDoc(form, changes);
  });
