import type { FinanceRecord } from "../finance/records/financeRecord";
import { isLocalFirstPending } from "../local-first/recordStamps";
import { hasPayments, type SupplierPayableRecord } from "./payables";
import type { SupplierPurchaseRecord } from "./purchases";

interface CancellationFacts {
  purchase: SupplierPurchaseRecord;
  debt: SupplierPayableRecord | undefined;
  expense: FinanceRecord | undefined;
  profileId: string | undefined;
  /** Whether the person may delete expenses that others have recorded. */
  mayKeepBooks: boolean;
  isOnline: boolean;
}

/** Returns the code of what stands in the way of cancelling a purchase, as far as this device knows. */
export function findCancellationObstacle(facts: CancellationFacts): string | undefined {
  const { purchase, debt, expense, profileId, mayKeepBooks, isOnline } = facts;
  if (debt && hasPayments(debt)) return "supplier-purchase-paid";
  if (expense && expense.profileId !== profileId && !mayKeepBooks) return "supplier-purchase-of-others";
  if (!isOnline) return "supplier-purchase-offline";
  return isLocalFirstPending(purchase) ? "supplier-purchase-waiting" : undefined;
}
