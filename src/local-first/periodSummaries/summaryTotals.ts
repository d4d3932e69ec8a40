import { getAvailableChange } from "../../core/rules/availableMoney";
import { toFields } from "../../core/rules/cloudValues";
import { getFinanceBalanceType, isFinanceIncome, isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { buildPaidOrderFinanceRecord } from "../../core/rules/financeRecords";
import { getCreditAdvance, isFinanceEligibleSale, isOrderPaid, isVoid } from "../../core/rules/orderState";
import { getSaleItemsCost, getSaleNetProfit, getSaleNetRevenue, getSaleTip } from "../../core/rules/saleFinance";
import { firstText, toLowerText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { type SummaryRecord, toSummaryNumber } from "./summaryIdentity";

/** What a period adds up to, or what one record gives to it. A total that nothing has touched is absent. */
export interface SummaryTotals {
  [total: string]: unknown;
  /** The amount that came in by each way of paying. */
  paymentMethodBreakdown?: Record<string, number>;
  lastSaleAt?: unknown;
}

const countWhen = (holds: unknown) => (holds ? 1 : 0);
const isWaiting = ({ localFirst }: SummaryRecord) => countWhen(toFields(localFirst).pendingSync);

export function getSalesTotals(sale: SummaryRecord): SummaryTotals {
  if (isVoid(sale)) return { cancelledCount: 1 };
  const total = toSummaryNumber(sale.total);
  const method = firstText(sale.paymentMethod, sale.paymentType).trim() || "sin_metodo";
  return {
    totalSalesCount: 1,
    grossSalesAmount: total,
    netSalesAmount: getSaleNetRevenue(sale),
    totalDiscounts: toSummaryNumber(sale.discountAmount),
    totalShipping: toSummaryNumber(toFields(sale.shipping).amount || sale.shippingAmount),
    totalCost: getSaleItemsCost(sale),
    estimatedProfit: getSaleNetProfit(sale),
    pendingSyncCount: isWaiting(sale),
    paymentMethodBreakdown: { [method]: total },
    lastSaleAt: sale.date || sale.createdAt,
  };
}

const PENDING_WORDS = ["pending", "pendiente", "saved", "draft"];
const COMPLETED_WORDS = ["complete", "delivered", "enviado", "entregado", "done"];

export function getOrderTotals(order: SummaryRecord): SummaryTotals {
  if (isVoid(order)) return { cancelledOrders: 1 };
  const status = toLowerText(firstText(order.status, order.orderStatus) || "pending");
  const amount = toSummaryNumber(order.total || order.totalAmount || order.amount);
  const shipping = toFields(order.shipping);
  const isPending = PENDING_WORDS.some((word) => status.includes(word));
  const method = toLowerText(firstText(order.paymentMethod, order.paymentType));
  return {
    totalOrders: 1,
    totalOrderAmount: amount,
    pendingSyncCount: isWaiting(order),
    pendingOrders: countWhen(isPending),
    completedOrders: countWhen(COMPLETED_WORDS.some((word) => status.includes(word))),
    withShipping: countWhen(shipping.enabled || order.shippingSnapshot),
    withEnvios99: countWhen(order.shipping99 || order.envios99 || shipping.provider === "99envios"),
    codOrders: countWhen(method.includes("contra") || order.cod === true),
    pendingAmount: isPending ? amount : 0,
  };
}

const saysExpense = (type: unknown) => ["expense", "gasto", "egreso"].some((word) => toLowerText(type).includes(word));

/** Money in an account of the store, or with the carrier, has a balance of its own. */
export function getFinanceTotals(finance: SummaryRecord): SummaryTotals {
  if (isWalletFinanceRecord(finance)) return {};
  const amount = toSummaryNumber(finance.amount);
  const isCapital = getFinanceBalanceType(finance) === "capital";
  const available = getAvailableChange(finance, amount);
  if (isFinanceIncome(finance)) return { [isCapital ? "incomeCapital" : "incomeProfit"]: amount, ...available };
  if (isCapital) return { withdrawalsCapital: amount, ...available };
  return { [saysExpense(finance.type) ? "expenses" : "withdrawalsProfit"]: amount, ...available };
}

/** What a sale earns. Nothing until the money is the store's. */
export function getSaleFinanceTotals(sale: SummaryRecord): SummaryTotals {
  if (!isFinanceEligibleSale(sale)) return {};
  const [totalRevenue, totalCost, tips] = [getSaleNetRevenue(sale), getSaleItemsCost(sale), getSaleTip(sale)];
  return {
    totalRevenue,
    totalCost,
    grossProfit: totalRevenue - totalCost,
    availableProfit: getSaleNetProfit(sale),
    availableCapital: totalCost + tips,
    tips,
  };
}

/**
 * What a paid order earns that has no sale: with one, the sale counts. What was paid for it in advance is among the incomes
 * of that time, and goes from there. Of open credit, what was paid so far counts like such an advance.
 */
export function getOrderFinanceTotals(order: SummaryRecord): SummaryTotals {
  if (!isOrderPaid(order)) {
    const advance = getCreditAdvance(order);
    return advance ? { availableCapital: advance } : {};
  }
  const hasSale = firstText(order.saleId, order.originalSaleId) !== "";
  const earned = hasSale ? {} : getSaleFinanceTotals(buildPaidOrderFinanceRecord(order));
  const isMadeToOrder = toFields(order.madeToOrderDownPayment).enabled === true;
  const advance = isMadeToOrder && toSummaryNumber(order.paidAmount);
  return advance ? { ...earned, availableCapital: toSummaryNumber(earned.availableCapital) - advance } : earned;
}

/** Less than that is left over from adding fractions. */
const SMALLEST_AMOUNT = 0.00001;

/** Adds what a record gives to a period, or takes it out again. The time of the last sale never goes back. */
export function mergeSummaryTotals(base: SummaryTotals, contribution: SummaryTotals, sign: 1 | -1): SummaryTotals {
  const totals = { ...base };
  for (const [name, value] of Object.entries(contribution)) {
    if (name === "paymentMethodBreakdown") totals[name] = mergeMethods(base[name], contribution[name], sign);
    else if (name === "lastSaleAt") totals[name] = sign > 0 ? pickLater(base[name], value) : base[name];
    else if (typeof value === "number") totals[name] = toSummaryNumber(base[name]) + value * sign;
  }
  if (totals.lastSaleAt === undefined) delete totals.lastSaleAt;
  return totals;
}

function mergeMethods(base: Record<string, number> = {}, added: Record<string, number> = {}, sign: 1 | -1) {
  const amounts = { ...base };
  for (const [method, amount] of Object.entries(added)) {
    const sum = toSummaryNumber(amounts[method]) + amount * sign;
    if (Math.abs(sum) < SMALLEST_AMOUNT) delete amounts[method];
    else amounts[method] = sum;
  }
  return amounts;
}

const pickLater = (known: unknown, added: unknown) =>
  !known || (toTimestampMs(added) ?? 0) > (toTimestampMs(known) ?? 0) ? added : known;
