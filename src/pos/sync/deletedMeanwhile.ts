import { giveUpOperation } from "../../local-first/discardOperation";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";

/** What was voided here isn't in the cloud any more. The device keeps both until somebody has read it. */
export const DELETED_MEANWHILE = "remote-missing";

/** Another device has handed the order over and taken its money. */
export const SOLD_MEANWHILE = "remote-order-sold";

export const VOIDED_COLLECTIONS = new Map<string, "sales" | "orders">([
  ["sale", "sales"],
  ["order", "orders"],
]);

/** Gives up the void, and the device's copy of what it was about. Its stock went back with the deletion. */
export async function forgetDeletedMeanwhile(operation: OutboxOperation) {
  const { storeId, entityType, entityId: id } = operation;
  await writeLocalDb(["outbox"], (transaction) => giveUpOperation(transaction, operation));
  announceOutboxChange();
  const collectionName = VOIDED_COLLECTIONS.get(entityType);
  if (collectionName) await forgetDeletedRecords(storeId, [{ collectionName, id }]);
  return collectionName;
}
