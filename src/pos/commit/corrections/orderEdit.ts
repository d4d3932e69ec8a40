import { getCloudTime } from "../../../core/backend/cloudTime";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../../core/rules/envios99Shipment";
import { formatMoney, isNothingShown } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { buildInventoryDeltas } from "../../../goods/stock/inventoryDeltas";
import type { InventoryTransactionClient } from "../../../inventory/stock/inventoryTransactionClient";
import type { CloudCopies } from "../../../local-first/sync/cloudCopies";
import { buildCustomOrderFromItems, shouldDropCustomOrderOnEdit } from "../../../sales/customOrders/customOrder";
import {
  describeNewBalance,
  followBalance,
  getCustomOrderPaidAmount,
} from "../../../sales/customOrders/customOrderState";
import { changeOrderedWork } from "../../../sales/customOrders/orderedGoods";
import { hasEnvios99GuideCreated } from "../../../sales/parcel/envios99Guide";
import { correctDispatchPolicy, isDispatchStockPending } from "../../../sales/records/inventoryDispatch";
import { readdressAnswers } from "../../../sales/records/orderAgreement";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import {
  getCartEditBlockReason,
  isSentWithGuide,
  isWorkWithOpenAdvance,
  SETTLED_TOTAL_MESSAGE,
} from "../../../sales/records/orderEditGuards";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import { keepProviderCheck } from "../../../shipping/guides/providerCheck";
import { getDestination } from "../../../shipping/quotes/quotedDestination";
import { getEditedOrderId } from "../../sale/editedTransaction";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { getSoldQuote } from "../../shipping/soldQuote";
import { buildPosDraftCustomer, cutText } from "../../storage/draftRecords";
import {
  type CloudChange,
  createPosTransactionClient,
  getCloudPlace,
  planCloudStock,
} from "../inCloud/cloudTransaction";
import { describeFreeShipping } from "../transactionFields";
import { buildCashOnDeliveryOrderEdit, type CashOnDeliveryEditDraft } from "./cashOnDeliveryEdit";
import {
  type EditAttempt,
  EditRefusal,
  expectUnchanged,
  logEdit,
  type PreparedEdit,
  prepareCloudChange,
  type TransactionEdit,
  withId,
} from "./transactionEditKind";

/** Changes an order that is no sale yet: nothing of it is earned until it is handed over. */
export const orderEdit: TransactionEdit = {
  phase: "commit-order",
  failure: "No se pudo editar pedido contra entrega desde carrito:",
  overwrites: true,

  async read({ shell }, edited, cloud) {
    const id = getEditedOrderId(edited);
    await shell.actions.onRecordNeededInCloud("orders", { id });
    return { order: await readOpenOrder(id, cloud) };
  },

  async prepare(commit, attempt, { order: stored }) {
    if (!stored) throw new EditRefusal("El pedido ya no existe.");
    const { activeStoreId } = commit.shell.settings;
    const client = createPosTransactionClient(commit, {
      source: "pos-order-edit",
      idempotencyKey: `pos-order-edit:${activeStoreId}:${stored.id}:${attempt.startedAt}`,
    });
    const changed = keepSentParcel(buildOrderEdit(commit, stored), stored);
    return prepareOrderChange(commit, attempt, { client, stored, changed, itemsToSell: commit.itemsToSell });
  },

  describe: ({ order }) => `Pedido ${order?.orderNumber || order?.id} actualizado sin crear venta.`,
};

/** Refuses another total once the parcel has left with its guide: the carrier collects what that says. */
function keepSentParcel(changed: ReturnType<typeof buildOrderEdit>, { ...stored }: OrderRecord): typeof changed {
  if (!isSentWithGuide(stored)) return changed;
  const { total, shipping } = stored;
  if (!isNothingShown(Math.abs(changed.total - total))) throw new EditRefusal(SETTLED_TOTAL_MESSAGE);
  return { ...changed, total, shipping: { ...changed.shipping, ...shipping } };
}

