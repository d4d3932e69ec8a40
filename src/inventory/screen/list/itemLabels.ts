import { getProductBarcodeEntries } from "../../../core/rules/productCodes";
import { getProductCodeLabel } from "../../../goods/model/inventoryList";
import { isComponentGroupItem } from "../../../goods/model/itemKinds";
import { getHiddenChannelsLabel } from "../../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { getVariantAvailableStock } from "../../../goods/stock/availableStock";
import type { InventoryItemView } from "./itemView";
import { getListTexts } from "./listTexts";

/**
 * Describes a dish's availability, which restaurants see instead of a number. The kitchen makes what has run out,
 * unless somebody has marked it as sold out, or its ingredients have run out too.
 */
export function getInventoryAvailabilityLabel(item: InventoryProduct, stock: number, isSoldOut: boolean) {
  if (isComponentGroupItem(item)) {
    return stock > 0
      ? { available: true, label: `${stock} unidades disponibles` }
      : { available: false, label: "Sin disponibilidad" };
  }
  if (isSoldOut) return { available: false, label: "Agotado" };
  return { available: true, label: stock > 0 ? `${stock} porciones disponibles` : "Disponible por encargo" };
}

/** Returns an empty text for a product that is shown everywhere. */
export function getInventoryHiddenLabel(item: InventoryProduct, restaurantMode: boolean): string {
  const label = getHiddenChannelsLabel(item);
  return restaurantMode ? label.replaceAll("Catalogo Quorvi", "Menú digital") : label;
}

/** Returns the product's category, or says that it is a component group. */
export function getKindLabel(item: InventoryProduct, restaurantMode: boolean): string {
  return isComponentGroupItem(item) ? getListTexts(restaurantMode).group : (item.categoryName ?? "");
}

/** Returns what tells a product from similar ones. Restaurants know their dishes by name. */
export function getIdentityLabel(item: InventoryProduct, restaurantMode: boolean): string {
  if (!isComponentGroupItem(item)) return restaurantMode ? "" : getProductCodeLabel(item);
  const { length } = item.componentItems ?? [];
  if (!restaurantMode) return `${length} componente(s)`;
  return `${length} ${length === 1 ? "insumo" : "insumos"}`;
}

const MAX_CODES = 4;

/** Lists the places whose units add up to the product's stock. */
export function listStockDetails({
  item,
  isMadeOfComponents,
  restaurantMode,
}: Pick<InventoryItemView, "item" | "isMadeOfComponents" | "restaurantMode">): string[] {
  const unit = restaurantMode ? " porciones" : "";
  const parts = isMadeOfComponents
    ? [getListTexts(restaurantMode).stockOfComponents]
    : getSelectableVariants(item).map((variant) => `${variant.name}: ${getVariantAvailableStock(variant)}${unit}`);
  const codes = restaurantMode ? [] : getProductBarcodeEntries(item).slice(0, MAX_CODES);
  return [...parts, ...codes.map(({ code, quantity }) => `${code}: ${quantity}`)];
}
