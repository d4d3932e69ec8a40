import { toFields } from "./cloudValues";
import {
  isCashOnDeliveryMethod,
  isFinanceEligibleSale,
  isOnStoreCredit,
  isOpenCredit,
  isOrderPaid,
  listCreditIncome,
  type TransactionState,
} from "./orderState";
import { toAmount } from "./recordAmounts";
import { keepBetterCopies } from "./recordCopies";
import { getSaleNetProfit, getSaleNetRevenue } from "./saleFinance";
import { asArray, firstText, toLowerText, toText } from "./text";
import { toTimestampMs } from "./timestamps";
import { namesOwnSale } from "./transactionLinks";

/** What tells sales and orders apart, and which copy of one is the better. */
interface FinanceRecord extends TransactionState {
  id?: unknown;
  saleId?: unknown;
  originalSaleId?: unknown;
  orderId?: unknown;
  sourceOrderId?: unknown;
  orderNumber?: unknown;
  storeId?: unknown;
  clientMutationId?: unknown;
  sourceType?: unknown;
  editedAt?: unknown;
  updatedAt?: unknown;
  createdAt?: unknown;
  date?: unknown;
  operationalDate?: unknown;
  paidAt?: unknown;
  editCount?: unknown;
  localFirst?: unknown;
  customerId?: unknown;
  customerName?: unknown;
  customerSnapshot?: unknown;
  items?: unknown;
  discountAmount?: unknown;
  shippingAmount?: unknown;
  total?: unknown;
  totalAmount?: unknown;
  amount?: unknown;
  madeToOrderDownPayment?: unknown;
}

/** A paid order in the form of a sale, so that both add up. */
type FinancePaidOrderRecord<Order> = Omit<Order, keyof PaidOrderFields> & PaidOrderFields;

type PaidOrderFields = ReturnType<typeof readPaidOrder>;

/** Every amount once: an order that became a sale counts as the sale, unless the order knows more of its credit. */
export function mergeFinanceSalesAndPaidOrders<Sale extends FinanceRecord, Order extends FinanceRecord>(
  sales: readonly Sale[],
  orders: readonly Order[],
): (Sale | FinancePaidOrderRecord<Order>)[] {
  const earned = dropOutdatedSales(sales.filter(isFinanceEligibleSale), orders.filter(outdatesSale));
  const countedSales = keepBetterCopies(earned, comparePreference);
  const saleKeys = new Set(countedSales.flatMap((sale) => getIdentityKeys(sale, "sale")));
  const openOrders = keepBetterCopies(orders.filter(isOrderPaid), comparePreference).filter(
    (order) => !getIdentityKeys(order, "order").some((key) => saleKeys.has(key)),
  );
  return [...countedSales, ...openOrders.map(buildPaidOrderFinanceRecord)];
}

/** Whether an order counts itself and not the sale that it became: its credit is owed again, or it alone knows the payments. */
export function outdatesSale(order: FinanceRecord): boolean {
  if (!order.saleId || !isOnStoreCredit(order)) return false;
  return isOpenCredit(order) || (isOrderPaid(order) && listCreditIncome(order).length > 0);
}

/**
 * Leaves out the sales whose orders count themselves. The sale has to name the order, too: whoever sells can add an order
 * that names any sale.
 */
export function dropOutdatedSales<Sale extends FinanceRecord>(
  sales: readonly Sale[],
  outdatingOrders: readonly FinanceRecord[],
): readonly Sale[] {
  if (!outdatingOrders.length) return sales;
  const saleIds = new Map(outdatingOrders.map(({ id, saleId }) => [id, saleId]));
  const isOutdated = ({ id, orderId, sourceOrderId, deliveredFromOrderId }: Sale) =>
    [orderId, sourceOrderId, deliveredFromOrderId].some((order) => order && saleIds.get(order) === id);
  return sales.filter((sale) => !isOutdated(sale));
}

export function buildPaidOrderFinanceRecord<Order extends FinanceRecord>(order: Order): FinancePaidOrderRecord<Order> {
  return { ...order, ...readPaidOrder(order) };
}

