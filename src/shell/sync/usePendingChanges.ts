import { useEffect, useState } from "react";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { listStockNotes, type StockNote } from "../../pos/sync/stockNotes";
import { watchOutbox } from "./watchOutbox";

interface PendingChanges {
  /** What needs a person first, then the oldest. Not all of a long queue. */
  operations: OutboxOperation[];
  total: number;
  /** In the cloud already, but without all of their stock. */
  stockNotes: StockNote[];
}

const SHOWN_CHANGES = 50;

/** Null until they are read, and "unreadable" where the device doesn't give them. */
export function usePendingChanges(storeId: string): PendingChanges | "unreadable" | null {
  const [changes, setChanges] = useState<PendingChanges | "unreadable" | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const stop = watchOutbox(async () => {
      const read = await readPendingChanges(storeId).catch(() => "unreadable" as const);
      if (isCurrent) setChanges(read);
    });
    return () => {
      isCurrent = false;
      stop();
    };
  }, [storeId]);
  return changes;
}

async function readPendingChanges(storeId: string): Promise<PendingChanges> {
  const queue = await listQueuedChanges(storeId);
  const urgency = { conflict: 0, failed: 1, syncing: 2, pending: 2 };
  const shown = queue.toSorted((one, other) => urgency[one.status] - urgency[other.status]).slice(0, SHOWN_CHANGES);
  const operations = await readOutboxOperations(shown.map(({ clientMutationId }) => clientMutationId));
  const stockNotes = await listStockNotes(storeId);
  return { operations, total: queue.length, stockNotes };
}
