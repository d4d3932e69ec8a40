/*
 * Turns the raw items of a catalog into the product list of the form. Items first pass a
 * visibility check, then each is converted together with its variants, and whatever has nothing
 * available is dropped. Quantities are capped at MOST_UNITS, which also limits a submitted form.
 */
import { isRecord } from "../../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";
import { getItemThumbnailUrl } from "../../goods/model/productImages";
import type { ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { countOrderableUnits } from "../storefront/products/productState";

import { type FormProduct, MOST_UNITS } from "./formProducts";

/** A product from a published catalog of any version. */
interface CatalogItem {
  id?: string;
  productId?: string;
  inventoryId?: string;
  name?: string;
  title?: string;
  stock?: number;
  variants?: ProductVariant[];
  hidden?: boolean;
  active?: boolean;
  published?: boolean;
  restaurantSoldOut?: boolean;
  madeToOrder?: boolean;
  allowSaleWithoutStock?: boolean;
  [detail: string]: unknown;
}

/**
 * Lists the products that buyers can ask for. A product whose variants are all sold out is left out, whatever its own
 * stock.
 */
export function listFormProducts(items: unknown): FormProduct[] {
  const listed = (asArray(items).filter(isRecord) as CatalogItem[]).filter(isPublicFormProductListed);
  return listed.map(toFormProduct).filter(({ available }) => available > 0);
}

/**
 * Only explicit flags hide an item, so one without hidden, active or published is listed. An item
 * without an id is left out, because a submitted entry needs a product id to be kept.
 */
const isPublicFormProductListed = (item: CatalogItem) =>
  item.hidden !== true && item.active !== false && item.published !== false && getFormProductId(item) !== "";

const getFormProductId = ({ id, productId, inventoryId }: CatalogItem) => firstText(id, productId, inventoryId);

function toFormProduct(item: CatalogItem): FormProduct {
  const known = getSelectableVariants(item);
  const variants = known
    .map((variant) => ({
      id: getVariantKey(variant),
      name: variant.name,
      available: getFormProductAvailability(item, variant),
    }))
    .filter(({ available }) => available > 0);
  // With variants, available counts the variants left, not units: variants with 5 and 0 units give
  // 1. Testing known instead of variants keeps a sold-out product at 0, where it would otherwise
  // fall back to its own stock.
  return {
    id: getFormProductId(item),
    name: firstText(item.name, item.title) || "Producto",
    photo: getItemThumbnailUrl(item),
    details: describeDetails(item, known),
    available: known.length > 0 ? variants.length : getFormProductAvailability(item),
    variants,
  };
}

const getFormProductAvailability = (item: CatalogItem, variant?: ProductVariant) =>
  Math.min(MOST_UNITS, countOrderableUnits(item, variant));

const LONGEST_DETAILS = 300;

function describeDetails(item: CatalogItem, variants: readonly ProductVariant[]): string {
  const { category, categoryName, code, sku, description } = item;
  // Receives the variants before the sold-out ones are filtered out, so their names and codes are
  // still part of the details.
  const codes = variants.flatMap((variant) => [variant.name, variant.code, variant.sku]);
  const texts = [category, categoryName, code, sku, ...codes, description].filter(Boolean).join(" ");
  // Tags become spaces, not nothing, so that "rojo<br>azul" doesn't merge into one word.
  return sanitizePlainText(texts.replace(/<[^>]*>/g, " "), LONGEST_DETAILS);
}