function readPaidOrder(order: FinanceRecord) {
  const shipping = toFields(order.shipping);
  const shippingAmount = toAmount(shipping.amount ?? order.shippingAmount);
  return {
    id: `finance-order-${firstText(order.id, order.orderNumber)}`,
    financeSourceType: "paid_order",
    sourceType: toText(order.sourceType || "order"),
    orderId: toText(order.id || order.orderId),
    saleId: toText(order.saleId),
    date: getEarnedDate(order) || new Date().toISOString(),
    shipping: { ...shipping, amount: shippingAmount, enabled: Boolean(shipping.enabled) || shippingAmount > 0 },
    items: asArray(order.items),
    discountAmount: toAmount(order.discountAmount),
    total: toAmount(order.total ?? order.totalAmount ?? order.amount),
  };
}

/**
 * The day that an order's money counts for. Store credit and made-to-order work are earned when their last part is paid,
 * which can be months after the order.
 */
export function getEarnedDate(order: FinanceRecord): unknown {
  const { date, operationalDate, createdAt, updatedAt } = order;
  return getSettledAt(order) || date || operationalDate || createdAt || updatedAt;
}

function getSettledAt(order: FinanceRecord): unknown {
  const { paidAt, deliveredAt, paymentMethod, paymentType } = order;
  if (isOnStoreCredit(order)) return paidAt;
  const { balancePaidAt } = toFields(order.madeToOrderDownPayment);
  // What is sent to the buyer's door isn't earned before it is there, even if all of it was paid by then.
  const isSent = balancePaidAt && isCashOnDeliveryMethod(paymentMethod || paymentType);
  const isThereLater = (toTimestampMs(deliveredAt) ?? 0) > (toTimestampMs(balancePaidAt) ?? 0);
  return isSent && isThereLater ? deliveredAt : balancePaidAt;
}

/** Keys that a sale and its order have in common: one of them is enough. */
export function getIdentityKeys(record: FinanceRecord, kind: "sale" | "order"): string[] {
  const saleKeys = listKeys("sale", [record.saleId, record.originalSaleId]);
  if (kind === "order" && namesOwnSale(record)) {
    return [...saleKeys, ...listEarningKeys([record.id], buildPaidOrderFinanceRecord(record))];
  }
  const orderIds = [record.orderId, record.sourceOrderId, record.deliveredFromOrderId];
  return [
    ...listKeys(kind, [record.id]),
    ...saleKeys,
    ...listKeys("order", orderIds),
    ...(kind === "sale" ? listEarningKeys(orderIds, record) : []),
    ...getNumberKeys(record, kind),
  ];
}

function listKeys(kind: "sale" | "order", ids: readonly unknown[]): string[] {
  return ids.map((id) => toText(id).trim()).flatMap((id) => (id ? [`${kind}:${id}`] : []));
}

/** A device can have a sale before it hears that the order names it. Until then they belong together if both earn the same. */
const listEarningKeys = (orderIds: readonly unknown[], record: FinanceRecord): string[] =>
  listKeys("order", orderIds).map((key) => `${key}:${getSaleNetRevenue(record)}:${getSaleNetProfit(record)}`);

/**
 * Numbers are drawn by chance, so once in a while an order has that of another sale. Where both have marks, these tell them
 * apart.
 */
function getNumberKeys({ orderNumber, clientMutationId }: FinanceRecord, kind: "sale" | "order"): string[] {
  const number = toLowerText(orderNumber).trim();
  if (!number) return [];
  const [any, unmarked, own] = [
    `number:${number}`,
    `number:${number}:`,
    `number:${number}:${toText(clientMutationId)}`,
  ];
  if (kind === "sale") return [any, own];
  return clientMutationId ? [unmarked, own] : [any];
}

/**
 * Above 0 when the first is the better copy. Unlike the list of sales (`dedupeSalesByOrderNumber`), money takes the first
 * of two equal copies, whatever their ids.
 */
function comparePreference(first: FinanceRecord, second: FinanceRecord): number {
  return (
    getLastChangeTime(first) - getLastChangeTime(second) ||
    toAmount(first.editCount) - toAmount(second.editCount) ||
    scoreCustomer(first) - scoreCustomer(second)
  );
}

function getLastChangeTime({ editedAt, updatedAt, localFirst, createdAt, date }: FinanceRecord): number {
  const times = [editedAt, updatedAt, toFields(localFirst).updatedAtLocal, createdAt, date];
  return Math.max(...times.map((time) => toTimestampMs(time) ?? 0));
}

function scoreCustomer({ customerId, customerSnapshot, customerName }: FinanceRecord): number {
  const isIdentified = !["", "anonymous"].includes(toText(customerId));
  const isNamed = firstText(toFields(customerSnapshot).name, customerName) !== "";
  return Number(isIdentified) + Number(isNamed);
}
