import { dropClosedOrderMoney, wasEnteredBy } from "../../core/rules/closedBooks";
import { toFields } from "../../core/rules/cloudValues";
import { isOrderPaid, isVoid } from "../../core/rules/orderState";
import { toText } from "../../core/rules/text";
import { listBackupRows, type ParsedBackup } from "../../local-first/backup/backupPreview";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { isOrderAdvance } from "../records/orderAdvances";

/** Finds the advances for work that isn't sold yet. They stay when the books are closed. */
export function createAdvanceFilter(orders: readonly FinanceSale[]): (finance: FinanceRecord) => boolean {
  const openOrderIds = new Set(orders.filter((order) => !isOrderPaid(order) && !isVoid(order)).map(({ id }) => id));
  return (finance) => isOrderAdvance(finance) && openOrderIds.has(toText(finance.orderId));
}

/**
 * The last close has left these advances in the books. Where they come back together with their orders, they are entered
 * anew: otherwise each device would take them for records that the close has deleted. A backup from before the close
 * can't tell which ones it has left.
 */
export function renewOpenAdvances(
  backup: ParsedBackup,
  closedAt: unknown,
  isMissing: (order: FinanceSale) => boolean,
): ParsedBackup {
  const { generatedAt, localData } = backup;
  if (wasEnteredBy({ date: generatedAt }, closedAt)) return backup;
  const orders = listBackupRows(localData, "orders") as FinanceSale[];
  const isOpenAdvance = createAdvanceFilter(dropClosedOrderMoney(orders, closedAt).filter(isMissing));
  const finances = (listBackupRows(localData, "finances") as FinanceRecord[]).map((finance) =>
    isOpenAdvance(finance) && wasEnteredBy(finance, closedAt) ? { ...finance, enteredAt: generatedAt } : finance,
  );
  return { ...backup, localData: { ...toFields(localData), finances } };
}
