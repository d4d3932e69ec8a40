import type { CollectionRef } from "../../core/rules/storeCollections";

/** What a saved workbook holds of a store, and can be deleted. */
export interface ExportedYear {
  storeId: string;
  /** When its records were read: what was sold since isn't in it. */
  exportedAt: string;
  records: readonly CollectionRef[];
}
