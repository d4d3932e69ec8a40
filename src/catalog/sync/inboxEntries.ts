import { type DocumentReference, getDocFromServer } from "firebase/firestore";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";

/**
 * For what buyers sent, and may have deleted since. Nobody may change an entry that is gone: to the cloud's access rules
 * it is nobody's.
 */
export async function changeInboxEntries(
  entries: readonly DocumentReference[],
  change: (entry: DocumentReference) => Promise<void>,
): Promise<void> {
  await Promise.all(
    entries.map((entry) =>
      awaitCloudWrite(async () => {
        if ((await getDocFromServer(entry)).exists()) await change(entry);
      }),
    ),
  );
}
