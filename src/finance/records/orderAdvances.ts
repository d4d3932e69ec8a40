import { getCreditAdvance } from "../../core/rules/orderState";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { firstText, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { FinanceRecord, FinanceSale } from "./financeRecord";

const CREDIT_ADVANCE = "store_credit_advance";

/** What was paid of goods taken on credit, as far as their order says it alone. */
export const isCreditAdvance = ({ category }: FinanceRecord) => category === CREDIT_ADVANCE;

/** Money paid for an order before it counts as sold: for a made-to-order piece, or for goods taken on credit. */
export const isOrderAdvance = ({ category, orderId }: FinanceRecord) =>
  (toText(category).startsWith("made_to_order_") || category === CREDIT_ADVANCE) && Boolean(orderId);

/**
 * Adds what customers have paid towards open credit. No finance record exists for it, since each order says how much
 * was paid. Advances that name the same order are part of that amount.
 */
export function addCreditAdvances(
  finances: readonly FinanceRecord[],
  orders: readonly FinanceSale[],
): readonly FinanceRecord[] {
  const advances = orders.map(readCreditAdvance).filter((advance) => advance !== null);
  if (!advances.length) return finances;
  const noted = new Map<string, number>();
  for (const { orderId, amount } of finances.filter(isOrderAdvance)) {
    noted.set(toText(orderId), (noted.get(toText(orderId)) ?? 0) + toAmount(amount));
  }
  const missing = advances.map((advance) => {
    const known = noted.get(advance.orderId);
    return known ? { ...advance, amount: subtractAmount(advance.amount, known) } : advance;
  });
  return [...finances, ...missing.filter(({ amount }) => amount > 0)];
}

const readCreditAdvance = rememberPerRecord((order: FinanceSale) => {
  const amount = getCreditAdvance(order);
  if (!amount) return null;
  const { id: orderId, storeId, orderNumber, layawayLastPaidAt, updatedAt, date, createdAt } = order;
  return {
    id: `credit-advance-${orderId}`,
    storeId: toText(storeId),
    orderId,
    orderNumber,
    type: "capital",
    financeDirection: "income",
    category: CREDIT_ADVANCE,
    amount,
    note: `Abonos fiado ${firstText(orderNumber, orderId)}`,
    // Older orders say only when they were changed last, which is mostly by a payment.
    date: layawayLastPaidAt || updatedAt || date || createdAt,
  };
});

const getSoldOrderId = rememberPerRecord(({ orderId, sourceOrderId, deliveredFromOrderId }: FinanceSale) =>
  firstText(orderId, sourceOrderId, deliveredFromOrderId),
);

/** Leaves out advances of orders that count as sold: their money would count twice. */
export function dropSoldAdvances(
  finances: readonly FinanceRecord[],
  financeSales: readonly FinanceSale[],
): readonly FinanceRecord[] {
  const advancedIds = new Set(finances.filter(isOrderAdvance).map(({ orderId }) => toText(orderId)));
  if (!advancedIds.size) return finances;
  const soldIds = new Set(financeSales.map(getSoldOrderId).filter((id) => advancedIds.has(id)));
  return finances.filter((record) => !isOrderAdvance(record) || !soldIds.has(toText(record.orderId)));
}
