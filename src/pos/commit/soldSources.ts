import type { SaleCleanupRefs } from "../../sales/records/saleRecords";

export interface SoldSource {
  collection: "saved_carts" | "discount_requests";
  id: string;
  /** Other tills can sell from it: it is there until one of them has. */
  isShared?: boolean;
}

/**
 * What the cloud has of where a sold cart was loaded from. It goes with the sale, or it would be sold once more. Also a cart
 * that was put aside without an answer from the cloud can have arrived there.
 */
export function listSoldSources(cleanup: Partial<SaleCleanupRefs> = {}): SoldSource[] {
  const { savedCartId = "", isSavedCartShared: isShared, discountRequestId = "" } = cleanup;
  const sources: SoldSource[] = [
    { collection: "saved_carts", id: savedCartId, isShared },
    { collection: "discount_requests", id: discountRequestId },
  ];
  return sources.filter(({ id }) => id);
}
