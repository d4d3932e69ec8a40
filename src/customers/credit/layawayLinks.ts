import { toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toLowerText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { findPartners, readTransactionLinks, toOwnId } from "../../core/rules/transactionLinks";

interface LinkedRecord {
  id?: unknown;
  storeId?: unknown;
  updatedAt?: unknown;
  editedAt?: unknown;
  createdAt?: unknown;
  date?: unknown;
}

interface LinkedSale extends LinkedRecord {
  /** "layaway" for a credit in a list, and for the order that represents it. */
  sourceType?: unknown;
  originalId?: unknown;
  layawayId?: unknown;
}

/** Finds the credit of a sale, an order or a row of a list. */
export function findLayawayForSale<Layaway extends LinkedRecord>(
  sale: LinkedSale,
  layaways: readonly Layaway[],
  storeId = "",
): Layaway | null {
  const ownLayaways = listOwn(layaways, storeId);
  const shownIds = sale.sourceType === "layaway" ? [sale.originalId, sale.id].map(toLayawayId).filter(Boolean) : [];
  const shown = ownLayaways.filter(({ id }) => shownIds.includes(toLayawayId(id)));
  const links = readTransactionLinks({ sourceType: "order", record: sale });
  return pickLatest(shown.length > 0 ? shown : findPartners(links, "layaway", ownLayaways));
}

/** Finds the order that represents a credit in the list of orders. */
export function findOrderForLayaway<Order extends LinkedRecord>(
  layaway: LinkedRecord,
  orders: readonly Order[],
  storeId = "",
): Order | null {
  const links = readTransactionLinks({ sourceType: "layaway", record: layaway });
  return pickLatest(findPartners(links, "order", listOwn(orders, storeId)));
}

const toLayawayId = (id: unknown) => toOwnId("layaway", id);

const listOwn = <Row extends LinkedRecord>(records: readonly Row[], storeId: string) =>
  storeId ? records.filter((record) => record.storeId === storeId) : records;

function pickLatest<Row extends LinkedRecord>(records: readonly Row[]): Row | null {
  return records.reduce<Row | null>((latest, row) => (latest && getTime(latest) >= getTime(row) ? latest : row), null);
}

function getTime({ updatedAt, editedAt, createdAt, date }: LinkedRecord): number {
  return toTimestampMs(updatedAt ?? editedAt ?? createdAt ?? date) ?? 0;
}

/** Does the same for a whole list, but goes through the store's tens of thousands of orders only once. */
export function findOrdersForLayaways<Layaway extends LinkedRecord, Order extends LinkedRecord>(
  layaways: readonly Layaway[],
  orders: readonly Order[],
): Map<Layaway, Order | null> {
  const mentions = new Map<string, Order[]>();
  const listKeys = (record: object) => {
    const { id, orderId, layawayId, sourceId, orderNumber } = toFields(record);
    return [...[id, orderId, layawayId, sourceId].map(toLayawayId), toLowerText(orderNumber).trim()].filter(Boolean);
  };
  for (const layaway of layaways) for (const key of listKeys(layaway)) mentions.set(key, []);
  for (const order of orders) for (const key of listKeys(order)) mentions.get(key)?.push(order);
  return new Map(
    layaways.map((layaway) => {
      const candidates = new Set(listKeys(layaway).flatMap((key) => mentions.get(key) ?? []));
      return [layaway, findOrderForLayaway(layaway, [...candidates])];
    }),
  );
}

/** Finds a credit whose order was voided although its own state doesn't say so. Nothing is owed for it. */
export function findCancelledCredit<Layaway extends LinkedRecord>(
  layaways: readonly Layaway[],
  orders: readonly (LinkedRecord & { status?: unknown })[],
): Set<Layaway> {
  // Only void orders need checking. If several mention the same credit, the latest decides.
  const suspects = [...findOrdersForLayaways(layaways, orders.filter(isVoid))].flatMap(([layaway, order]) =>
    order ? [layaway] : [],
  );
  if (suspects.length === 0) return new Set();
  const linked = findOrdersForLayaways(suspects, orders);
  return new Set(suspects.filter((layaway) => isVoid({ status: linked.get(layaway)?.status })));
}
