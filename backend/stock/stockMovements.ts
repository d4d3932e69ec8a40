import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findVariantByKey } from "../../src/goods/model/selectableVariants";
import { roundStock } from "../../src/goods/stock/availableStock";
import { LOT_SCOPE, PRODUCT_SCOPE, type StockAuditEntry } from "../../src/goods/stock/stockAudit";
import { readMoveTime } from "../../src/inventory/counts/stockChanges";
import { describeHandMovements, type HandMovement } from "../../src/inventory/movements/handMovements";
import type { StorePlace } from "../accessRules";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";

/**
 * All stock that moves without a sale, an order or a purchase to tell of it. Every device's report of movements reads it, and
 * only functions write it: whoever takes goods off the shelf can't leave it out.
 */
export const STOCK_MOVEMENTS = "stock_movements";

interface StockMove {
  /** Names the change: told again, it is the same one. */
  key: string;
  /** Undefined for a new product. */
  before: InventoryProduct | undefined;
  after: InventoryProduct;
  /** Whoever moved it. */
  profileName: string;
  /** What the device that did it calls the change: its own log has it too. */
  changeId: string;
  /** By that device, which may tell of it later. */
  happenedAt?: string;
  type?: HandMovement["type"];
  /** The number of a document that goes with it. */
  reference?: string;
  /** What somebody wrote about it. */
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

/** What the history of a product says of an edit from before movements were noted. */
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
