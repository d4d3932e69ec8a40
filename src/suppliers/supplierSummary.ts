/*
 * Counts suppliers, open debts and payments and picks out the latest purchases, working only on
 * the lists it is given. Purchases first pass through `listPurchases`, which filters and sorts
 * them, and the newest few are then cut off. A list that is left out counts as empty.
 */
import { isVoid } from "../core/rules/orderState";
import { toText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { getOwedAmount, isOpenPayable, type SupplierPayableRecord } from "./payables";
import type { SupplierPurchaseRecord } from "./purchases";
import type { SupplierRecord } from "./supplierRecord";

export interface SupplierSummary {
  supplierCount: number;
  activeDebtCount: number;
  totalDebt: number;
  /**
   * Never more than `MOST_RECENT`: with nine listed purchases it is still 6.
   */
  recentPurchaseCount: number;
  paymentCount: number;
  /** The latest purchases, newest first. */
  recentPurchases: SupplierPurchaseRecord[];
}

const MOST_RECENT = 6;

/** Lists what was bought and not taken back, newest first. */
export const listPurchases = rememberPerRecord(
  (purchases: readonly SupplierPurchaseRecord[]): readonly SupplierPurchaseRecord[] => {
    // A date that can't be parsed gives NaN, which would upset the sort. As 0 it counts as 1970
    // and goes to the end.
    const getTime = ({ createdAt }: SupplierPurchaseRecord) => Date.parse(toText(createdAt)) || 0;
    // `filter` makes a new array, so sorting it leaves the caller's read-only list in its order.
    return purchases
      .filter((purchase) => !purchase.standaloneInvoice && !purchase.invoiceOnly && !isVoid(purchase))
      .sort((one, other) => getTime(other) - getTime(one));
  },
);

export function summarizeSuppliers({
  suppliers = [],
  purchases = [],
  payables = [],
  payments = [],
}: {
  suppliers?: readonly Pick<SupplierRecord, "status">[];
  purchases?: readonly SupplierPurchaseRecord[];
  payables?: readonly SupplierPayableRecord[];
  payments?: readonly object[];
}): SupplierSummary {
  const debts = payables.filter(isOpenPayable);
  const recentPurchases = listPurchases(purchases).slice(0, MOST_RECENT);
  return {
    supplierCount: suppliers.filter(({ status }) => status !== "deleted").length,
    activeDebtCount: debts.length,
    totalDebt: debts.reduce((total, debt) => total + getOwedAmount(debt), 0),
    recentPurchaseCount: recentPurchases.length,
    paymentCount: payments.length,
    recentPurchases,
  };
}
