import type { Transaction } from "firebase/firestore";
import { isChangeTaken, noteTakenChange } from "../../../local-first/sync/changeNotes";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { listMovementIds, type WaitingChange } from "./waitingChanges";

interface TakenChanges {
  /** What the device knows of the debt, with what the cloud has taken of it without being heard. */
  known: WaitingChange;
  /**
   * True if the cloud has had all that this version could bring: whatever it lacks was deleted since. What comes back from a
   * backup isn't meant.
   */
  isAllTaken: boolean;
  /** Notes what it takes now. Call it after all reading. */
  note(): void;
}

/** Asks the cloud which of a debt's unconfirmed movements and conditions it has taken before. */
export async function readTakenChanges(
  transaction: Transaction,
  ownerUid: string,
  { record, known }: { record: FinanceDebtRecord; known: WaitingChange },
): Promise<TakenChanges> {
  const { id, storeId, revisionId } = record;
  const { movementIds: confirmedIds = [], revisionId: confirmedRevisionId } = known.confirmed ?? {};
  const movementIds = listMovementIds(record).filter((movementId) => !confirmedIds.includes(movementId));
  const sent = revisionId === confirmedRevisionId ? movementIds : [...movementIds, revisionId];
  // A debt that was imported from a file has movements with the same ids as its original.
  const describe = (part: string) => ({ ownerUid, storeId, changeId: `${id}/${part}` });
  const answers = await Promise.all(sent.map((part) => isChangeTaken(transaction, describe(part))));
  const taken = sent.filter((_, place) => answers[place]);
  const learned = {
    ...known.confirmed,
    movementIds: [...confirmedIds, ...taken],
    revisionId: taken.includes(revisionId) ? revisionId : (confirmedRevisionId ?? ""),
  };
  return {
    known: taken.length > 0 ? { ...known, confirmed: learned } : known,
    isAllTaken: !known.isRestored && taken.length > 0 && taken.length === sent.length,
    note() {
      for (const part of sent) if (!taken.includes(part)) noteTakenChange(transaction, describe(part));
    },
  };
}