/** The cloud's copy of an order that isn't a sale yet. */
export async function readOpenOrder(orderId: string, cloud: CloudCopies): Promise<OrderRecord> {
  const stored = await cloud.get("orders", orderId);
  const order = { ...(stored ?? { status: "deleted" }), sourceType: "order" };
  // An order that was handed over in between is a sale by now, and would lose it.
  const reason = getCartEditBlockReason(order);
  if (reason) throw new EditRefusal(reason);
  return withId<OrderRecord>(stored ?? {}, orderId);
}

interface OrderChange {
  client: InventoryTransactionClient;
  stored: OrderRecord;
  /** The order from which the change was worked out. Without it, the cloud's present copy counts. */
  shown?: { status: unknown; updatedAt?: unknown; total?: unknown };
  changed: ReturnType<typeof buildCashOnDeliveryOrderEdit>;
  itemsToSell: SaleItem[];
  /** True if the campaign's discount still applies. */
  keepsCampaign?: boolean;
}

/** The order's new fields with the stock that they move, and the entry that tells of them. */
export async function prepareOrderChange(
  commit: CloudChange,
  attempt: EditAttempt,
  { client, stored, shown = stored, changed, itemsToSell, keepsCampaign = false }: OrderChange,
): Promise<PreparedEdit & { records: { order: OrderRecord } }> {
  // Goods that haven't left the shop took no stock yet: there only has to be enough of them.
  const isStockPending = isDispatchStockPending(stored);
  const itemsToRestore = isStockPending ? [] : stored.items;
  const cloudPlan = await planCloudStock(commit, { itemsToSell, itemsToRestore });
  const inventoryPlan = isStockPending ? [] : cloudPlan;
  const inventoryDispatch = correctDispatchPolicy(stored, { now: changed.updatedAt, inventoryPlan });
  const losesCustomOrder = shouldDropCustomOrderOnEdit(stored, changed.items);
  const order: Partial<OrderRecord> = {
    ...changed,
    ...(stored.promotionCampaign && !keepsCampaign && { promotionCampaign: undefined }),
    ...(losesCustomOrder && { customOrder: undefined }),
    ...(inventoryDispatch && { inventoryDispatch }),
  };
  client.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
  const unchanged = expectUnchanged(shown, ["status", "updatedAt", "total"]);
  client.update(getCloudPlace(commit, "orders", stored.id), prepareCloudChange(order), unchanged);
  const log = logEdit(client, commit, attempt, {
    type: "order_only_edit",
    orderId: stored.id,
    saleId: "",
    orderNumber: stored.orderNumber,
    previousStatus: stored.status,
    nextStatus: changed.status,
    previousPaymentStatus: stored.paymentStatus,
    nextPaymentStatus: changed.paymentStatus,
    previousTotal: stored.total,
    nextTotal: changed.total,
    previousItemCount: stored.items.length,
    nextItemCount: changed.items.length,
    customOrderRemoved: losesCustomOrder,
    inventoryDeltaCount: inventoryPlan.length,
    profileNameSnapshot: commit.shell.settings.selectedProfile?.name ?? "",
  });
  return {
    client,
    records: { order: { ...stored, ...order } },
    inventoryPlan,
    itemsToSell: isStockPending ? [] : itemsToSell,
    itemsToRestore,
    logs: [log],
  };
}

