import { firstText, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { FinanceRecord, FinanceSale } from "./financeRecord";

/** What was paid for something that is made first, before the order counts as sold. */
export const isOrderAdvance = ({ category, orderId }: FinanceRecord) =>
  toText(category).startsWith("made_to_order_") && Boolean(orderId);

const getSoldOrderId = rememberPerRecord(({ orderId, sourceOrderId, deliveredFromOrderId }: FinanceSale) =>
  firstText(orderId, sourceOrderId, deliveredFromOrderId),
);

/** Without the advances of orders that count by now: their money would count twice. */
export function dropSoldAdvances(
  finances: readonly FinanceRecord[],
  financeSales: readonly FinanceSale[],
): readonly FinanceRecord[] {
  const advancedIds = new Set(finances.filter(isOrderAdvance).map(({ orderId }) => toText(orderId)));
  if (!advancedIds.size) return finances;
  const soldIds = new Set(financeSales.map(getSoldOrderId).filter((id) => advancedIds.has(id)));
  return finances.filter((record) => !isOrderAdvance(record) || !soldIds.has(toText(record.orderId)));
}
