import type { StoreRow } from "../../core/rules/storeRow";
import {
  areLinked,
  hasSameNumber,
  type OrderSourceType,
  readTransactionLinks,
  type TransactionLinks,
  toOwnId,
} from "../../core/rules/transactionLinks";
import { mapInSlices, type SlicedWork, workAtOnce } from "../../core/runtime/slices";
import { dedupeSalesByOrderNumber } from "../../sales/records/saleDeduplication";
import { areSaleAndOrder } from "../../sales/records/saleOrderLinks";
import { OrderRow } from "./orderRow";
import { RelatedRows } from "./relatedRows";

/**
 * All sales, orders and store credit of the store, voided or not. The lists are replaced when they change, never
 * changed in place.
 */
export interface StoreTransactions {
  orders: readonly StoreRow[];
  sales: readonly StoreRow[];
  layaways: readonly StoreRow[];
}

/** In the order in which the list shows them. */
const KINDS = ["order", "sale", "layaway"] as const;

type PerKind<Value> = Record<OrderSourceType, Value>;

interface MergedRecords {
  records: PerKind<readonly StoreRow[]>;
  /** One row for each record, at the record's place. */
  rows: PerKind<OrderRow[]>;
  /** The same rows, without those for which an order, store credit or a better copy stands. */
  listed: PerKind<(OrderRow | undefined)[]>;
  related: RelatedRows;
}

/**
 * The store's orders, then its sales, then its store credit, each transaction once. What changes is compared with what is
 * related to it: one more sale doesn't merge ten thousands again.
 */
export function createOrderList() {
  let merged: MergedRecords = {
    records: { order: [], sale: [], layaway: [] },
    rows: { order: [], sale: [], layaway: [] },
    listed: { order: [], sale: [], layaway: [] },
    related: new RelatedRows(),
  };
  let list: readonly OrderRow[] = [];

  /** Work that is left halfway has changed nothing. */
  return function* follow({ orders, sales, layaways }: StoreTransactions): SlicedWork<readonly OrderRow[]> {
    const { records: before } = merged;
    const records = { order: orders, sale: sales, layaway: layaways };
    if (KINDS.every((kind) => before[kind] === records[kind])) return list;
    const changes = findChanges(before, records);
    if (changes) mergeChanges(merged, records, changes);
    else merged = yield* mergeAll(records);
    const { order, sale, layaway } = merged.listed;
    list = order.concat(sale, layaway).filter((row) => row !== undefined);
    return list;
  };
}

/** Makes the list at once, for a few records or for somebody who waits. */
export const mergeAtOnce = (shop: StoreTransactions) => workAtOnce(createOrderList()(shop));

/** Most sales have nothing to do with any other record, and are told apart from the rest at once. */
function* mergeAll(records: MergedRecords["records"]): SlicedWork<MergedRecords> {
  const related = new RelatedRows();
  const tied = new Set<OrderRow>();
  const rows = yield* mapKinds((kind) =>
    mapInSlices(records[kind], (record) => {
      const row = new OrderRow(kind, record);
      const relatives = related.add(row);
      for (const relative of relatives) tied.add(relative);
      if (relatives.length > 0) tied.add(row);
      return row;
    }),
  );
  const listed = yield* mapKinds((kind) =>
    mapInSlices(rows[kind], (row) => (!tied.has(row) || isListed(row, related) ? row : undefined)),
  );
  return { records, rows, listed, related };
}

function* mapKinds<Value>(read: (kind: OrderSourceType) => SlicedWork<Value>): SlicedWork<PerKind<Value>> {
  return { order: yield* read("order"), sale: yield* read("sale"), layaway: yield* read("layaway") };
}

function mergeChanges(merged: MergedRecords, records: MergedRecords["records"], changes: PerKind<number[]>): void {
  const { rows, listed, related } = merged;
  const touched = new Set<OrderRow>();
  const touch = (row: OrderRow) => {
    for (const relative of [row, ...listRelatives(row, merged)]) {
      touched.add(relative);
      // A record that stands for a row also stands for its copies.
      for (const copy of related.list(readTransactionLinks(relative))) touched.add(copy);
    }
  };
  const added = KINDS.flatMap((kind) =>
    changes[kind].map((place) => {
      const replaced = rows[kind][place];
      if (replaced) touch(replaced);
      if (replaced) related.drop(replaced);
      const row = new OrderRow(kind, records[kind][place] as StoreRow);
      related.add(row);
      rows[kind][place] = row;
      return row;
    }),
  );
  added.forEach(touch);
  for (const row of touched) {
    const place = rows[row.sourceType].indexOf(row);
    if (place >= 0) listed[row.sourceType][place] = isListed(row, related) ? row : undefined;
  }
  merged.records = records;
}

/** A sale that an order names has nearly always its number too. Else it is looked for among all. */
function listRelatives(row: OrderRow, { rows, related }: MergedRecords): readonly OrderRow[] {
  const links = readTransactionLinks(row);
  const relatives = related.list(links);
  const { sale } = links.partners;
  const isNamed = ({ sourceType, record }: OrderRow) => sourceType === "sale" && toOwnId("sale", record.id) === sale;
  return !sale || relatives.some(isNamed) ? relatives : relatives.concat(rows.sale.filter(isNamed));
}

/** More are a reload of the store. */
const MAX_CHANGES = 200;

/** The places at which the lists differ; undefined when records are gone, or when it is faster to begin anew. */
function findChanges(
  before: PerKind<readonly StoreRow[]>,
  after: PerKind<readonly StoreRow[]>,
): PerKind<number[]> | undefined {
  const changes: PerKind<number[]> = { order: [], sale: [], layaway: [] };
  for (const kind of KINDS) {
    const [old, current] = [before[kind], after[kind]];
    if (current.length < old.length) return undefined;
    for (let place = 0; old !== current && place < current.length; place++) {
      if (old[place] !== current[place] && changes[kind].push(place) > MAX_CHANGES) return undefined;
    }
  }
  return changes;
}

function isListed(row: OrderRow, related: RelatedRows): boolean {
  const links = readTransactionLinks(row);
  const isHidden = (copy: TransactionLinks) =>
    copy.kind !== "order" && related.list(copy).some((relative) => standsFor(readTransactionLinks(relative), copy));
  if (isHidden(links)) return false;
  if (row.sourceType === "layaway" || links.number === "") return true;
  const rivals = related.listNumbered(links).filter((rival) => rival !== row && rival.sourceType === row.sourceType);
  if (rivals.length === 0) return true;
  const copies = rivals.map(readTransactionLinks).filter((rival) => hasSameNumber(rival, links));
  return !copies.some(isHidden) && isBestCopy(row, rivals);
}

function isBestCopy({ record }: OrderRow, rivals: readonly OrderRow[]): boolean {
  return dedupeSalesByOrderNumber([record, ...rivals.map((rival) => rival.record)]).includes(record);
}

/** Whether the list shows the first in place of the second. */
function standsFor(first: TransactionLinks, second: TransactionLinks): boolean {
  if (first.kind === "order" && second.kind !== "order" && areLinked(first, second)) {
    return second.kind === "layaway" || areSaleAndOrder(second, first);
  }
  const credit = first.kind === "layaway" ? first.id : first.partners.layaway;
  return first.kind !== "sale" && second.kind === "sale" && credit !== "" && credit === second.partners.layaway;
}
