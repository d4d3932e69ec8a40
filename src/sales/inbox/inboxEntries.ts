import { type DocumentReference, getDocFromServer } from "firebase/firestore";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { Fields } from "../../core/rules/cloudValues";

/**
 * For what buyers sent, and may have deleted since. Nobody may change an entry that is gone: to the cloud's access rules
 * it is nobody's.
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
