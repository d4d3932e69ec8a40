import type { MissingUnits } from "../../goods/stock/missingUnits";
import { deleteLocalDbRecord } from "../../local-first/localDatabase";
import { cacheLocalSetting } from "../../local-first/localSettings";
import { readLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange, createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";

/**
 * A sale or a void that the cloud has, though not all of its stock could be moved there, or though its cart may have been
 * charged on two tills. It is kept until a person has read of it: only somebody who sees the shelf and the drawer can put
 * it right.
 */
export interface StockNote {
  /** The operation as it was sent: it names what was sold. */
  operation: OutboxOperation;
  untakenStock?: MissingUnits[];
  unreturnedStock?: MissingUnits[];
  isCartGone?: boolean;
  isCartChanged?: boolean;
}

const getStart = (storeId: string) => `stock-note:${storeId}:`;
const getKey = ({ storeId, clientMutationId }: OutboxOperation) => getStart(storeId) + clientMutationId;

/** The cloud's record says the same: for want of room on the device nothing is sent again. */
export async function keepStockNote(note: StockNote): Promise<void> {
  await cacheLocalSetting(getKey(note.operation), note).catch((error) => {
    console.warn("A change whose stock isn't settled could not be kept for a person to read:", error);
  });
}

/** For a change that went straight to the cloud, and gave back units that have no place there any more. */
export async function noteUnreturnedStock(
  change: OutboxOperationInput,
  unreturnedStock: MissingUnits[],
): Promise<void> {
  if (unreturnedStock.length > 0) await keepStockNote({ operation: createOutboxOperation(change), unreturnedStock });
}

export async function listStockNotes(storeId: string): Promise<StockNote[]> {
  const start = getStart(storeId);
  const settings = await readLocalDb(["settings"], (transaction) =>
    transaction.listBetween<{ value: StockNote }>("settings", start, `${start}\uffff`),
  );
  return settings.map(({ value }) => value);
}

export async function dismissStockNote({ operation }: StockNote): Promise<void> {
  await deleteLocalDbRecord("settings", getKey(operation));
  announceOutboxChange();
}
