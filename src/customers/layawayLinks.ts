import { firstText, toText } from "../core/rules/text";
import { toTimestampMs } from "../core/rules/timestamps";

interface LinkedRecord {
  id?: unknown;
  storeId?: unknown;
  orderNumber?: unknown;
  layawayId?: unknown;
  updatedAt?: unknown;
  editedAt?: unknown;
  createdAt?: unknown;
  date?: unknown;
}

interface LinkedLayaway extends LinkedRecord {
  orderId?: unknown;
}

interface LinkedOrder extends LinkedRecord {
  /** "layaway" for the order that shows store credit among the others. */
  sourceType?: unknown;
  sourceId?: unknown;
  originalId?: unknown;
}

/** The store credit that a sale or an order belongs to: by its id, by the order that it names, or by their number. */
export function findLayawayForSale<Layaway extends LinkedLayaway>(
  sale: LinkedOrder,
  layaways: readonly Layaway[],
  storeId = "",
): Layaway | null {
  const ownIds = sale.sourceType === "layaway" ? [sale.sourceId, sale.originalId, sale.id] : [];
  const wantedIds = [sale.layawayId, ...ownIds].map(stripLayawayIdPrefix).filter(Boolean);
  return pickLinked(layaways, storeId, [
    ({ id }) => wantedIds.includes(stripLayawayIdPrefix(id)),
    ({ orderId }) => isSameText(orderId, sale.id),
    ({ orderNumber }) => isSameText(orderNumber, sale.orderNumber),
  ]);
}

/** The order that shows store credit among the others. */
export function findOrderForLayaway<Order extends LinkedOrder>(
  layaway: LinkedLayaway,
  orders: readonly Order[],
  storeId = "",
): Order | null {
  const layawayId = stripLayawayIdPrefix(firstText(layaway.id, layaway.layawayId));
  const isOfLayaway = (id: unknown) => layawayId !== "" && stripLayawayIdPrefix(id) === layawayId;
  return pickLinked(orders, storeId, [
    ({ id }) => isSameText(id, layaway.orderId),
    ({ layawayId: named, sourceType, sourceId }) =>
      isOfLayaway(named) || (sourceType === "layaway" && isOfLayaway(sourceId)),
    ({ orderNumber }) => isSameText(orderNumber, layaway.orderNumber),
  ]);
}

/** Of the first link that leads anywhere, the record that changed last. */
function pickLinked<Row extends LinkedRecord>(
  records: readonly Row[],
  storeId: string,
  links: readonly ((record: Row) => boolean)[],
): Row | null {
  const ownRecords = storeId ? records.filter((record) => record.storeId === storeId) : records;
  const found = links.map((isLinked) => ownRecords.filter(isLinked)).find((linked) => linked.length > 0) ?? [];
  return found.reduce<Row | null>((latest, row) => (latest && getTime(latest) >= getTime(row) ? latest : row), null);
}

function getTime({ updatedAt, editedAt, createdAt, date }: LinkedRecord): number {
  return toTimestampMs(updatedAt ?? editedAt ?? createdAt ?? date) ?? 0;
}

const isSameText = (text: unknown, wanted: unknown) =>
  toText(wanted).trim() !== "" && toText(text).trim() === toText(wanted).trim();

/** Orders name the credit with it or without. */
const stripLayawayIdPrefix = (id: unknown) =>
  toText(id)
    .trim()
    .replace(/^layaway-/, "");
