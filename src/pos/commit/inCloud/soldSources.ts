import type { SaleCleanupRefs } from "../../../sales/records/saleRecords";

export interface SoldSource {
  collection: "saved_carts" | "discount_requests";
  id: string;
  /** True if other tills can sell from the record. It is there until one of them has. */
  isShared?: boolean;
  /** The state in which the record was sold. In another one, it holds what somebody has put into it since. */
  state?: string;
  /** True if the record belongs to the saved cart, and stays as long as that does. */
  isBesideCart?: boolean;
}

/**
 * Records in the cloud from which the sold cart was loaded. They are deleted with the sale: otherwise they would be
 * sold again. That includes a cart that was put aside without an answer, since it may have arrived.
 */
export function listSoldSources(cleanup: Partial<SaleCleanupRefs> = {}): SoldSource[] {
  const { savedCartId = "", isSavedCartShared: isShared, savedCartState: state } = cleanup;
  const { discountRequestId = "", cartApprovalId = "" } = cleanup;
  const sources: SoldSource[] = [
    { collection: "saved_carts", id: savedCartId, isShared, state },
    { collection: "discount_requests", id: discountRequestId },
    { collection: "discount_requests", id: cartApprovalId, isBesideCart: true },
  ];
  return sources.filter(({ id }) => id);
}
