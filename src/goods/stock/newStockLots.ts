import type { InventoryProduct, StockLot } from "../model/productRecord";
import { roundStock } from "./availableStock";
import { getStockLotScopes, isLotOf, isStockedByComponents, type StockLotScope } from "./stockLots";

/** The lots for the stock that a product is created with. None if there is no stock, or if it has lots already. */
export function buildInitialStockLots(
  product: InventoryProduct,
  createdAt: string,
): Pick<InventoryProduct, "stockLots"> {
  if (isStockedByComponents(product) || product.stockLots?.length) return {};
  const stockLots = getStockLotScopes(product)
    .filter(({ stock }) => stock > 0)
    .map((scope): StockLot => {
      const lot = buildLot("initial", scope, scope.stock, createdAt);
      return { ...lot, activatedAt: createdAt, status: "active_price" };
    });
  return stockLots.length > 0 ? { stockLots } : {};
}

/** When an edit was made, and the beginning of its lots' ids: an edit that is sent twice adds them once. */
export interface EditOrigin {
  createdAt: string;
  lotIdPrefix: string;
}

interface EditorStockLots {
  stockLots: StockLot[];
  /** The variants, or the product under the empty text, whose stock the edit raises. */
  raisedScopes: ReadonlySet<string>;
}

/**
 * Adds a lot with the edit's cost and price wherever the edit raises the stock. The units of a new variant need no lot
 * unless there are older ones. Those exist where a product has its own units again after variants or components, and
 * the new units would sell for the old lots' price.
 */
export function buildEditorStockLots(
  current: InventoryProduct,
  next: InventoryProduct,
  { createdAt, lotIdPrefix }: EditOrigin,
): EditorStockLots {
  const stockLots = [...(current.stockLots ?? [])];
  const scopesBefore = getStockLotScopes({ ...current, componentStockEnabled: false });
  const stockBefore = new Map(scopesBefore.map(({ variantId, stock }) => [variantId, stock]));
  const raisedScopes = new Set<string>();
  for (const scope of getStockLotScopes(next)) {
    const hasOlderLots = stockLots.some((lot) => isLotOf(lot, scope));
    const before = stockBefore.get(scope.variantId) ?? (hasOlderLots ? 0 : scope.stock);
    const increase = roundStock(scope.stock - before);
    if (increase <= 0) continue;
    raisedScopes.add(scope.variantId);
    const lot = buildLot(lotIdPrefix, scope, increase, createdAt);
    if (stockLots.some(({ id }) => id === lot.id)) continue;
    const activatedAt = before === 0 ? createdAt : "";
    stockLots.push({ ...lot, activatedAt, status: "pending_price_activation", source: "product_editor" });
  }
  return { stockLots, raisedScopes };
}

function buildLot(idPrefix: string, scope: StockLotScope, quantity: number, createdAt: string): StockLot {
  const { variantId, cost, price } = scope;
  const id = `${idPrefix}-${variantId || "product"}`;
  return { id, variantId, quantity, remaining: quantity, cost, price, createdAt };
}
