import { type DocumentReference, updateDoc } from "firebase/firestore";
import { publicCatalogOrderDoc, publicCustomerFormDoc } from "../../core/backend/accountPaths";
import { catalogClient } from "../../core/backend/backendClients";
import { type Fields, listDocumentIds, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { isOpenBuyerOrder } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandlerResult, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import { buildStoreCancellationPatch, PUT_ASIDE } from "./catalogInbox";
import { changeInboxEntries, deleteEntryOnce, markSoldForms } from "./inboxEntries";

/** What becomes of the goods that the catalog holds back for a buyer. */
const ACTIONS = new Map<unknown, "consume" | "cancel">([
  ["public-catalog-inbox-consume", "consume"],
  ["public-catalog-inbox-delete", "cancel"],
]);

/** Orders and answers from the public catalog that the store has sold or turned down, here and for their buyers. */
export async function closeCatalogInbox(
  operation: Pick<OutboxOperation, "payload" | "storeId" | "userId" | "clientMutationId">,
): Promise<OutboxHandlerResult> {
  const { payload, storeId, clientMutationId } = operation;
  const action = ACTIONS.get(payload.kind);
  if (!action) return refuse("public-catalog-inbox-delete-kind-invalid");
  const orderIds = listDocumentIds(payload.orderIds);
  const publicFormIds = listDocumentIds(payload.publicFormIds);
  const reservedOrderIds = listDocumentIds(payload.reservedOrderIds);
  const ownerUid = firstText(payload.ownerUid, operation.userId);
  const needsOwner = action === "cancel" || reservedOrderIds.length > 0;
  if (orderIds.length === 0 || (needsOwner && !ownerUid)) {
    return refuse("public-catalog-inbox-delete-payload-invalid", { orderCount: orderIds.length });
  }

  const transferSessionIds = action === "cancel" ? listDocumentIds(payload.transferSessionIds) : [];
  await Promise.all([
    ...transferSessionIds.map((sessionId) => rejectTransfer({ ownerUid, storeId, sessionId })),
    ...reservedOrderIds.map((orderId) => catalogClient.resolveOrderReservation({ ownerUid, storeId, orderId, action })),
  ]);
  const close = action === "consume" ? consumeEntries : cancelEntries;
  const deleteOnce = (entry: DocumentReference) => deleteEntryOnce(entry, { ownerUid, storeId, clientMutationId });
  await close(payload, { orderIds, forms: publicFormIds.map(publicCustomerFormDoc), deleteOnce });
  const summary = { orderCount: orderIds.length, publicFormCount: publicFormIds.length };
  return { summary: action === "consume" ? { ...summary, consumed: true } : summary };
}

/** Turns a transfer down. If somebody has confirmed it on another device, the order is sold, and stays so. */
async function rejectTransfer(transfer: { ownerUid: string; storeId: string; sessionId: string }): Promise<void> {
  try {
    await catalogClient.rejectTransfer(transfer);
  } catch (error) {
    if (toFields(error).code !== "functions/failed-precondition") throw error;
  }
}

export const catalogOutboxHandlers: OutboxHandlers = {
  "order:delete": (operation, { ownerUid }) =>
    closeCatalogInbox({ ...operation, userId: firstText(operation.userId, ownerUid) }),
};

interface ClosedEntries {
  orderIds: string[];
  forms: DocumentReference[];
  /** For entries that only hold a buyer's answers. */
  deleteOnce(entry: DocumentReference): Promise<void>;
}

async function consumeEntries(payload: Fields, { orderIds, forms, deleteOnce }: ClosedEntries): Promise<void> {
  if (payload.savedCartId) return putEntriesAside(payload, orderIds);
  const { processedAt, processedBy, orderNumber, linkedCustomerId, quorviOrderId, quorviSaleId } = payload;
  const now = new Date().toISOString();
  const links = Object.entries({ linkedCustomerId, quorviOrderId, quorviSaleId }).filter(([, id]) => id);
  const changes = sanitizeForCloudWrite({
    status: "processed",
    processedAt: processedAt || now,
    // Other devices follow the entries that changed last, and an old order has to be among them.
    updatedAt: now,
    processedBy,
    orderNumber,
    ...Object.fromEntries(links),
  });
  const deletedIds = listDocumentIds(payload.deleteOrderIds);
  await Promise.all([
    changeInboxEntries(orderIds.map(publicCatalogOrderDoc), (entry) =>
      deletedIds.includes(entry.id) ? deleteOnce(entry) : updateDoc(entry, changes),
    ),
    markSoldForms(forms, changes),
  ]);
}

/** What another till has sold or turned down meanwhile stays as it is. */
async function putEntriesAside({ savedCartId, voidedOrderIds }: Fields, orderIds: string[]): Promise<void> {
  const voidedIds = listDocumentIds(voidedOrderIds);
  const updatedAt = new Date().toISOString();
  await changeInboxEntries(orderIds.map(publicCatalogOrderDoc), async (entry, stored) => {
    const isFree = isOpenBuyerOrder(stored) || stored.status === PUT_ASIDE || voidedIds.includes(entry.id);
    // The links to an earlier sale go: the saved cart will lead to another one.
    if (isFree) {
      await updateDoc(entry, { status: PUT_ASIDE, savedCartId, updatedAt, quorviOrderId: "", quorviSaleId: "" });
    }
  });
}

/**
 * What another till has sold meanwhile stays sold, unless this device has voided that sale. What it has put aside ends with the
 * saved cart that has it now.
 */
async function cancelEntries(payload: Fields, { orderIds, forms, deleteOnce }: ClosedEntries): Promise<void> {
  const cancelledIds = payload.cancellableOrderIds ? listDocumentIds(payload.cancellableOrderIds) : orderIds;
  const voidedIds = listDocumentIds(payload.voidedOrderIds);
  const changes = buildStoreCancellationPatch(firstText(payload.cancelledAt) || new Date().toISOString());
  const answers = orderIds.filter((id) => !cancelledIds.includes(id)).map(publicCatalogOrderDoc);
  await Promise.all([
    changeInboxEntries(cancelledIds.map(publicCatalogOrderDoc), async (entry, { status, savedCartId }) => {
      const isSold = status === "processed" && !voidedIds.includes(entry.id);
      const isElsewhere = status === PUT_ASIDE && savedCartId !== payload.savedCartId;
      if (!isSold && !isElsewhere) await updateDoc(entry, changes);
    }),
    changeInboxEntries([...answers, ...forms], deleteOnce),
  ]);
}
