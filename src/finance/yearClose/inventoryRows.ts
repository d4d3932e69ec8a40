import { parseNonNegative } from "../../core/rules/cloudValues";
import { firstText, nameOrDefault } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { getInventoryStockValue } from "../../inventory/stock/stockLots";
import { getProductTotalStock, getSelectableVariants, getVariantAvailableStock } from "../../pos/stock/lineMatching";

/** What lies on the shelves when the books are closed. */
export function buildYearCloseInventoryRows(inventory: readonly InventoryProduct[], restaurantMode: boolean) {
  const namelessProduct = restaurantMode ? "Plato, bebida o insumo" : "Producto";
  return inventory.map((product) => ({
    Producto: nameOrDefault(product.name, namelessProduct),
    Codigo: firstText(product.barcode) || "-",
    Existencias: getProductTotalStock(product),
    Costo_Referencia: parseNonNegative(product.cost),
    Precio_Referencia: parseNonNegative(product.price),
    Capital_Existencias: getStockCapital(product),
  }));
}

function getStockCapital(product: InventoryProduct): number {
  if (product.stockLots?.length) return getInventoryStockValue(product);
  const productCost = parseNonNegative(product.cost);
  const variants = getSelectableVariants(product);
  if (!variants.length) return getProductTotalStock(product) * productCost;
  return variants.reduce((sum, variant) => {
    const cost = firstText(variant.cost) ? parseNonNegative(variant.cost) : productCost;
    return sum + getVariantAvailableStock(variant) * cost;
  }, 0);
}
