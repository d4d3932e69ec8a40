import { getProductBarcodeEntries } from "../../../core/rules/productCodes";
import { getProductCodeLabel } from "../../../goods/model/inventoryList";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { getHiddenChannelsLabel } from "../../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { getVariantAvailableStock } from "../../../goods/stock/availableStock";
import { getListTexts } from "./listTexts";

/** What a restaurant says in place of a figure of stock: its kitchen makes what has run out, unless somebody said no. */
export function getInventoryAvailabilityLabel(item: InventoryProduct, stock: number) {
  if (isComponentGroupItem(item)) {
    return stock > 0
      ? { available: true, label: `${stock} unidades disponibles` }
      : { available: false, label: "Sin disponibilidad" };
  }
  if (item.restaurantSoldOut) return { available: false, label: "Agotado" };
  return { available: true, label: stock > 0 ? `${stock} porciones disponibles` : "Disponible por encargo" };
}

/** Empty for what is shown everywhere. */
export function getInventoryHiddenLabel(item: InventoryProduct, restaurantMode: boolean): string {
  const label = getHiddenChannelsLabel(item);
  return restaurantMode ? label.replaceAll("Catalogo Quorvi", "Menú digital") : label;
}

/** What a product belongs to. */
export function getKindLabel(item: InventoryProduct, restaurantMode: boolean): string {
  return isComponentGroupItem(item) ? getListTexts(restaurantMode).group : (item.categoryName ?? "");
}

/** How it is told from its like. Restaurants know their dishes by name. */
export function getIdentityLabel(item: InventoryProduct, restaurantMode: boolean): string {
  if (!isComponentGroupItem(item)) return restaurantMode ? "" : getProductCodeLabel(item);
  const { length } = item.componentItems ?? [];
  if (!restaurantMode) return `${length} componente(s)`;
  return `${length} ${length === 1 ? "insumo" : "insumos"}`;
}

const MAX_CODES = 4;

/** Where the units lie that a product's stock adds up. */
export function listStockDetails(item: InventoryProduct, restaurantMode: boolean): string[] {
  const unit = restaurantMode ? " porciones" : "";
  const parts = item.componentStockEnabled
    ? [getListTexts(restaurantMode).stockOfComponents]
    : getSelectableVariants(item).map((variant) => `${variant.name}: ${getVariantAvailableStock(variant)}${unit}`);
  const codes = restaurantMode ? [] : getProductBarcodeEntries(item).slice(0, MAX_CODES);
  return [...parts, ...codes.map(({ code, quantity }) => `${code}: ${quantity}`)];
}
