import {
  type DocumentReference,
  type DocumentSnapshot,
  type Firestore,
  runTransaction,
  type Transaction,
} from "firebase/firestore";
import { toFields } from "../rules/cloudValues";

const PASSING_FAILURES = ["aborted", "failed-precondition", "already-exists", "unavailable"];
const MOST_ATTEMPTS = 5;
/** For reads: with the pauses, they wait some ten seconds for a better line, as the SDK's own do. */
const MOST_READ_ATTEMPTS = 15;
const LONGEST_PAUSE_MS = 1_500;

/** Whether it is worth trying again: another device came in between, or the line broke for a moment. */
export const isPassingFailure = (error: unknown): boolean => PASSING_FAILURES.includes(String(toFields(error).code));

/**
 * Every transaction that is to be tried again goes through here, and not through the SDK's own attempts. Each hour the
 * session is renewed, and where a bad line stops that, the SDK takes the failure for a fault of its own before it tries
 * again: the transaction would never end, and no question be answered until the application is started anew.
 */
export async function runCloudTransaction<Result>(
  firestore: Firestore,
  run: (transaction: Transaction) => Promise<Result>,
  mostAttempts = MOST_ATTEMPTS,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await runTransaction(firestore, run, { maxAttempts: 1 });
    } catch (error) {
      if (!isPassingFailure(error) || attempt === mostAttempts) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, Math.random() * LONGEST_PAUSE_MS));
  }
}

/**
 * Reads a document as it is in the cloud right now. While something on this device follows the document, the SDK's
 * `getDocFromServer` doesn't ask, but gives what was last heard. Just after a change, that is the state before it.
 */
export const readPresentDoc = (place: DocumentReference): Promise<DocumentSnapshot> =>
  runCloudTransaction(place.firestore, (transaction) => transaction.get(place), MOST_READ_ATTEMPTS);
