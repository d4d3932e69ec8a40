import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { StorefrontProduct } from "../../../catalog/storefront/storefrontProps";
import { toPlainTextExcerpt } from "../../../core/rules/richText/plainTextExcerpt";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { ProductAddon } from "../../../goods/model/productRecord";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { buildPremiumProductBadges } from "../viewData/shownProducts";

interface Wording {
  restaurantMode: boolean;
  /** True for editorial cards, which use shorter texts. */
  isEditorial?: boolean;
}

/** Tells buyers on the card whether the product is available. */
export function describeStock(product: StorefrontProduct, { restaurantMode, isEditorial = false }: Wording): string {
  if (isCatalogItemSoldOut(product)) {
    if (restaurantMode) return "No disponible";
    return isEditorial ? "Agotado" : "Sin stock";
  }
  return product.madeToOrder ? "Por encargo" : "Disponible";
}

/** Returns true when the buyer has to choose something before ordering. */
export const hasOptions = (product: StorefrontProduct): boolean =>
  getSelectableVariants(product).length > 0 || product.addons.some(({ type }: ProductAddon) => type !== "custom");

/** Returns the badges of a card. Restaurants call a dish unavailable instead of sold out. */
export function listCardBadges(product: StorefrontProduct, most: number, restaurantMode: boolean) {
  return buildPremiumProductBadges(product)
    .slice(0, most)
    .map((badge) => (badge.id === "sold-out" && restaurantMode ? { ...badge, label: "No disponible" } : badge));
}

export const describeProduct = (product: StorefrontProduct, restaurantMode: boolean): string =>
  readExcerpt(product) ||
  (restaurantMode ? "Disponible en el menú del restaurante." : "Producto disponible en la tienda.");

/** Cached, since a card is drawn again whenever somebody scrolls to it or types a letter of a search. */
const readExcerpt = rememberPerRecord(({ description }: StorefrontProduct) => toPlainTextExcerpt(description, 92));
