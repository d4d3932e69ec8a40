import { toText } from "../../core/rules/text";
import type { CatalogInboxEntry } from "../../sales/inbox/catalogInbox";
import { createStoredList } from "./storedList";

/** An order that left this device's inbox. The cloud may go on listing it for a while. */
export interface DeletedCatalogOrder extends CatalogInboxEntry {
  deletedAt: string;
  deletedLocalOnly: true;
}

export const { load: loadDeletedCatalogOrders, save: saveDeletedCatalogOrders } = createStoredList<DeletedCatalogOrder>(
  {
    name: "deleted-catalog-orders",
    limit: 120,
    getIdentity: ({ id }) => toText(id).trim(),
    getTime: ({ deletedAt }) => deletedAt,
  },
);

export function markCatalogOrderDeleted(
  order: CatalogInboxEntry,
  deletedAt: string = new Date().toISOString(),
): DeletedCatalogOrder {
  return { ...order, deletedAt, deletedLocalOnly: true };
}
