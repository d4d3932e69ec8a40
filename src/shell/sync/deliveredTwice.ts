import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { type Fields, isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { DELIVERED_MESSAGE } from "../../orders/flow/orderRefusals";
import { describeSoldBefore } from "../../orders/flow/soldBefore";
import { isDelivered, SOLD_BY_ANOTHER_DELIVERY } from "../../orders/sync/orderDeliverySync";
import { takeOverFromCloud } from "../../pos/sync/overtakenOrders";
import { UNTIL_READ } from "../../ui/feedback/notification";
import { readRefusedStock } from "../loading/refusedStock";
import { showNotification } from "../services/notices";
import { dropRows, showDeviceRows } from "../state/collections";
import { getAccountEpoch } from "../state/resetAccount";

/**
 * An order that was handed over on two devices is sold once: where the cloud had it delivered already, this device's sale
 * goes, and nobody is asked. Whoever took the money here hears that a colleague has sold it. Gives how many there were.
 */
export async function settleDeliveredTwice(storeId: string): Promise<number> {
  const refused = (await listQueuedChanges(storeId)).filter(
    ({ status, entityType, operationType }) =>
      status === "conflict" && entityType === "order" && operationType === "deliver",
  );
  let settled = 0;
  for (const operation of await readOutboxOperations(refused.map(({ clientMutationId }) => clientMutationId))) {
    const delivered = await findDelivered(operation);
    if (!delivered || !(await takeOverOrder(operation))) continue;
    settled++;
    const text = describeSoldBefore(delivered, toFields(operation.payload.appliedSale), operation.profileId);
    if (text) showNotification(text, "warning", UNTIL_READ);
    else showNotification(DELIVERED_MESSAGE);
  }
  return settled;
}

/**
 * The order as the cloud has it. Undefined where the same refusal is for one that has another sale and still has to be handed
 * over, or whose delivery was a mistake: its sale is void, and this device may have the one that counts. A person looks at those.
 */
async function findDelivered({ lastError, entityId }: OutboxOperation): Promise<Fields | undefined> {
  if (lastError !== SOLD_BY_ANOTHER_DELIVERY) return undefined;
  const cloud = new CloudCopies(getAccountDataOwner());
  const order = await cloud.get("orders", entityId).catch(() => undefined);
  if (!order || !isDelivered(order) || !isValidDocumentId(order.saleId)) return undefined;
  const sale = await cloud.get("sales", order.saleId).catch(() => undefined);
  return sale && !isVoid(sale) ? order : undefined;
}

/** Shows the cloud's order, or its deletion, in place of what this device did with it. False if the cloud didn't answer. */
export async function takeOverOrder(operation: OutboxOperation): Promise<boolean> {
  const ownerUid = getAccountDataOwner();
  const epoch = getAccountEpoch();
  // The stock comes first, since the list of refused changes says which products are concerned.
  const takenOver = await readRefusedStock(operation.storeId)
    .then(() => takeOverFromCloud(operation, ownerUid))
    .catch(() => null);
  for (const { collection, id, record } of epoch === getAccountEpoch() ? (takenOver ?? []) : []) {
    if (record) showDeviceRows(collection, [record]);
    else dropRows(collection, operation.storeId, [id]);
  }
  return takenOver !== null;
}
