/*
 * Shows the stock notes of one store and lets a person acknowledge each. The hook reads the list
 * again whenever the outbox watcher calls, so the component keeps no copy to correct after a note
 * is dismissed. With no notes it draws nothing at all.
 */
import { CircleAlert } from "lucide-react";
import { useEffect, useState } from "react";
import { getOutboxOperationTitle } from "../../local-first/sync-center/operationTitle";
import { dismissStockNote, listStockNotes, type StockNote } from "../../pos/sync/stockNotes";
import { RemedyButton } from "./ChangeRemedies";
import { explainStockNote } from "./changeReasons";
import { watchOutbox } from "./watchOutbox";

/** Sales and voids that are in the cloud, and whose stock somebody has to put right on the shelf. Mostly nothing. */
export function StockNotes({ storeId }: { storeId: string }) {
  const notes = useStockNotes(storeId);
  if (notes.length === 0) return null;
  return (
    <ul aria-label="Stock por revisar" className="flex flex-col divide-y divide-line">
      {notes.map((note) => (
        <li key={note.operation.clientMutationId} className="flex gap-3 py-3">
          <CircleAlert size={18} aria-hidden className="mt-0.5 shrink-0 text-warn" />
          <div className="min-w-0 flex-1">
            <p className="font-semibold">{getOutboxOperationTitle(note.operation)}</p>
            {explainStockNote(note).map((reason) => (
              <p key={reason} className="text-small">
                {reason}
              </p>
            ))}
            <div className="mt-2">
              <RemedyButton onClick={() => dismissStockNote(note)}>Entendido</RemedyButton>
            </div>
          </div>
        </li>
      ))}
    </ul>
  );
}

function useStockNotes(storeId: string): StockNote[] {
  const [notes, setNotes] = useState<StockNote[]>([]);
  useEffect(() => {
    // A read started for one store can end after the store has changed or the component is gone.
    // The flag belongs to this run of the effect, so a late answer is dropped instead of being
    // shown under the next store.
    let isCurrent = true;
    const stop = watchOutbox(async () => {
      // A failed read counts as an empty list, which hides the notes until a later read succeeds.
      const read = await listStockNotes(storeId).catch(() => []);
      if (isCurrent) setNotes(read);
    });
    return () => {
      isCurrent = false;
      stop();
    };
  }, [storeId]);
  return notes;
}
