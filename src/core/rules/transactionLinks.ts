import type { Fields } from "./cloudValues";
import { toLowerText, toText } from "./text";
import { toTimestampMs } from "./timestamps";

export type OrderSourceType = "order" | "sale" | "layaway";

/** The ids and numbers by which an order, its sale and its store credit refer to one another. */
export interface TransactionLinks {
  kind: OrderSourceType;
  id: string;
  number: string;
  /** The id of the attempt that recorded it, where it is known. */
  mark: unknown;
  /** The ids of the others that it names; empty where it names none. */
  partners: Record<OrderSourceType, string>;
}

interface LinkedRow {
  sourceType: OrderSourceType;
  record: object;
}

/** Reads the links of a row, or of anything else that has a record and names its kind. */
export function readTransactionLinks({ sourceType: kind, record: stored }: LinkedRow): TransactionLinks {
  const record = stored as Fields;
  const { saleId, layawayId, orderId, deliveredFromOrderId } = record;
  // An order can name what it came from without saying of which kind that is.
  const sourceId = kind === "order" ? record.sourceId : "";
  return {
    kind,
    id: toOwnId(kind, record.id),
    number: toLowerText(record.orderNumber).trim(),
    mark: record.clientMutationId,
    partners: {
      order: kind === "order" ? "" : toOwnId("order", orderId || deliveredFromOrderId),
      sale: kind === "sale" ? "" : toOwnId("sale", saleId || sourceId),
      layaway: kind === "layaway" ? "" : toOwnId("layaway", layawayId || sourceId),
    },
  };
}

const PREFIXES: Record<OrderSourceType, RegExp | null> = { order: null, sale: /^(sale-)+/, layaway: /^(layaway-)+/ };

/** Older records name a sale or store credit as lists do, with its kind in front. */
export function toOwnId(kind: OrderSourceType, id: unknown): string {
  if (!id) return "";
  const text = toText(id).trim();
  const prefix = PREFIXES[kind];
  return prefix ? text.replace(prefix, "") : text;
}

/**
 * Whether two records tell of one transaction. Their ids say so. Numbers are drawn by chance, so two of a day can have the
 * same: it counts only where neither record names another partner, and no marks tell them apart.
 */
export function areLinked(first: TransactionLinks, second: TransactionLinks): boolean {
  const isNamed = first.partners[second.kind] !== "" || second.partners[first.kind] !== "";
  return isNamed ? areLinkedById(first, second) : hasSameNumber(first, second);
}

function areLinkedById(first: TransactionLinks, second: TransactionLinks): boolean {
  if (first.kind === second.kind) return first.id !== "" && first.id === second.id;
  return names(first, second) || names(second, first);
}

function names(first: TransactionLinks, second: TransactionLinks): boolean {
  const named = first.partners[second.kind];
  return named !== "" && named === second.id;
}

/**
 * Whether a record says that it belongs to another one of this kind. Whoever sells can add a record that names any other:
 * that alone mustn't void a stranger's sale or debt together with it.
 */
export const isOfAnother = (partner: TransactionLinks, { kind, id }: TransactionLinks): boolean =>
  partner.partners[kind] !== "" && partner.partners[kind] !== id;

const SALES_NAMED_SINCE_MS = Date.parse("2026-12-30");

/**
 * Whether an order counts as sold only by the sale that it names itself. Whoever sells can write a sale that names any order,
 * or has its number, and would hide its money and goods. Of older orders, some are only found that way: they stay as they
 * were told.
 */
export const namesOwnSale = ({ createdAt, date }: { createdAt?: unknown; date?: unknown }): boolean =>
  (toTimestampMs(createdAt || date) ?? 0) >= SALES_NAMED_SINCE_MS;

/**
 * Finds the records of one kind that belong to the same transaction: those that it names, else those that name it, else
 * those with its number. Several are copies of one.
 */
export function findPartners<Row extends object>(
  links: TransactionLinks,
  sourceType: OrderSourceType,
  records: readonly Row[],
): Row[] {
  const candidates = records
    .filter(createMentionCheck(links, sourceType))
    .map((record) => ({ record, links: readTransactionLinks({ sourceType, record }) }));
  for (const isPartner of [names, areLinkedById, areLinked]) {
    const found = candidates.filter((candidate) => isPartner(links, candidate.links));
    if (found.length > 0) return found.map(({ record }) => record);
  }
  return [];
}

const LINKING_FIELDS = ["id", "saleId", "orderId", "deliveredFromOrderId", "layawayId", "sourceId"];

/**
 * Sorts out nearly all records before their links are read: a menu asks while it opens, and a store has tens of thousands.
 * What mentions neither an id nor the number has nothing to do with it.
 */
function createMentionCheck({ id, number, partners }: TransactionLinks, sourceType: OrderSourceType) {
  const ids = [id, partners[sourceType]].filter(Boolean);
  const isMentioned = (value: unknown) => Boolean(value) && ids.some((wanted) => toText(value).includes(wanted));
  return (record: object) =>
    LINKING_FIELDS.some((field) => isMentioned((record as Fields)[field])) ||
    (number !== "" && toLowerText((record as Fields).orderNumber).includes(number));
}

/** Two sales, or two orders, are copies of one then. */
export function hasSameNumber(first: TransactionLinks, second: TransactionLinks): boolean {
  const areToldApart = Boolean(first.mark && second.mark) && first.mark !== second.mark;
  return first.number !== "" && first.number === second.number && !areToldApart;
}
