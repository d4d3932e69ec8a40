import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findVariantByKey } from "../../src/goods/model/selectableVariants";
import { roundStock } from "../../src/goods/stock/availableStock";
import { LOT_SCOPE, PRODUCT_SCOPE, type StockAuditEntry } from "../../src/goods/stock/stockAudit";
import { readMoveTime } from "../../src/inventory/counts/stockChanges";
import { describeHandMovements, type HandMovement } from "../../src/inventory/movements/handMovements";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";

/**
 * The collection of stock that moved without a sale, an order or a purchase. Every device's report of movements reads
 * it. Only functions write it, so that nobody who takes goods off the shelf can leave that out.
 */
export const STOCK_MOVEMENTS = "stock_movements";

interface StockMove {
  /** The id of the change. It is the same when the change is reported again. */
  key: string;
  /** Undefined for a new product. */
  before: InventoryProduct | undefined;
  after: InventoryProduct;
  /** The name of whoever moved the stock. */
  profileName: string;
  /** The id that the device has given to the change. The device's own log has it, too. */
  changeId: string;
  /** When it happened, according to the device, which may report it later. */
  happenedAt?: string;
  type?: HandMovement["type"];
  /** The number of a document that belongs to the movement. */
  reference?: string;
  /** What somebody wrote about the movement. */
  note?: string;
}

export function noteStockMovements(draft: Draft, { ownerUid, storeId }: StorePlace, move: StockMove): void {
  const { key, before, after, type, happenedAt = "", ...said } = move;
  const documents = new PlainDocuments(draft, accountDataPath(ownerUid));
  const times = { createdAt: readMoveTime(happenedAt, draft.now), updatedAt: draft.now };
  for (const [index, movement] of describeHandMovements(before, after, type).entries()) {
    documents.set(STOCK_MOVEMENTS, `${key}-${index}`, { ...movement, ...said, ...times, storeId });
  }
}

/** Adds stock that was edited before movements were recorded, as the product's history knows it. */
export function addEditedStock(documents: PlainDocuments, product: InventoryProduct, edit: StockAuditEntry): void {
  const { id, createdAt, actor, changes } = edit;
  const lots = changes
    .filter(({ scope, field }) => scope.startsWith(LOT_SCOPE) && field === "quantity")
    .map(({ scope, before, after }) => ({ id: scope.slice(LOT_SCOPE.length), units: after - before, createdAt }));
  const stock = changes.filter(({ field }) => field === "stock");
  for (const [index, { scope, before, after }] of stock.entries()) {
    const variantId = scope === PRODUCT_SCOPE ? "" : scope;
    const movement: HandMovement = {
      type: after > before ? "manual_stock_entry" : "stock_edit",
      productId: product.id,
      productNameSnapshot: product.name,
      ...(variantId && { variantId, variantNameSnapshot: findVariantByKey(product, variantId)?.name ?? variantId }),
      difference: roundStock(after - before),
      lots: index === 0 ? lots : [],
    };
    const said = { storeId: product.storeId ?? "", profileName: actor, createdAt, updatedAt: createdAt };
    documents.set(STOCK_MOVEMENTS, `${id}-${index}`, { ...movement, ...said });
  }
}
