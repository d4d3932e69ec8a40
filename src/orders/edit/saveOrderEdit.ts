/*
 * Saves the change of an order that is paid at the door, in the cloud first and then on the
 * device. beginOrderEdit ties a draft to the order as it was shown and to one attempt, and
 * saveCashOnDeliveryOrderEdit takes that edit as often as needed. It first refuses what can be
 * known on the device, then reads the stored order, builds the changed one from it, and commits
 * order, stock and log through one inventory client. The local copies follow only after the
 * commit. Whatever is thrown on the way ends as a notice and false.
 */
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { stockClient } from "../../core/backend/backendClients";
import { getCloudTime } from "../../core/backend/cloudTime";
import { buildSaleFingerprint, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { createInventoryTransactionClient } from "../../inventory/stock/inventoryTransactionClient";
import { createMutationMark } from "../../local-first/outbox";
import { hasUnsentChange, isMissingInCloud } from "../../local-first/recordStamps";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import type { CloudChangeShell } from "../../pos/commit/cloudChangeShell";
import {
  buildCashOnDeliveryOrderEdit,
  type CashOnDeliveryEditDraft,
  computeCashOnDeliveryEditTotals,
} from "../../pos/commit/corrections/cashOnDeliveryEdit";
import { buildCashOnDeliveryEditForm } from "../../pos/commit/corrections/cashOnDeliveryEditForm";
import { prepareOrderChange, readOpenOrder } from "../../pos/commit/corrections/orderEdit";
import { type EditAttempt, EditRefusal } from "../../pos/commit/corrections/transactionEditKind";
import { keepCloudTransaction } from "../../pos/commit/inCloud/onlineSaleCommit";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "../../pos/commit/inCloud/saleErrorMessages";
import { UNSENT_EDIT_MESSAGES } from "../../pos/commit/saleRoute";
import { listTakenItems } from "../../pos/sale/editedTransaction";
import { listItemsToSell, listSaleItems } from "../../pos/sale/saleInCommit";
import { changeOrderedWork, explainFinishedWork } from "../../sales/customOrders/orderedGoods";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { RecordServices } from "../../sales/records/recordServices";
import type { OrderRecord, PosOutboxPayload } from "../../sales/records/saleRecords";
import { readdressQuote } from "../../shipping/quotes/quotedDestination";
import type { ShowNotification } from "../../ui/feedback/notification";
import { findOrderEditProblem } from "./editProblem";

/** What changing an order needs of the application around it. The sale screen's shell has all of it. */
export interface OrderEditShell {
  data: CloudChangeShell["data"] & { orders: readonly StoreRow[] };
  settings: CloudChangeShell["settings"] & { sellerMode: boolean; cashierMaxDiscount: number };
  actions: CloudChangeShell["actions"] &
    Pick<RecordServices, "onCloudRecordsWritten"> & { showNotification: ShowNotification };
}

/**
 * Made once for each draft and passed unchanged to every save, since both the log's id and the
 * idempotency key come from its attempt.
 */
export interface OrderEdit {
  /** The order as it was when somebody began to change it. */
  order: OrderListEntry;
  /**
   * Compared with the untouched form of the order, to tell what somebody really changed.
   */
  draft: CashOnDeliveryEditDraft;
  /** Each draft has its own attempt, so that one sent again after a lost answer counts once. */
  attempt: EditAttempt;
}

/**
 * Call it when the changing begins, not at each save: another call makes another attempt, and a
 * repeated save would then count as a new change.
 */
export function beginOrderEdit(order: OrderListEntry, draft: CashOnDeliveryEditDraft): OrderEdit {
  const attempt = { id: `order-edit-${createMutationMark()}`, startedAt: new Date().toISOString() };
  return { order, draft, attempt };
}

/**
 * Changes an order that is paid at the door, with its stock, in the cloud. It becomes no sale yet, and moves no money. False
 * when it couldn't be: somebody was told why, and nothing has changed.
 */
export async function saveCashOnDeliveryOrderEdit(shell: OrderEditShell, edit: OrderEdit): Promise<boolean> {
  const { showNotification } = shell.actions;
  try {
    // Stands inside the try, so that a refusal reaches the same notice as a failure of the cloud.
    refuseKnownProblems(shell, edit);
    const order = await runWithBusyIndicator("Actualizando pedido...", () => commitEdit(shell, edit));
    const notice = `Pedido ${order.orderNumber || order.id} actualizado sin crear venta.`;
    showNotification(`${notice} ${explainFinishedWork(edit.order, { ...order })}`.trim(), "success");
    return true;
  } catch (error) {
    showNotification(explainFailure(error), "error");
    return false;
  }
}

function refuseKnownProblems({ data, settings }: OrderEditShell, { order, draft }: OrderEdit): void {
  const { activeInventory, orders } = data;
  const problem = findOrderEditProblem(order, draft, { activeInventory, settings });
  if (problem) throw new EditRefusal(problem);
  // Looks at the device's present row and not at the one shown, which may be older than a change
  // that still waits to be sent.
  const isUnsent = orders.some((known) => known.id === order.id && hasUnsentChange(known));
  if (isUnsent || !settings.isOnline) throw new EditRefusal(UNSENT_EDIT_MESSAGES.order);
}

async function commitEdit(shell: OrderEditShell, { order: shown, draft, attempt }: OrderEdit): Promise<OrderRecord> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile, restaurantMode } = shell.settings;
  // Has to come before the reading: an order that the cloud lacks couldn't be read from there.
  await shell.actions.onRecordNeededInCloud("orders", shown);
  const cloud = new CloudCopies(ownerUid);
  // The log carries the attempt's id, so finding it means that this very edit was already
  // committed.
  const [stored, knownLog] = await Promise.all([
    readOpenOrder(shown.id, cloud),
    cloud.get("authorization_logs", attempt.id),
  ]);
  const { items: chosen } = computeCashOnDeliveryEditTotals(draft);
  // What the stored order already took is passed along, because the product's stock no longer
  // includes it: an order for 3 may leave a stock of 0 and still keep 2.
  const items = listSaleItems(chosen, shell.data.activeInventory, listTakenItems(stored));
  const itemsToSell = listItemsToSell(items, restaurantMode);
  // The answer to an earlier save was lost. Only the local copies are brought up to date, with the
  // stock marked as counted and no plan to move any, and nothing is committed.
  if (knownLog) {
    const payload: PosOutboxPayload = { transactionType: "order", order: stored, itemsToSell, inventoryPlan: [] };
    await keepCloudTransaction(shell, payload, { isStockCounted: true, action: "updated" });
    return stored;
  }

  // The key is the same for each save of one attempt and differs between attempts, as startedAt is
  // set only when the edit begins.
  const client = createInventoryTransactionClient({
    client: stockClient,
    ownerUid,
    storeId,
    profileId: selectedProfile?.id ?? "",
    source: "order-edit",
    idempotencyKey: `order-edit:${storeId}:${shown.id}:${attempt.startedAt}`,
  });
  const now = getCloudTime();
  // The form as it looked before anybody typed. The city and the discount are compared with it.
  const before = buildCashOnDeliveryEditForm(shown);
  // Built on the cloud's record, with the draft over it. Later parts win over earlier ones, and a
  // condition that isn't met spreads nothing. The shipment is touched only when the city differs,
  // so a quote for an unchanged city stays whole.
  const changed = {
    ...buildCashOnDeliveryOrderEdit({
      order: stored,
      draft: { ...draft, items, ...(draft.shippingCity !== before.shippingCity && readdressShipment(stored, draft)) },
      selectedProfile,
      now,
    }),
    // A typed discount takes its place, also when the order is opened in the cart later.
    ...(!draft.isShippingFree && { freeShippingAdjustment: { source: "none" } }),
    ...changeOrderedWork(stored, { items, hasShipping: true, paymentMethod: stored.paymentMethod, now }),
  };
  // An untouched discount keeps the campaign. Another value, such as 5 where the form had 20,
  // replaces it.
  const keepsCampaign = draft.discountPercent === before.discountPercent;
  const change = { client, stored, shown: followReturn(shown, stored), changed, itemsToSell, keepsCampaign };
  const { records, logs, itemsToRestore, ...moved } = await prepareOrderChange({ shell }, attempt, change);
  // Everything is prepared on the client before this. If the commit throws, the local copies below
  // aren't touched.
  await awaitCloudWrite(() => client.commit());
  const payload: PosOutboxPayload = { transactionType: "order", ...records, ...moved };
  await keepCloudTransaction(shell, payload, { itemsToRestore, action: "updated" });
  shell.actions.onCloudRecordsWritten("authorization_logs", logs);
  return records.order;
}

