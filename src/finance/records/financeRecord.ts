import type { Fields } from "../../core/rules/cloudValues";

/**
 * Money that moved other than by a sale: withdrawals, expenses, advances and the settings of accounts. Older versions
 * and other devices wrote some of them, so every field has to be checked when it is read.
 */
export interface FinanceRecord extends Fields {
  id: string;
  storeId?: string;
}

/** What another part of the application changes in the finances. */
export interface FinanceChanges {
  /** Records that are new or have a new amount. */
  saved: readonly FinanceRecord[];
  removed: readonly FinanceRecord[];
}

/** A sale, or a paid order in the same form. Both count in the finances. */
export interface FinanceSale extends Fields {
  id: string;
  status?: unknown;
  shipping?: unknown;
  items?: unknown;
  total?: unknown;
}
