import type { DocumentData } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isRecord, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { isChangeTaken, noteTakenChange, toNotedChange } from "../../local-first/sync/changeNotes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, createSyncedMark, markRecordsRefused } from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges, requireTurn } from "../../local-first/sync/requireEarlierChanges";
import { buildChangedOrderPatch, type CustomOrderPayload } from "../customOrders/saveCustomOrder";

/** The work on something that is made to order: its step, its tasks, its date. Others change the rest of it meanwhile. */
const syncCustomOrderUpdate: OutboxHandler = async (operation, session) => {
  const payload = operation.payload as unknown as CustomOrderPayload;
  const orderId = firstText(payload.orderId, operation.entityId);
  if (!orderId || !isRecord(payload.change)) throw new Error("custom-order-sync-payload-required");
  await requireEarlierChanges(operation);
  await requireTurn(operation, orderId);

  const { preferredSyncWindows } = toFields(operation);
  const change = toNotedChange(session, operation, orderId);
  const place = ownerDoc(session.ownerUid, "orders", orderId);
  const write = (describe: typeof describePatch) =>
    awaitCloudWrite(() =>
      runCloudTransaction(place.firestore, async (transaction) => {
        const [isTaken, document] = await Promise.all([isChangeTaken(transaction, change), transaction.get(place)]);
        const stored = document.data();
        // If the order was voided, or is no longer to be made, nobody needs to know how far the work was.
        if (isTaken || !stored || isVoid(stored) || !isRecord(stored.customOrder)) return stored;
        noteTakenChange(transaction, change);
        const patch = describe(stored, payload, preferredSyncWindows);
        transaction.update(place, patch);
        return { ...stored, ...patch };
      }),
    );
  const order = await write(describePatch).catch((error) => {
    if (!isPermissionDeniedError(error)) throw error;
    return write((...given) => leaveDelivered(describePatch(...given)));
  });
  const record = { id: orderId };
  if (!order) {
    await markRecordsRefused(session, operation, [{ collection: "orders", record }], {
      reason: "remote-order-missing",
    });
    return refuse("remote-order-missing", { orderId });
  }
  await confirmRecords(session, operation, [{ collection: "orders", record, cloudFields: order }]);
  session.noteCloudChange(["orders"], "outbox-order-update");
  return { summary: { orderId, customOrder: true } };
};

export const customOrderOutboxHandlers: OutboxHandlers = { "order:update": syncCustomOrderUpdate };

function describePatch(stored: DocumentData, payload: CustomOrderPayload, preferredSyncWindows: unknown): DocumentData {
  const updatedAt = getCloudTime();
  const patch = buildChangedOrderPatch(stored, payload);
  const localFirst = {
    preferredSyncWindows,
    ...toFields(patch.customOrder.localFirst),
    ...createSyncedMark(updatedAt),
  };
  return sanitizeForCloudWrite({ ...patch, customOrder: { ...patch.customOrder, localFirst }, updatedAt });
}

/**
 * Only who may void sales opens a delivered order again: its sale could be called off then. After anybody else's wrong tap the
 * work is to be made all the same.
 */
function leaveDelivered(patch: DocumentData): DocumentData {
  const { status: _, deliveredAt, ...work } = patch;
  return deliveredAt === null ? work : patch;
}