/** An order that came back from a backup has been sent ahead just now. That is no change by another device. */
function followReturn(shown: OrderListEntry, stored: OrderRecord) {
  // Both conditions count. If the contents differ, the shown row keeps its older updatedAt.
  const isSame = isMissingInCloud(shown) && buildSaleFingerprint(shown) === buildSaleFingerprint({ ...stored });
  return isSame ? { ...shown, updatedAt: stored.updatedAt } : shown;
}

/** Changes the shipment's city too: what was quoted for the former one would still go there. */
function readdressShipment(order: OrderRecord, { shippingCity: city }: CashOnDeliveryEditDraft) {
  // Without a shipment this gives nothing to spread, and the draft goes on as it is. The
  // customer's address is kept, and only the city is replaced.
  const shipment = getEnvios99Shipment(order);
  return shipment && { shippingEnvios99: readdressQuote(shipment, { ...toFields(order.customerSnapshot), city }) };
}

function explainFailure(error: unknown): string {
  // A refusal is an expected answer, so it is shown as it stands and isn't logged. An unanswered
  // request is told apart before the general text, because its outcome isn't known.
  if (error instanceof EditRefusal) return error.message;
  console.error("No se pudo editar pedido contra entrega:", error);
  if (isUnansweredError(error)) return UNANSWERED_SALE_MESSAGE;
  return toText(toFields(error).quorviInventorySyncMessage) || "No se pudo actualizar el pedido sin afectar ventas.";
}