/** The order with what is in the cart now. */
export function buildOrderEdit(
  { sale, shell, totals, customer, items }: SaleInCommit,
  order: OrderRecord,
  change: Partial<CashOnDeliveryEditDraft> = {},
) {
  const { selectedCustomer } = sale;
  if (selectedCustomer && ![order.customerId, order.customerSnapshot?.id].includes(selectedCustomer.id)) {
    const owner = getOrderCustomerName(order) || "otro cliente";
    throw new EditRefusal(`Este pedido es de ${owner}. Para ${selectedCustomer.name} crea un pedido nuevo.`);
  }
  const { shippingQuoteSnapshot } = sale;
  // A guide stays as it is: without its number, nobody could follow or stop the parcel.
  const isQuotedAnew = shippingQuoteSnapshot && !hasEnvios99GuideCreated(order);
  const now = getCloudTime();
  const changed = buildCashOnDeliveryOrderEdit({
    order,
    draft: {
      items,
      discountPercent: String(totals.discountPercent),
      extraProfitAmount: totals.extraProfitAmount,
      shippingAmount: String(totals.shippingTotal),
      shippingProviderAmount: totals.shippingCharge.providerAmount,
      shippingCity: firstText(customer?.city, order.shipping?.city),
      shippingEnvios99: isQuotedAnew
        ? keepProviderCheck(toFields(getSoldQuote({ sale, shell, totals })), order)
        : (getEnvios99Shipment(order) ?? null),
      paymentMethod: sale.paymentMethod,
      paymentBreakdown: totals.paymentBreakdown,
      cardSurchargePercent: totals.cardSurchargePercent,
      cardSurchargeAmount: totals.cardSurchargeAmount,
      orderNote: sale.orderNote,
      ...change,
    },
    selectedProfile: shell.settings.selectedProfile,
    now,
  });
  const { cart, hasShipping, paymentMethod } = sale;
  const { customOrdersEnabled, customOrderStatuses: statuses } = shell.settings;
  const goods = { items: cart, hasShipping, paymentMethod, now, statuses };
  // Whoever makes the goods hears of the first ones that have to be made. Without a list of them, earlier ones are done.
  const isBegun = customOrdersEnabled && !order.items.some(({ madeToOrder }) => madeToOrder);
  const begun = isBegun ? buildCustomOrderFromItems(goods) : null;
  const freeShippingAdjustment = describeFreeShipping({ sale, totals });
  const work = { ...(begun && { customOrder: begun }), ...changeOrderedWork(order, goods) };
  const edited = { ...changed, ...changeRecipient(order, selectedCustomer), freeShippingAdjustment, ...work };
  if (!isWorkWithOpenAdvance({ ...order })) return edited;
  const shipping = hasShipping ? edited.shipping : { ...order.shipping, ...NOT_SHIPPED };
  return { ...edited, shipping, ...keepAdvance(order, edited) };
}

/** What an order says of its delivery once its owner fetches it. */
export const NOT_SHIPPED = {
  enabled: false,
  amount: 0,
  customerAmount: 0,
  providerAmount: 0,
  extraProfitAmount: 0,
  envios99: null,
  quoteSnapshot: null,
};

/** The advance that the customer has paid for the work, which stays, and the new rest. */
function keepAdvance(order: OrderRecord, edited: { total: number; customOrder?: unknown; updatedAt: string }) {
  const paid = getCustomOrderPaidAmount(order);
  if (edited.total < paid) {
    throw new EditRefusal(`El cliente ya abonó ${formatMoney(paid)}: el nuevo total no puede ser menor.`);
  }
  if (!edited.customOrder) {
    throw new EditRefusal("Un pedido con abono debe conservar algo por encargo. Si ya no lo quieren, anúlalo.");
  }
  return {
    paymentStatus: edited.total > paid ? "partial" : "paid",
    ...describeNewBalance(order, edited.total),
    customOrder: followBalance(toFields(edited.customOrder), edited.total > paid, edited.updatedAt),
  };
}

/** Other names for parts of an address. A new address leaves nothing of an older one beside it. */
const OLDER_PLACE = ["barrio", "state", "cityCode", "localityCode"];

/**
 * The buyer as somebody has corrected them in the cart: the parcel goes there. What else the order knows of them stays.
 */
function changeRecipient(order: OrderRecord, selectedCustomer: Fields | null) {
  const customer = buildPosDraftCustomer(selectedCustomer);
  if (!customer) return {};
  const { customerSnapshot } = order;
  const known = toFields(customerSnapshot);
  const { address } = customer;
  const isReaddressed = customerSnapshot && address && address !== cutText(known.address, 240);
  const isMoved = getDestination(known) !== getDestination(customer);
  const outdated = [...(customer.address ? ["shippingAddress"] : []), ...(isMoved ? OLDER_PLACE : [])];
  const kept = Object.fromEntries(Object.entries(known).filter(([field]) => !outdated.includes(field)));
  return {
    ...(customer.name && { customerName: customer.name }),
    ...(isReaddressed && readdressAnswers({ ...order }, address)),
    customerSnapshot: { ...kept, ...customer },
  };
}
