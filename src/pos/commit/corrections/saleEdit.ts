import { getCloudTime } from "../../../core/backend/cloudTime";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { isNothingShown } from "../../../core/rules/money";
import { isCashOnDeliveryMethod, isVoid } from "../../../core/rules/orderState";
import { readAmount, subtractAmount, toAmount } from "../../../core/rules/recordAmounts";
import { firstText } from "../../../core/rules/text";
import { listSalePayments } from "../../../finance/drawer/payments";
import { getEnvios99ShippingCharge } from "../../../finance/wallets/envios99Charges";
import { isBeingClosed } from "../../../finance/yearClose/turnSales";
import { buildInventoryDeltas } from "../../../goods/stock/inventoryDeltas";
import { buildOutboxIdempotencyKey } from "../../../local-first/outbox";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../../sales/parcel/envios99Guide";
import { noteCashChange } from "../../../sales/records/cashChanges";
import { correctDispatchPolicy } from "../../../sales/records/inventoryDispatch";
import { isCollectedByGuide, SETTLED_TOTAL_MESSAGE } from "../../../sales/records/orderEditGuards";
import {
  findOrderForSale,
  getOrderIdOfSale,
  getPersistedSaleId,
  isOrderOfSale,
} from "../../../sales/records/saleOrderLinks";
import type { OrderRecord, PaymentRouting, SaleRecord } from "../../../sales/records/saleRecords";
import { keepProviderCheck } from "../../../shipping/guides/providerCheck";
import { resolveShippingChargeAmounts } from "../../../shipping/shippingCharges";
import { findOpenTurn } from "../../register/cashTurns";
import { findGivingDrawer } from "../../register/givingDrawer";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { sendQuoteToCustomer } from "../../shipping/soldQuote";
import { createPosTransactionClient, getCloudPlace, planCloudStock } from "../inCloud/cloudTransaction";
import { buildOnlineSaleRecord } from "../inCloud/onlineSaleCommit";
import { buildPosOrderRecord } from "../posOrderRecord";
import { VOIDED_SALE_MESSAGE } from "../saleChecks";
import { nameCarrier } from "../saleRecord";
import { findEditApproval, spendEditApproval } from "./editApproval";
import {
  EditRefusal,
  expectUnchanged,
  logEdit,
  prepareCloudChange,
  type TransactionEdit,
  withId,
} from "./transactionEditKind";

const CLOSING_YEAR_MESSAGE = "Esta venta es del año que se está cerrando: solo se puede anular.";

