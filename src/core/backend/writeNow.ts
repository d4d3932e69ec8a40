import {
  type DocumentData,
  type DocumentReference,
  runTransaction,
  type Transaction,
  type UpdateData,
} from "firebase/firestore";
import { awaitCloudWrite } from "./awaitedWrites";

/**
 * Writes that the cloud takes or refuses while the person waits. The SDK keeps a plain one that finds no way, and sends it
 * once there is a network again: a PIN of which somebody heard that it wasn't saved would change minutes later.
 */
export const setNow = (place: DocumentReference, record: DocumentData) =>
  commitNow(place, (transaction) => transaction.set(place, record));

export const updateNow = (place: DocumentReference, change: UpdateData<DocumentData>) =>
  commitNow(place, (transaction) => transaction.update(place, change));

/** The cloud takes some hundreds in one request: of a year of sales, one by one, a slow line would take hours. */
export const DELETIONS_AT_ONCE = 200;

/** Deletes all of these documents, or none. */
export const deleteNow = async (...places: DocumentReference[]): Promise<void> => {
  const [first] = places;
  if (first) await commitNow(first, (transaction) => places.map((place) => transaction.delete(place)));
};

const commitNow = (place: DocumentReference, write: (transaction: Transaction) => unknown): Promise<void> =>
  transactNow(place, async (transaction) => {
    write(transaction);
  });

/**
 * Changes documents depending on what the cloud holds at that moment, all of them or none. The document given may be
 * any one of them.
 */
export function transactNow<Result>(
  { firestore }: DocumentReference,
  run: (transaction: Transaction) => Promise<Result>,
): Promise<Result> {
  return awaitCloudWrite(() => runTransaction(firestore, run, { maxAttempts: 1 }));
}
