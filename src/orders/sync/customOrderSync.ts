import { updateDoc } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { isRecord, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OutboxHandler, OutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, createSyncedMark } from "../../local-first/sync/recordOutcome";
import { readNewestValues } from "../../local-first/sync/recordUpsert";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";

/** The work on something that is made to order: its status, its tasks, its date. The order itself has to be there. */
const syncCustomOrderUpdate: OutboxHandler = async (operation, session) => {
  const { payload, entityId } = operation;
  const orderId = firstText(payload.orderId, entityId);
  if (!orderId || !isRecord(payload.customOrder)) throw new Error("custom-order-sync-payload-required");
  await requireEarlierChanges(operation);

  const newest = await readNewestValues("orders", { id: orderId, customOrder: payload.customOrder });
  const updatedAt = getCloudTime();
  const localFirst = { ...toFields(newest.customOrder.localFirst), ...createSyncedMark(updatedAt) };
  const changes = sanitizeForCloudWrite({ customOrder: { ...newest.customOrder, localFirst }, updatedAt });
  await awaitCloudWrite(() => updateDoc(ownerDoc(session.ownerUid, "orders", orderId), changes));
  await confirmRecords(session, operation, [{ collection: "orders", record: { id: orderId }, cloudFields: changes }]);
  session.noteCloudChange(["orders"], "outbox-order-update");
  return { summary: { orderId, customOrder: true } };
};

export const customOrderOutboxHandlers: OutboxHandlers = { "order:update": syncCustomOrderUpdate };
