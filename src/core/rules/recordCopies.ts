import { toLowerText, toText } from "./text";

interface NumberedRecord {
  id?: unknown;
  storeId?: unknown;
  orderNumber?: unknown;
  clientMutationId?: unknown;
}

/**
 * A sale or an order can be stored twice, under two ids and one number: the better copy stays, in its place. A record
 * without a number always does. Anybody who sells can choose the number of a sale, so it tells copies only among old
 * records, which have no marks. Others are copies by their ids, or else a new sale could take the place of one whose cash
 * is missing from the drawer.
 */
export function keepBetterCopies<Row extends NumberedRecord>(
  records: readonly Row[],
  /** Above 0 when the first is the better copy. */
  compare: (first: Row, second: Row) => number,
  fallbackStoreId = "",
): Row[] {
  const marked = new Map(
    records.filter(({ clientMutationId }) => clientMutationId).map((record) => [record.id, record]),
  );
  const kept = new Map<unknown, Row>();
  for (const record of records) {
    const key = getCopyKey(record, fallbackStoreId, marked);
    const rival = kept.get(key);
    if (!rival || compare(record, rival) > 0) kept.set(key, record);
  }
  const staying = new Set(kept.values());
  return records.filter((record) => staying.has(record));
}

function getCopyKey(record: NumberedRecord, fallbackStoreId: string, marked: Map<unknown, NumberedRecord>): unknown {
  const number = toLowerText(record.orderNumber).trim();
  if (!number) return record;
  const key = `${toText(record.storeId).trim() || fallbackStoreId}::${number}`;
  const original = findOriginal(marked.get(record.id) ?? record, marked);
  return original.clientMutationId ? `${key}::${toText(original.id)}` : key;
}

/** Changing a sale once left a copy, with "sale-" before the id. Newer sales begin so themselves, and have their id as mark. */
function findOriginal(record: NumberedRecord, marked: Map<unknown, NumberedRecord>): NumberedRecord {
  const id = toText(record.id);
  const mark = toText(record.clientMutationId);
  if (!id.startsWith("sale-") || (mark && id.startsWith(mark))) return record;
  return marked.get(id.slice("sale-".length)) ?? record;
}
