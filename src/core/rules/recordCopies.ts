import { toLowerText, toText } from "./text";

interface NumberedRecord {
  storeId?: unknown;
  orderNumber?: unknown;
  clientMutationId?: unknown;
}

/**
 * A sale or an order can be stored twice, under two ids and one number: the better copy stays, in its place. A record
 * without a number always does. Numbers are drawn by chance, so once in a while two sales of a day have the same. Their
 * marks differ then, and both stay.
 */
export function keepBetterCopies<Row extends NumberedRecord>(
  records: readonly Row[],
  /** Above 0 when the first is the better copy. */
  compare: (first: Row, second: Row) => number,
  fallbackStoreId = "",
): Row[] {
  const kept = new Map<unknown, Row>();
  for (const record of records) {
    const key = getCopyKey(record, fallbackStoreId, kept);
    const rival = kept.get(key);
    if (!rival || compare(record, rival) > 0) kept.set(key, record);
  }
  const staying = new Set(kept.values());
  return records.filter((record) => staying.has(record));
}

function getCopyKey(record: NumberedRecord, fallbackStoreId: string, kept: Map<unknown, NumberedRecord>): unknown {
  const number = toLowerText(record.orderNumber).trim();
  if (!number) return record;
  const key = `${toText(record.storeId).trim() || fallbackStoreId}::${number}`;
  const mark = record.clientMutationId;
  const otherMark = kept.get(key)?.clientMutationId;
  return mark && otherMark && mark !== otherMark ? `${key}::${mark}` : key;
}
