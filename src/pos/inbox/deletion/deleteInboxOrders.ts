import { fingerprintPayload } from "../../../core/rules/fingerprint";
import type { StoreRow } from "../../../core/rules/storeRow";
import { buildOutboxIdempotencyKey, createClientMutationId, enqueueOutboxOperation } from "../../../local-first/outbox";
import { isRestaurantOrder } from "../../../sales/records/restaurantOrder";
import type { PosStores } from "../../sale/posSaleState";
import type { PosSettings } from "../../sale/posShell";
import { getArrivalTime } from "../../storage/catalogCustomerEdits";
import { forgetCatalogOrderRecoveries } from "../../storage/catalogOrderRecovery";
import {
  loadDeletedCatalogOrders,
  markCatalogOrderDeleted,
  saveDeletedCatalogOrders,
} from "../../storage/deletedCatalogOrders";
import { noOrderLink } from "../loadedOrderLink";
import { describeRefusal, getPendingTransferId, mayDecideTransfers } from "../manualTransfer";
import {
  buildInboxDeletionPayload,
  type CatalogInboxDeletionPayload,
  collectInboxDeletion,
  type InboxDeletion,
} from "./inboxDeletion";

interface Deletion {
  /** True for everything that the inbox shows. */
  isBulk?: boolean;
}

/** A second tap comes while the first is being stored. */
const idsBeingDeleted = new Set<string>();

/**
 * Turns down what one buyer has sent, after a question where the money may be on its way. What the kitchen works on is
 * cancelled where it is cooked.
 */
export async function deleteInboxOrder(stores: PosStores, order: StoreRow, closeInbox: () => void): Promise<void> {
  const { actions } = stores.shell.getState();
  if (isRestaurantOrder(order)) {
    closeInbox();
    actions.showNotification("Los pedidos de restaurante no se eliminan desde la bandeja comercial.", "error");
    actions.onOpenOrders();
    return;
  }
  const turnDown = async () => {
    if (!idsBeingDeleted.has(order.id)) await deleteInboxOrders(stores, [order]);
  };
  if (!getPendingTransferId(order)) return turnDown();
  actions.setConfirmDialog({
    title: "Rechazar transferencia",
    msg: describeRefusal(order),
    confirmText: "Rechazar",
    waitSeconds: 1,
    action: turnDown,
  });
}

export function deleteAllInboxOrders(stores: PosStores, rows: readonly StoreRow[]): Promise<void> {
  return deleteInboxOrders(stores, listDeletableOrders(rows, stores.shell.getState().settings), { isBulk: true });
}

/**
 * Orders that the profile can delete in the cloud too. Deleted only here, the others would go on waiting for their
 * buyers.
 */
export function listDeletableOrders(rows: readonly StoreRow[], settings: PosSettings): StoreRow[] {
  const mayReject = mayDecideTransfers(settings);
  return rows.filter((order) => !isRestaurantOrder(order) && (mayReject || !getPendingTransferId(order)));
}

/**
 * Deletes orders from the inbox at once, and keeps them in this device's list of deleted ones. The cloud and the buyers
 * follow.
 */
async function deleteInboxOrders(
  stores: PosStores,
  rows: readonly StoreRow[],
  { isBulk = false }: Deletion = {},
): Promise<void> {
  const { data, settings, actions } = stores.shell.getState();
  const deletion = collectInboxDeletion(rows, data.catalogOrders);
  const { orderIds } = deletion;
  if (orderIds.length === 0) return;
  for (const id of orderIds) idsBeingDeleted.add(id);
  try {
    hideDeletedOrders(stores, deletion);
    const problem = await sendInboxDeletion(settings, deletion, isBulk);
    if (problem) actions.showNotification(problem, "error");
    else {
      const what = isBulk
        ? `Pedidos cancelados y retirados de la lista (${rows.length}).`
        : "Pedido cancelado y retirado de la lista.";
      actions.showNotification(`${what} Sincronizacion en cola.`);
    }
  } finally {
    for (const id of orderIds) idsBeingDeleted.delete(id);
  }
}

