import { STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { formatMoney } from "../../../core/rules/money";
import { isVoid } from "../../../core/rules/orderState";
import { firstText } from "../../../core/rules/text";
import { getPersistedLayawayId } from "../../../customers/credit/layawayIds";
import { getLayawayRemainingBalance } from "../../../customers/credit/layawayPayments";
import { buildLayawayTotalEditPatch, getLayawayEditBlockReason } from "../../../customers/credit/layawayTotalEdit";
import { buildInventoryDeltas } from "../../../goods/stock/inventoryDeltas";
import type { LayawayRecord, OrderRecord } from "../../../sales/records/saleRecords";
import { getEditedOrderId } from "../../sale/editedTransaction";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { createPosTransactionClient, getCloudPlace, planCloudStock } from "../inCloud/cloudTransaction";
import { buildOrderEdit, NOT_SHIPPED } from "./orderEdit";
import {
  EditRefusal,
  expectUnchanged,
  logEdit,
  prepareCloudChange,
  type TransactionEdit,
  withId,
} from "./transactionEditKind";

const GONE = "El fiado o su pedido vinculado ya no existe. Actualiza los datos antes de editar.";

/** Store credit and the order that shows it. Payments stay as they are: what changes is how much is still owed. */
export const layawayEdit: TransactionEdit = {
  phase: "commit-layaway-edit",
  failure: "No se pudo editar el fiado desde carrito:",
  // A payment may have come in between.
  overwrites: false,

  async read({ shell }, edited, cloud) {
    const layawayId = getPersistedLayawayId(edited);
    const orderId = getEditedOrderId(edited);
    if (!layawayId || !orderId) {
      throw new EditRefusal(
        "No se pudo identificar el fiado y su pedido original. Actualiza los datos e intenta nuevamente.",
      );
    }
    await shell.actions.onRecordNeededInCloud("layaways", { id: layawayId });
    const stored = await Promise.all([cloud.get("layaways", layawayId), cloud.get("orders", orderId)]);
    const [layaway, order] = [
      stored[0] && withId<LayawayRecord>(stored[0], layawayId),
      stored[1] && withId<OrderRecord>(stored[1], orderId),
    ];
    if (!layaway || !order) throw new EditRefusal(GONE);
    const { activeStoreId } = shell.settings;
    if (layaway.storeId !== activeStoreId || order.storeId !== activeStoreId) {
      throw new EditRefusal("El fiado no pertenece a la tienda activa.");
    }
    const reason = getLayawayEditBlockReason(layaway);
    if (reason) throw new EditRefusal(reason);
    if (isVoid(order)) throw new EditRefusal("El pedido vinculado está anulado y no se puede editar.");
    return { layaway, order };
  },

  async prepare(commit, attempt, { layaway: storedLayaway, order: storedOrder }) {
    if (!storedLayaway || !storedOrder) throw new EditRefusal(GONE);
    const { layaway, order } = changeLayawayRecords(commit, storedLayaway, storedOrder);
    const movesStock = storedLayaway.stockAdjusted !== false;
    const itemsToSell = movesStock ? commit.itemsToSell : [];
    const itemsToRestore = movesStock ? storedOrder.items : [];
    const inventoryPlan = movesStock ? await planCloudStock(commit, { itemsToSell, itemsToRestore }) : [];

    const client = createPosTransactionClient(commit, {
      source: "pos-layaway-edit",
      idempotencyKey: `pos-layaway-edit:${storedLayaway.storeId}:${storedLayaway.id}:${attempt.startedAt}`,
      isWithoutPromotion: true,
    });
    client.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
    client.update(
      getCloudPlace(commit, "layaways", storedLayaway.id),
      prepareCloudChange(layaway),
      expectUnchanged(storedLayaway, [
        "updatedAt",
        "total",
        "paidAmount",
        "remainingBalance",
        "status",
        "paymentStatus",
      ]),
    );
    client.update(
      getCloudPlace(commit, "orders", storedOrder.id),
      prepareCloudChange(order),
      expectUnchanged(storedOrder, ["updatedAt", "total", "status", "paymentStatus"]),
    );
    const log = logEdit(client, commit, attempt, {
      type: "layaway_order_edit",
      orderId: storedOrder.id,
      layawayId: storedLayaway.id,
      orderNumber: storedOrder.orderNumber,
      previousTotal: storedLayaway.total,
      nextTotal: layaway.total,
      paidAmount: layaway.paidAmount,
      previousBalance: getLayawayRemainingBalance(storedLayaway),
      nextBalance: layaway.remainingBalance,
      previousItemCount: storedOrder.items.length,
      nextItemCount: order.items.length,
      inventoryDeltaCount: inventoryPlan.length,
    });
    const records = { layaway: { ...storedLayaway, ...layaway }, order: { ...storedOrder, ...order } };
    return { client, records, inventoryPlan, itemsToSell, itemsToRestore, logs: [log] };
  },

  describe({ layaway, order }) {
    const number = firstText(order?.orderNumber, layaway?.orderNumber, order?.id);
    return `Fiado ${number} actualizado. Saldo: ${formatMoney(layaway?.remainingBalance)}.`;
  },
};

/** The changed store credit and its order. The total is never lower than what was already paid. */
function changeLayawayRecords(commit: SaleInCommit, storedLayaway: LayawayRecord, storedOrder: OrderRecord) {
  const { hasShipping } = commit.sale;
  const changed = buildOrderEdit(commit, storedOrder, {
    paymentMethod: STORE_CREDIT_METHOD,
    paymentBreakdown: [],
    ...(!hasShipping && { shippingAmount: "0", shippingProviderAmount: 0, shippingEnvios99: null }),
  });
  const balance = buildLayawayTotalEditPatch(storedLayaway, changed.total, changed.updatedAt);
  if (!balance.ok) throw new EditRefusal(balance.message);
  const shipping = hasShipping ? changed.shipping : { ...storedOrder.shipping, ...NOT_SHIPPED };
  const { items, subtotal, discountPercent, discountAmount, freeShippingAdjustment, extraProfitAmount } = changed;
  const { cardSurchargePercent, cardSurchargeAmount, editedAt, editedByProfileId, editedByProfileName } = changed;
  const note = changed.orderNote ?? "";
  const layaway = {
    ...balance.layawayPatch,
    items,
    subtotal,
    discountPercent,
    discountAmount,
    freeShippingAdjustment,
    extraProfitAmount,
    shipping,
    cardSurchargePercent,
    cardSurchargeAmount,
    note,
    orderNote: note,
    editedAt,
    editedByProfileId,
    editedByProfileName,
    editCount: (storedLayaway.editCount ?? 0) + 1,
  };
  const order = {
    ...changed,
    ...balance.orderPatch,
    source: storedOrder.source || "layaway",
    sourceType: "layaway" as const,
    sourceId: storedLayaway.id,
    layawayId: storedLayaway.id,
    shipping,
    saleId: storedOrder.saleId || "",
  };
  return { layaway, order };
}
