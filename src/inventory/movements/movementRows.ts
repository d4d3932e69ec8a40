import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { mapInSlices, type SlicedWork, sortInSlices } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { collectAdjustmentMovementRows, type InventoryMovementAdjustment } from "./movementAdjustments";
import { reconstructProductStock } from "./movementBalances";
import type { ProductsById } from "./movementLines";
import type { InventoryMovementRow } from "./movementRow";
import { collectOrderMovementRows, findSaleTellers } from "./orderMovements";
import { collectPurchaseMovementRows } from "./purchaseMovements";
import { collectSaleMovementRows } from "./saleMovements";

/** All records that tell about movements of stock. */
export interface MovementRecords {
  sales: readonly object[];
  orders: readonly object[];
  purchases: readonly object[];
  adjustments: readonly InventoryMovementAdjustment[];
  /**
   * When the books of the last year were closed. The sales until then were removed, so older balances can't be
   * calculated.
   */
  booksClosedAt?: string;
}

interface MovementRequest extends Partial<MovementRecords> {
  products?: readonly InventoryProduct[];
  /** Days as "2026-03-05"; without one there is no limit. */
  dateFrom?: string;
  dateTo?: string;
  productIds?: readonly string[];
  includeAllProducts?: boolean;
}

/**
 * Lists what came in and went out in a period, oldest first. These movements aren't stored anywhere, but read from all
 * of the shop's records. Later ones are needed too, since the balances are calculated back from today's stock:
 *
 *   records ──> rows ──> each once, by time ──> stock of each product, backwards ──> those of the period
 */
export function* buildInventoryMovementRows({
  products = [],
  dateFrom = "",
  dateTo = "",
  productIds = [],
  includeAllProducts = true,
  booksClosedAt = "",
  ...records
}: MovementRequest): SlicedWork<InventoryMovementRow[]> {
  const productsById = new Map(products.map((product) => [firstText(product.id), product]));
  productsById.delete("");
  const collected = yield* collectRows(records, productsById);
  const groups = yield* reconstructMovementStock(yield* sortByTime(collected), productsById, booksClosedAt);

  const selectedIds = new Set(productIds.map((id) => id.trim()).filter(Boolean));
  const [first, last] = [toLocalDayBound(dateFrom), toLocalDayBound(dateTo, true)].map(toIsoText);
  const isReported = ({ dateIso, productId }: InventoryMovementRow) =>
    (!first || dateIso >= first) && (!last || dateIso <= last) && (includeAllProducts || selectedIds.has(productId));
  return yield* sortByTime(groups.flatMap((rows) => rows.filter(isReported)));
}

/**
 * Calculates the stock in the rows of each product or component. The products are in the order in which they first
 * moved.
 */
function* reconstructMovementStock(
  rows: readonly InventoryMovementRow[],
  products: ProductsById,
  booksClosedAt: string,
): SlicedWork<InventoryMovementRow[][]> {
  const byPlace = new Map<string, InventoryMovementRow[]>();
  for (const row of rows) {
    const place = [row.productId, row.componentId, row.isMadeOfComponents].join(":");
    const others = byPlace.get(place);
    if (others) others.push(row);
    else byPlace.set(place, [row]);
  }
  return yield* mapInSlices([...byPlace.values()], (own) =>
    reconstructProductStock(own, products.get(own[0]?.productId ?? ""), booksClosedAt),
  );
}

/** Collects the rows of all records. If a movement is reported twice, the last report counts. */
function* collectRows(
  { sales = [], orders = [], purchases = [], adjustments = [] }: Partial<MovementRecords>,
  products: ProductsById,
): SlicedWork<InventoryMovementRow[]> {
  const tellers = findSaleTellers(sales as readonly Fields[], orders as readonly Fields[]);
  const rows = new Map<string, InventoryMovementRow>();
  const add = (found: readonly InventoryMovementRow[]) => {
    for (const row of found) rows.set(row.id || getNamelessKey(row), row);
  };
  yield* mapInSlices(sales, (sale) => add(collectSaleMovementRows(sale as Fields, products, tellers)));
  yield* mapInSlices(orders, (order) => add(collectOrderMovementRows(order as Fields, products, tellers)));
  yield* mapInSlices(purchases, (purchase) => add(collectPurchaseMovementRows(purchase as Fields, products)));
  for (const [index, adjustment] of adjustments.entries()) {
    add(collectAdjustmentMovementRows(adjustment, index, products));
  }
  return [...rows.values()];
}

const getNamelessKey = ({ dateIso, productId, source, signedQuantity }: InventoryMovementRow) =>
  [dateIso, productId, source, signedQuantity].join(":");

/** Rows of the same time keep their order. */
const sortByTime = (rows: readonly InventoryMovementRow[]) =>
  sortInSlices(rows, (first, second) =>
    first.dateIso === second.dateIso ? 0 : first.dateIso < second.dateIso ? -1 : 1,
  );

/** Returns the first or the last millisecond of a day on the device's calendar. Undefined if the text isn't a day. */
function toLocalDayBound(date: string, isEnd = false): number | undefined {
  const day = date.trim().slice(0, 10);
  const time = new Date(`${day}T${isEnd ? "23:59:59.999" : "00:00:00.000"}`).getTime();
  return Number.isNaN(time) ? undefined : time;
}

const toIsoText = (time: number | undefined) => (time === undefined ? "" : new Date(time).toISOString());
