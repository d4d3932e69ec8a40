import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { toPlainTextExcerpt } from "../../../core/rules/richText/plainTextExcerpt";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { ProductAddon } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { buildPremiumProductBadges } from "../viewData/shownProducts";

interface Wording {
  restaurantMode: boolean;
  /** Editorial cards say it more briefly. */
  isEditorial?: boolean;
}

/** What the shopper reads of a product before opening it. */
export function describeStock(product: StorefrontProduct, { restaurantMode, isEditorial = false }: Wording): string {
  if (isCatalogItemSoldOut(product)) {
    if (restaurantMode) return "No disponible";
    return isEditorial ? "Agotado" : "Sin stock";
  }
  return product.madeToOrder ? "Por encargo" : "Disponible";
}

/** Something has to be chosen before it can be ordered. */
export const hasOptions = (product: StorefrontProduct): boolean =>
  getSelectableVariants(product).length > 0 || product.addons.some(({ type }: ProductAddon) => type !== "custom");

/** A restaurant's dish isn't sold out: the kitchen doesn't have it now. */
export function listCardBadges(product: StorefrontProduct, most: number, restaurantMode: boolean) {
  return buildPremiumProductBadges(product)
    .slice(0, most)
    .map((badge) => (badge.id === "sold-out" && restaurantMode ? { ...badge, label: "No disponible" } : badge));
}

export const describeProduct = (product: StorefrontProduct, restaurantMode: boolean): string =>
  readExcerpt(product) ||
  (restaurantMode ? "Disponible en el menú del restaurante." : "Producto disponible en la tienda.");

/** A card comes into the page again and again: whenever it is scrolled to, and with each letter of a search. */
const readExcerpt = rememberPerRecord(({ description }: StorefrontProduct) => toPlainTextExcerpt(description, 92));
