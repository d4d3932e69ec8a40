import { type DocumentReference, getDocFromServer } from "firebase/firestore";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { Fields } from "../../core/rules/cloudValues";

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
