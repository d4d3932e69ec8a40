import { listDocumentIds } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { getCatalogOrderBuyer } from "../../../customers/buyer";
import { getCatalogInboxDedupeKey, isPublicFormRecord } from "../../../sales/inbox/catalogInbox";
import { holdsReservedStock } from "../../cart/staleReservations";
import { listFormIdCandidates } from "../buyers/publicForms";
import { getPendingTransferId } from "../manualTransfer";

/** Entries that leave the inbox together. */
export interface InboxDeletion {
  rows: StoreRow[];
  orderIds: string[];
  publicFormIds: string[];
  /** The cart in which an order was put aside, and which is deleted. */
  savedCartId?: string;
}

/** The request to the cloud. It waits in the outbox, also in that of older versions, so no field may be renamed. */
export type CatalogInboxDeletionPayload = {
  kind: "public-catalog-inbox-delete";
  cancelledAt: string;
  orderIds: string[];
  /** Orders whose buyers are told that the store has cancelled them. */
  cancellableOrderIds: string[];
  /** Those of them that this device had sold, and voided. */
  voidedOrderIds: string[];
  publicFormIds: string[];
  transferSessionIds: string[];
  reservedOrderIds: string[];
  /** If set, orders are cancelled only while this saved cart has them. */
  savedCartId?: string;
  ownerUid: string;
};

/**
 * Collects what is deleted with these rows. A person's other forms go too: otherwise the earlier one would appear in
 * its place.
 */
export function collectInboxDeletion(rows: readonly StoreRow[], inbox: readonly StoreRow[]): InboxDeletion {
  const buyers = new Set(rows.filter(isPublicFormRecord).map(getCatalogInboxDedupeKey));
  const related = inbox.filter((row) => buyers.has(getCatalogInboxDedupeKey(row)));
  const orderIds = listDocumentIds([...rows, ...related].map(({ id }) => id));
  const deleted = orderIds.flatMap((orderId) => [...rows, ...related].find(({ id }) => id.trim() === orderId) ?? []);
  const formIds = deleted.filter(isPublicFormRecord).flatMap((form) => listFormIdCandidates(form));
  return { rows: deleted, orderIds, publicFormIds: listDocumentIds(formIds) };
}

/**
 * How many buyers will be told that the store has cancelled their order. Somebody who only answered a form is told
 * nothing.
 */
export function countCancelledBuyers(rows: readonly StoreRow[]): number {
  const orders = rows.filter((row) => !isPublicFormRecord(row));
  return new Set(orders.map((order) => getCatalogOrderBuyer(order).phone || order.id)).size;
}

export function buildInboxDeletionPayload(
  { rows, orderIds, publicFormIds, savedCartId }: InboxDeletion,
  ownerUid: string,
): CatalogInboxDeletionPayload {
  const listIds = (orders: readonly StoreRow[]) => listDocumentIds(orders.map(({ id }) => id));
  return {
    kind: "public-catalog-inbox-delete",
    cancelledAt: new Date().toISOString(),
    orderIds,
    cancellableOrderIds: listIds(rows.filter((row) => !isPublicFormRecord(row))),
    voidedOrderIds: listIds(rows.filter(({ localRestoredOnly }) => localRestoredOnly === true)),
    publicFormIds,
    transferSessionIds: listDocumentIds(rows.map(getPendingTransferId)),
    // Turning a transfer down gives its goods back, too.
    reservedOrderIds: listIds(rows.filter((row) => !getPendingTransferId(row) && holdsReservedStock(row))),
    ...(savedCartId && { savedCartId }),
    ownerUid,
  };
}
