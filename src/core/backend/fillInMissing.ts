import type { DocumentData, DocumentReference } from "firebase/firestore";
import { runCloudTransaction } from "./cloudTransaction";
import { runNonCriticalWrite } from "./nonCriticalWrites";

/**
 * Gives a record from an older version what later ones rely on. What is missing on this device may have been chosen elsewhere
 * since it last heard of it: the cloud's record decides.
 */
export function fillInMissing(
  label: string,
  place: DocumentReference,
  findMissing: (stored: DocumentData | undefined) => object | undefined,
): void {
  runNonCriticalWrite(label, () =>
    runCloudTransaction(place.firestore, async (transaction) => {
      const missing = findMissing((await transaction.get(place)).data());
      if (missing) transaction.set(place, missing, { merge: true });
    }),
  );
}
