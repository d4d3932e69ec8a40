import { isValidDocumentId } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import { type OrderSourceType, toOwnId } from "../../core/rules/transactionLinks";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { wentWithItsYear } from "../../pos/sync/goneSales";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { findRelatedLayaway, findRelatedSale } from "../../sales/voiding/voidPlan";
import { OrderRow } from "../list/orderRow";
import { type CancellationShell, listStoreSales } from "./cancellationShell";

const COLLECTIONS = { order: "orders", sale: "sales", layaway: "layaways" } as const;

/** The records that a cancellation changes, in their present state. */
export interface CurrentRecords {
  entry: OrderListEntry;
  /** The stored record that the entry shows. */
  record: StoreRow;
  /** The sale that goes with the entry, or that the entry shows; empty without one. The same of store credit. */
  sales: StoreRow[];
  layaways: StoreRow[];
  /** When the books were closed with which the entry's sale went; empty if it didn't. */
  saleClosedAt: string;
}

/** The entry in its present state: somebody may have changed it while the reason was written. */
export function findCurrentEntry({ data }: CancellationShell, entry: OrderListEntry): OrderListEntry {
  const { sourceType } = entry;
  const records = { order: data.orders, sale: data.allSales, layaway: data.layaways }[sourceType];
  const id = getRecordId(entry);
  const record = records.find((candidate) => candidate.id === id);
  return record ? new OrderRow(sourceType, record).entry : entry;
}

/** Where the record is that the entry shows. */
export const findRecord = (entry: OrderListEntry) => {
  return { collection: COLLECTIONS[entry.sourceType], record: { id: getRecordId(entry) } };
};

/** The id under which the entry's record is stored. */
const getRecordId = ({ sourceType, id, saleId, layawayId }: OrderListEntry) =>
  toText({ order: id, sale: saleId, layaway: layawayId }[sourceType]);

/**
 * The records as the cloud has them. Another device may have handed the order over meanwhile, with a sale that this one
 * doesn't know. Undefined for an entry that the store no longer has.
 */
export async function readCurrentRecords(
  shell: CancellationShell,
  shown: OrderListEntry,
): Promise<CurrentRecords | undefined> {
  const { activeStoreId, shippingOwnerUid } = shell.settings;
  const place = { ownerUid: shippingOwnerUid, storeId: activeStoreId };
  const cloud = new CloudCopies(shippingOwnerUid);
  const { sourceType } = shown;
  const id = getRecordId(shown);
  const stored = await cloud.get(COLLECTIONS[sourceType], id);
  if (!stored || (stored.storeId || activeStoreId) !== activeStoreId) return undefined;
  const record = { ...stored, id };
  const { entry } = new OrderRow(sourceType, record);

  let saleClosedAt = "";
  const readRelated = async (kind: Exclude<OrderSourceType, "order">, namedId: unknown, known: StoreRow | null) => {
    const ownId = toOwnId(kind, namedId);
    const isKnown = known !== null && ["", toOwnId(kind, known.id)].includes(ownId);
    // Older records are stored with their kind in front of their id, or only named so.
    const ids = [firstText(namedId), ownId, isKnown ? known.id : ""].filter(isValidDocumentId);
    for (const relatedId of new Set(ids)) {
      const related = await cloud.get(COLLECTIONS[kind], relatedId);
      if (related) return [{ ...related, id: relatedId }];
    }
    const [saleId] = kind === "sale" ? ids : [];
    if (!saleId) return [];
    if (await wentWithItsYear({ order: record, saleId }, place, cloud)) {
      saleClosedAt = toText((await cloud.get("stores", activeStoreId))?.financesClosedAt);
      return [];
    }
    // A sale that is gone was deleted, and its stock came back then.
    return [{ id: saleId, status: "deleted" }];
  };
  const [sales, layaways] = await Promise.all([
    readRelated("sale", entry.saleId, findRelatedSale(entry, listStoreSales(shell))),
    readRelated("layaway", entry.layawayId, findRelatedLayaway(entry, shell.data.layaways)),
  ]);
  return { entry, record, sales, layaways, saleClosedAt };
}
