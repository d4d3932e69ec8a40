import { dedupeSalesByOrderNumber } from "../../pos/records/saleDeduplication";
import type { StoredRecord } from "./collections";

/**
 * What the pages show: one store's part of a collection. A list is gone through once; until it changes, the same array
 * comes back, so that a page that selects it isn't drawn again:
 *
 *     useCollections(({ suppliers }) => getStoreRecords(suppliers, storeId))
 */
type StoreView<Row> = (rows: readonly Row[], storeId: string) => readonly Row[];
type StoreRow = Pick<StoredRecord, "storeId">;

function rememberView<Row extends StoreRow>(build: StoreView<Row>): StoreView<Row> {
  const known = new WeakMap<readonly Row[], { storeId: string; view: readonly Row[] }>();
  return (rows, storeId) => {
    const last = known.get(rows);
    if (last?.storeId === storeId) return last.view;
    const view = build(rows, storeId);
    known.set(rows, { storeId, view });
    return view;
  };
}

const viewRecords = rememberView<StoreRow>((rows, storeId) => rows.filter((row) => row.storeId === storeId));

/** All that the store has in a collection. */
export function getStoreRecords<Row extends StoreRow>(rows: readonly Row[], storeId: string): readonly Row[] {
  return viewRecords(rows, storeId) as readonly Row[];
}

/** The sales that count: none that was voided, and each once. */
export const getStoreSales = rememberView<StoredRecord>((sales, storeId) => {
  const counted = sales.filter(
    (sale) => sale.storeId === storeId && sale.status !== "canceled" && sale.status !== "deleted",
  );
  return dedupeSalesByOrderNumber(counted, storeId);
});

/** Each order once, whatever became of it. */
export const getStoreOrders = rememberView<StoredRecord>((orders, storeId) =>
  dedupeSalesByOrderNumber(getStoreRecords(orders, storeId), storeId),
);