/** A sale that is changed stays the same sale: its number, its day, its turn of the till and who made it. */
export const saleEdit: TransactionEdit = {
  phase: "commit-sale",
  failure: "Error al procesar venta:",
  overwrites: true,

  async read({ shell }, edited, cloud) {
    const saleId = getPersistedSaleId(edited);
    await shell.actions.onRecordNeededInCloud("sales", { id: saleId });
    const ownTurn = findOpenTurn(shell);
    if (ownTurn) await shell.actions.onRecordNeededInCloud("shifts", ownTurn);
    const stored = await cloud.get("sales", saleId);
    if (!stored || isVoid(stored)) throw new EditRefusal(VOIDED_SALE_MESSAGE);
    const sale = withId<SaleRecord>(stored, saleId);
    const { orders } = shell.data;
    const orderId = findOrderForSale({ ...edited, ...sale }, orders, sale.storeId)?.id ?? getOrderIdOfSale({ ...sale });
    const [order, turn] = await Promise.all([cloud.get("orders", orderId), cloud.get("shifts", sale.shiftId)]);
    // An earlier change of the sale concerns other drawers too.
    const turns = [turn ?? {}, ...(sale.cashChanges ? shell.data.shifts : [])];
    if (turns.some((known) => isBeingClosed(known, stored))) throw new EditRefusal(CLOSING_YEAR_MESSAGE);
    const isOwn = order && isOrderOfSale({ ...order, id: orderId }, { ...sale });
    return { sale, order: isOwn ? withId<OrderRecord>(order, orderId) : null };
  },

  async prepare(commit, attempt, { sale: stored, order: storedOrder }) {
    if (!stored) throw new EditRefusal(VOIDED_SALE_MESSAGE);
    const approval = await findEditApproval(commit.shell, stored);
    const { itemsToSell } = commit;
    const itemsToRestore = stored.items;
    const inventoryPlan = await planCloudStock(commit, { itemsToSell, itemsToRestore });
    const changed = { ...changeSaleRecord(commit, stored), ...(approval && { editAuthorizationId: approval.id }) };
    const inventoryDispatch = correctDispatchPolicy(storedOrder ?? {}, { now: getCloudTime(), inventoryPlan });
    const isNoteDeleted = firstText(stored.orderNote) !== "" && !changed.orderNote;
    const noteless = isNoteDeleted && storedOrder ? { ...storedOrder, ...NO_NOTE } : storedOrder;
    const changedOrder = changeLinkedOrder(commit, changed, noteless ?? null);
    const isSettled = [stored, storedOrder].some((record) => isCollectedByGuide({ ...record }));
    if (isSettled && !isNothingShown(Math.abs(changed.total - stored.total)))
      throw new EditRefusal(SETTLED_TOTAL_MESSAGE);
    const keepMoney = <Row extends object>(before: Row | null | undefined, after: Row) =>
      isSettled && before ? exchangeGoods(before, after) : after;
    const linkedOrder = changedOrder && keepMoney(storedOrder, { ...(isNoteDeleted && NO_NOTE), ...changedOrder });
    const order = linkedOrder && { ...linkedOrder, ...(inventoryDispatch && { inventoryDispatch }) };
    const quote = order?.shipping.quoteSnapshot ?? order?.shipping.envios99;
    const shipping = nameCarrier(keepGuidePrice(changed.shipping, storedOrder), quote);
    const sale = keepMoney(stored, { ...changed, shipping });

    const client = createPosTransactionClient(commit, {
      source: "pos-sale-edit",
      idempotencyKey: buildOutboxIdempotencyKey({
        storeId: stored.storeId,
        entityType: "sale",
        operationType: "update",
        entityId: `${stored.id}:${attempt.id}`,
      }),
    });
    client.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
    // The record is replaced, not merged: otherwise fields of the former customer or account would remain.
    client.update(
      getCloudPlace(commit, "sales", sale.id),
      prepareCloudChange(sale),
      expectUnchanged(stored, ["status", "updatedAt", "total"]),
    );
    if (order && storedOrder) {
      client.update(
        getCloudPlace(commit, "orders", order.id),
        prepareCloudChange(order),
        expectUnchanged(storedOrder, ["status", "updatedAt"]),
      );
    } else if (order) client.set(getCloudPlace(commit, "orders", order.id), prepareCloudChange(order));
    // This comes after the sale: the cloud accepts the change only while the approval is unused.
    const used = approval && spendEditApproval(client, commit, approval);
    const log = logEdit(client, commit, attempt, {
      type: "sale_edit",
      saleId: sale.id,
      orderId: order?.id ?? "",
      orderNumber: sale.orderNumber,
      previousTotal: stored.total,
      nextTotal: sale.total,
      previousItemCount: stored.items.length,
      nextItemCount: sale.items.length,
      previousPaymentMethod: stored.paymentMethod,
      nextPaymentMethod: sale.paymentMethod,
      inventoryDeltaCount: inventoryPlan.length,
    });
    const records = { sale: { ...stored, ...sale }, order: order && { ...storedOrder, ...order } };
    return { client, records, inventoryPlan, itemsToSell, itemsToRestore, logs: used ? [log, used] : [log] };
  },

  describe: ({ sale }) => `Venta ${sale?.orderNumber} actualizada sin duplicar pedido.`,
};

const GOODS_FIELDS: readonly string[] = [
  ...["items", "subtotal", "discountPercent", "discountAmount", "extraProfitAmount", "freeShippingAdjustment"],
  ...["note", "orderNote", "updatedAt", "editedAt", "editedByProfileId", "editCount", "editAuthorizationId"],
];

/** The stored record with other goods. What a carrier was paid for stays as it is. */
function exchangeGoods<Row extends object>(stored: Row, changed: Row): Row {
  const goods = Object.entries(changed).filter(([field]) => GOODS_FIELDS.includes(field));
  return { ...stored, ...Object.fromEntries(goods) };
}

function changeSaleRecord(commit: SaleInCommit, stored: SaleRecord): SaleRecord {
  const { id, orderNumber, buyerOrderNumber } = stored;
  const now = getCloudTime();
  const createdAt = stored.createdAt || stored.date || now;
  const date = stored.date || createdAt;
  const { giverId } = findGivingDrawer(commit.shell, listSalePayments({ ...stored }));
  const settlingTurnId = commit.sale.settlingTurnId ?? giverId;
  const { clientMutationId: _mark, ...sale } = buildOnlineSaleRecord(commit, {
    clientMutationId: id,
    orderNumber,
    startedAt: now,
  });
  return {
    ...NO_ACCOUNT,
    ...sale,
    ...noteCashChange({ ...stored }, { ...sale }, now, settlingTurnId),
    ...(buyerOrderNumber && { buyerOrderNumber }),
    date,
    operationalDate: stored.operationalDate || date,
    createdAt,
    soldAt: stored.soldAt,
    // The drawer of that turn follows what is paid now.
    shiftId: stored.shiftId || sale.shiftId,
    profileId: stored.profileId || sale.profileId,
    profileNameSnapshot: stored.profileNameSnapshot || sale.profileNameSnapshot,
    sellerId: firstText(stored.sellerId, stored.profileId, sale.sellerId),
    sellerName: firstText(stored.sellerName, stored.profileNameSnapshot, sale.sellerName),
    // A customer who was promised an invoice still gets it.
    electronicInvoice:
      stored.electronicInvoice?.requested && !sale.electronicInvoice.requested
        ? stored.electronicInvoice
        : sale.electronicInvoice,
    editedAt: now,
    editedByProfileId: commit.shell.settings.selectedProfile?.id ?? "",
    originalSaleId: id,
    editCount: (stored.editCount ?? 0) + 1,
  };
}

