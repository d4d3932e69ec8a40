import { parseNonNegative } from "../../core/rules/cloudValues";
import { firstText, nameOrDefault } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { countProductUnits } from "../../goods/stock/availableStock";
import { getInventoryStockValue } from "../../goods/stock/stockLots";

/** The stock on the day when the books are closed. */
export function buildYearCloseInventoryRows(inventory: readonly InventoryProduct[], restaurantMode: boolean) {
  const namelessProduct = restaurantMode ? "Plato, bebida o insumo" : "Producto";
  return inventory.map((product) => ({
    Producto: nameOrDefault(product.name, namelessProduct),
    Codigo: firstText(product.barcode) || "-",
    Existencias: countProductUnits(product),
    Costo_Referencia: parseNonNegative(product.cost),
    Precio_Referencia: parseNonNegative(product.price),
    Capital_Existencias: getInventoryStockValue(product),
  }));
}
