import type { Fields } from "../core/rules/cloudValues";
import { listNamedIds } from "./discardOperation";
import { type RestoredRecord, type ReturningCollection, returningCollections } from "./restoredRecords";

/** A cashier's turn goes to the cloud by itself: not everybody may bring back one that is closed. */
export const companyCollections = returningCollections.filter((name) => name !== "shifts");

/** Named by many records that have nothing to do with one another. */
const SHARED: readonly ReturningCollection[] = ["customers", "suppliers", "finances", "shifts"];

/** In which fields a record says to what it belongs. */
const LINKS = [
  ...["orderId", "deliveredFromOrderId", "saleId", "layawayId", "sourceId"],
  ...["purchaseId", "payableId", "supplierPurchaseId", "supplierPayableId"],
];

/**
 * What goes with a restored record to the cloud: an order's sale, its customer and the payments for it, or all that was paid
 * of a debt. Otherwise their money would count on this device, and on no other.
 */
export function findCompany(first: RestoredRecord, restored: readonly RestoredRecord[]): RestoredRecord[] {
  let company = [first];
  for (let size = 0; size < company.length; ) {
    size = company.length;
    const deals = company.filter(({ collection }) => !SHARED.includes(collection)).map(({ record }) => record);
    const dealIds = new Set<unknown>(deals.map(({ id }) => id));
    const namedIds = new Set(listNamedIds(deals));
    const belongs = ({ record }: RestoredRecord) =>
      namedIds.has(record.id) || LINKS.some((field) => dealIds.has((record as Fields)[field]));
    company = [first, ...restored.filter((other) => other.record.id !== first.record.id && belongs(other))];
  }
  return company;
}