/** Clears the account of an earlier way to pay. */
const NO_ACCOUNT: { [Field in keyof PaymentRouting]: undefined } = {
  financeWalletId: undefined,
  paymentWalletId: undefined,
  financeWalletName: undefined,
  financeWalletSnapshot: undefined,
  paymentRouting: undefined,
};

const NO_NOTE = { note: undefined, orderNote: undefined };

/** The order that the sale has, or needs from now on. */
function changeLinkedOrder(
  commit: SaleInCommit,
  { id: saleId, orderNumber, buyerOrderNumber, date }: SaleRecord,
  existingOrder: OrderRecord | null,
): OrderRecord | null {
  const { hasShipping, paymentMethod } = commit.sale;
  if (!existingOrder && !hasShipping && !commit.isMadeToOrder && !isCashOnDeliveryMethod(paymentMethod)) return null;
  const order = buildPosOrderRecord(
    commit,
    { clientMutationId: saleId, orderNumber, startedAt: getCloudTime() },
    {
      id: existingOrder?.id ?? getOrderIdOfSale({ id: saleId }),
      saleId,
      status: "pending_shipping",
      paymentStatus: "paid",
      existingOrder: existingOrder ?? { date, operationalDate: date, buyerOrderNumber },
    },
  );
  // If the product that had to be made was removed, no work is left.
  const shipping = keepGuidePrice(keepShipment(commit, order, existingOrder), existingOrder);
  // A device that calls the order off without knowing of this edit gives back what the order has by now.
  const edit = existingOrder && { editedAt: getCloudTime(), editCount: (existingOrder.editCount ?? 0) + 1 };
  const paid = correctPaidOnline(existingOrder, order.total);
  return { ...NO_ACCOUNT, customOrder: undefined, ...order, ...paid, shipping, ...edit };
}

/**
 * The online payment of an order, with what a change has added or given back: whoever cancels the order later returns
 * all of it, and nothing twice.
 */
function correctPaidOnline(before: OrderRecord | null, total: number): Fields {
  const payment = toFields(toFields(before).catalogPayment);
  if (!before || readAmount(payment.grossAmount) === undefined) return {};
  const correct = (amount: unknown) => subtractAmount(toAmount(amount) + total, before.total);
  const net = readAmount(payment.netAmount) !== undefined && { netAmount: correct(payment.netAmount) };
  return { catalogPayment: { ...payment, grossAmount: correct(payment.grossAmount), ...net } };
}

/** A guide that was bought has its price, also once the buyer pays another one for the shipping, or none. */
function keepGuidePrice<Shipping extends SaleRecord["shipping"]>(
  shipping: Shipping,
  before: OrderRecord | null | undefined,
): Shipping {
  if (!before || !hasEnvios99GuideCreated(before)) return shipping;
  const providerAmount = getEnvios99ShippingCharge({ ...before });
  const charge = resolveShippingChargeAmounts({ customerAmount: shipping.amount, providerAmount });
  return { ...shipping, ...charge, enabled: true };
}

/** The order's shipping after the change. It keeps its quote, which the sale doesn't have, and its parcel's guide. */
function keepShipment({ sale, shell }: SaleInCommit, { shipping }: OrderRecord, before: OrderRecord | null) {
  if (!before?.shipping) return shipping;
  const isQuoteKept = sale.hasShipping && !shipping.quoteSnapshot;
  const isGuideAsked = isEnvios99GuideJobPending(toFields(getEnvios99Shipment(before)));
  const isOnItsWay = isGuideAsked || hasEnvios99GuideCreated(before);
  if (!isQuoteKept && !isOnItsWay) {
    return { ...shipping, envios99: shipping.envios99 && keepProviderCheck(toFields(shipping.envios99), before) };
  }
  const { envios99 = null, quoteSnapshot = null, quoteExpiresAt = "" } = before.shipping;
  const keep = (quote: object | null) => (isOnItsWay ? quote : sendQuoteToCustomer(quote, { sale, shell }));
  const kept = { envios99: keep(envios99), quoteSnapshot: keep(quoteSnapshot), quoteExpiresAt };
  return { ...before.shipping, ...shipping, ...kept };
}
