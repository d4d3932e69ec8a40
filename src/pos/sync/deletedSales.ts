import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { wasEnteredBy } from "../../core/rules/closedBooks";
import type { Fields } from "../../core/rules/cloudValues";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { CloudCopies } from "../../local-first/sync/cloudCopies";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { isStockRefusal } from "./cloudStock";
import { dateEarlierReturn } from "./cloudVoid";
import { isDeletionLog, isVoidLog, listLogsOfSale } from "./goneSales";
import { CLOSED_MEANWHILE, DELETED_MEANWHILE } from "./voidRefusals";

/*
 * A sale was voided without a network, and the cloud doesn't have it any more:
 *
 *   its year was closed    the sale went with its year, as one that counts: its units come back now
 *   somebody deleted it    its units came back with that, hours after they lay on the shelf again
 *   it was voided before   nothing is left to be done
 */

interface VoidedSale {
  /** The sale as the device has it. */
  record: Fields & { id: string };
  inventoryPlan: readonly InventoryPlanEntry[];
  /** Returns the sale's units. */
  repeatVoid: () => Promise<unknown>;
}

/** Settles the void of a deleted sale, and returns the message for the person. */
export async function settleVoidOfDeleted(
  operation: OutboxOperation,
  session: SyncSession,
  { record, inventoryPlan, repeatVoid }: VoidedSale,
  cloud: CloudCopies,
): Promise<string> {
  const logs = await listLogsOfSale(session.ownerUid, operation.storeId, record.id);
  const store = await cloud.get("stores", operation.storeId);
  const isOfClosedYear = wasEnteredBy(record, store?.financesClosedAt);
  const voidLog = logs.find(isVoidLog);
  // The last attempt succeeded, and only its answer was lost.
  if (voidLog) return isOfClosedYear && isOwn(voidLog, operation) ? CLOSED_MEANWHILE : DELETED_MEANWHILE;
  const deletion = logs.find(isDeletionLog);
  if (deletion) {
    await noteEarlierReturn(operation, session, { inventoryPlan, returnedAt: deletion.approvedAt }, cloud);
    return DELETED_MEANWHILE;
  }
  if (!isOfClosedYear) return DELETED_MEANWHILE;
  await repeatVoid();
  return CLOSED_MEANWHILE;
}

/**
 * The administrators agreed to delete a sale that somebody had voided before: whoever has counted the shelf in between has
 * seen its units there.
 */
export async function noteEarlierReturn(...earlier: Parameters<typeof dateEarlierReturn>): Promise<void> {
  try {
    await dateEarlierReturn(...earlier);
  } catch (error) {
    // Since when they were there matters less than that they are.
    if (!isStockRefusal(error) && !isPermissionDeniedError(error)) throw error;
  }
}

const isOwn = ({ clientMutationId }: Fields, operation: OutboxOperation) =>
  clientMutationId === operation.clientMutationId;
