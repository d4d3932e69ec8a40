import type { Fields } from "../../core/rules/cloudValues";

/**
 * Money that moved, other than a sale's: withdrawals, expenses, advances, and how the store's accounts are set up. Older
 * versions and other devices wrote it, so every field is read with care.
 */
export interface FinanceRecord extends Fields {
  id: string;
  storeId?: string;
}

/** What something else does to the finances when it changes. */
export interface FinanceChanges {
  /** New, or with another amount. */
  saved: readonly FinanceRecord[];
  removed: readonly FinanceRecord[];
}

/** A sale, or a paid order in its form: both count in the finances. */
export interface FinanceSale extends Fields {
  id: string;
  status?: unknown;
  shipping?: unknown;
  items?: unknown;
  total?: unknown;
}
