import { isVoid } from "../../core/rules/orderState";
import { toLowerText } from "../../core/rules/text";
import { dedupeSalesByOrderNumber, pickPreferredSaleRecord } from "../../sales/records/saleDeduplication";
import type { StoredRecord } from "./collections";

/**
 * What the pages show: one store's part of a collection. Until the list changes, the same array comes back, so that a page
 * that selects it isn't drawn again:
 *
 *     useCollections(({ suppliers }) => getStoreRecords(suppliers, storeId))
 */
type StoreRow = Pick<StoredRecord, "storeId">;

const knownRecords = new WeakMap<readonly StoreRow[], Map<string, readonly StoreRow[]>>();

/** All records of a store in a collection. */
export function getStoreRecords<Row extends StoreRow>(records: readonly Row[], storeId: string): readonly Row[] {
  const ofStores = knownRecords.get(records) ?? new Map<string, readonly StoreRow[]>();
  const rows = ofStores.get(storeId) ?? records.filter((row) => row.storeId === storeId);
  knownRecords.set(records, ofStores.set(storeId, rows));
  return rows as readonly Row[];
}

/** The sales that count: none that was voided, and each once. */
export const getStoreSales = viewDistinct((sale) => !isVoid(sale));

/** The store's sales, voided ones included. */
export const getAllStoreSales = viewDistinct(() => true);

/** The store's orders in any state, each once. */
export const getStoreOrders = viewDistinct(() => true);

interface DistinctView {
  rows: readonly StoredRecord[];
  numbers: Set<string>;
}

const getNumber = ({ orderNumber }: StoredRecord) => toLowerText(orderNumber).trim();

/**
 * A view without second copies. Finding copies takes a comparison of the whole list. Since a sale changes one row of
 * ten thousand, as does the cloud's answer to it, the last view is taken over with that row changed.
 */
function viewDistinct(isShown: (record: StoredRecord) => boolean) {
  const views = new WeakMap<readonly StoredRecord[], Map<string, DistinctView>>();
  const newest = new Map<string, WeakRef<readonly StoredRecord[]>>();

  const build = (records: readonly StoredRecord[], storeId: string): DistinctView => {
    const listed = records.filter((record) => record.storeId === storeId && isShown(record));
    const rows = dedupeSalesByOrderNumber(listed, storeId);
    return { rows, numbers: new Set(rows.map(getNumber).filter(Boolean)) };
  };

  const continueNewest = (records: readonly StoredRecord[], storeId: string): DistinctView | undefined => {
    const before = newest.get(storeId)?.deref() ?? [];
    const last = views.get(before)?.get(storeId);
    if (!last || records.length < before.length) return undefined;
    const isListed = (record: StoredRecord) => record.storeId === storeId && isShown(record);
    const rows = replaceChanged(last.rows, before, records, isListed);
    const added = build(records.slice(before.length), storeId);
    // A number that is there already can be a copy: which one is better, only the whole list tells.
    const addedNumbers = [...added.numbers];
    if (!rows || addedNumbers.some((number) => last.numbers.has(number))) return undefined;
    for (const number of addedNumbers) last.numbers.add(number);
    return { numbers: last.numbers, rows: added.rows.length ? rows.concat(added.rows) : rows };
  };

  return (records: readonly StoredRecord[], storeId: string): readonly StoredRecord[] => {
    const ofStores = views.get(records) ?? new Map<string, DistinctView>();
    const view = ofStores.get(storeId) ?? continueNewest(records, storeId) ?? build(records, storeId);
    views.set(records, ofStores.set(storeId, view));
    newest.set(storeId, new WeakRef(records));
    return view.rows;
  };
}

/** The shown rows with each changed one in its old place, or undefined when others may come or go with it. */
function replaceChanged(
  shown: readonly StoredRecord[],
  before: readonly StoredRecord[],
  records: readonly StoredRecord[],
  isListed: (record: StoredRecord) => boolean,
): readonly StoredRecord[] | undefined {
  let changed: StoredRecord[] | undefined;
  let place = 0;
  for (let index = 0; index < before.length; index++) {
    const [old, record] = [before[index], records[index]];
    if (old === record || !old || !record || !(isListed(old) || isListed(record))) continue;
    place = shown.indexOf(old, place);
    if (place < 0 || !isListed(record) || !staysBestCopy(old, record)) return undefined;
    changed ??= [...shown];
    changed[place] = record;
  }
  return changed ?? shown;
}

function staysBestCopy(old: StoredRecord, record: StoredRecord): boolean {
  return (
    getNumber(old) === getNumber(record) &&
    old.clientMutationId === record.clientMutationId &&
    pickPreferredSaleRecord([record, old]) === record
  );
}