function hideDeletedOrders({ sale, shell }: PosStores, { rows, orderIds }: InboxDeletion): void {
  const { settings, actions } = shell.getState();
  const { activeStoreId: storeId } = settings;
  const deletedAt = new Date().toISOString();
  const deleted = rows.map((order) => markCatalogOrderDeleted(order, deletedAt));
  saveDeletedCatalogOrders(storeId, [...deleted, ...loadDeletedCatalogOrders(storeId)]);
  forgetCatalogOrderRecoveries(storeId, orderIds);
  for (const id of orderIds) actions.onCatalogOrderDeleted(id);
  // The order's goods return to the shelf now. If the cart were still sold as the buyer's order, it would return them
  // again.
  if (orderIds.includes(sale.getState().loadedCatalogOrderId)) {
    sale.setState(noOrderLink);
  }
}

/** Sends a deletion, and returns what to say if the cloud can't be reached in any way. The rows stay hidden. */
export async function sendInboxDeletion(
  settings: PosSettings,
  deletion: InboxDeletion,
  isBulk = false,
): Promise<string> {
  const payload = buildInboxDeletionPayload(deletion, settings.shippingOwnerUid);
  try {
    await queueInboxDeletion(settings, payload, deletion.rows.map(getArrivalTime));
    return "";
  } catch (error) {
    console.warn("No se pudo guardar el borrado del inbox en la cola local:", error);
  }
  if (!settings.isOnline) {
    return "El pedido se oculto localmente, pero no se pudo guardar la sincronizacion. Intenta actualizar cuando recuperes conexion.";
  }
  try {
    await deleteInboxOrdersRemotely(settings, payload);
    return "";
  } catch (error) {
    console.warn("No se pudo borrar del inbox en la nube:", error);
    return isBulk
      ? "Los pedidos se ocultaron, pero algunos borrados siguen pendientes de sincronizacion."
      : "El pedido se oculto, pero el borrado sigue pendiente de sincronizacion.";
  }
}

/**
 * Stores a deletion to be sent later, each one once. A form that its buyer sends again is another entry, under the same
 * id.
 */
async function queueInboxDeletion(
  settings: PosSettings,
  payload: CatalogInboxDeletionPayload,
  arrivalTimes: readonly string[],
): Promise<void> {
  const { activeStoreId: storeId, selectedProfile } = settings;
  const { kind, ownerUid, orderIds, publicFormIds, savedCartId } = payload;
  const content = {
    orderIds: orderIds.toSorted(),
    publicFormIds: publicFormIds.toSorted(),
    arrivalTimes: arrivalTimes.toSorted(),
    ...(savedCartId && { savedCartId }),
  };
  const fingerprint = fingerprintPayload(content, kind);
  const change = { storeId, entityType: "order", operationType: "delete" } as const;
  await enqueueOutboxOperation({
    ...change,
    entityId: orderIds[0] ?? fingerprint,
    clientMutationId: createClientMutationId("catalog-inbox-delete"),
    idempotencyKey: buildOutboxIdempotencyKey({ ...change, entityId: fingerprint, provider: "public-catalog-inbox" }),
    profileId: selectedProfile?.id,
    userId: ownerUid,
    payload,
  });
}

/** Deletes the orders in the cloud at once, as the outbox would do later. */
async function deleteInboxOrdersRemotely(
  { activeStoreId: storeId }: PosSettings,
  payload: CatalogInboxDeletionPayload,
): Promise<void> {
  const { closeCatalogInbox } = await import("../../../sales/inbox/catalogInboxCloseSync");
  const { conflict } = await closeCatalogInbox({
    storeId,
    userId: payload.ownerUid,
    clientMutationId: createClientMutationId("catalog-inbox-delete"),
    payload,
  });
  if (conflict) throw new Error("public-catalog-inbox-delete-refused");
}
