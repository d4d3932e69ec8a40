import { generateShortId } from "../../core/rules/codes";
import { getVariantInternalQrCode } from "../../core/rules/productCodes";
import { capitalizeWords, toText } from "../../core/rules/text";
import { normalizeComponentRequirements } from "../stock/componentRecipes";
import { PHOTO_LIMITS } from "./photoLimits";
import { normalizeProductCodeEntries } from "./productCodeEntries";
import { normalizeProductShippingPackage } from "./productPackage";
import { listPhotos } from "./productPhotos";
import type { InventoryProduct, ProductVariant } from "./productRecord";
import { computeOwnStock } from "./productStock";
import { getSelectableVariants, getVariantKey } from "./selectableVariants";

export const DEFAULT_VARIANT_TYPE = "Talla";
/** The variant's type is in `customType`. */
const CUSTOM_VARIANT_TYPE = "Otro";

interface TypedVariant extends ProductVariant {
  customType?: string;
}

interface VariantSave {
  /** The product's variants before the edit. */
  opened?: readonly ProductVariant[];
  /** The product is made of components. */
  componentStockEnabled?: boolean;
  savedAt?: string;
}

/** Variants as they are saved with their product, without the placeholder for "none". */
export function normalizeProductVariants(
  variants: readonly TypedVariant[],
  { opened = [], componentStockEnabled = false, savedAt }: VariantSave = {},
): ProductVariant[] {
  const openedByKey = new Map(opened.map((variant) => [getVariantKey(variant), variant]));
  return getSelectableVariants({ variants: [...variants] }).map((variant) => {
    const before = openedByKey.get(getVariantKey(variant));
    const takesComponents = componentStockEnabled && variant.componentStockEnabled !== false;
    const barcodes = normalizeProductCodeEntries(variant.barcodes, before?.barcodes, savedAt);
    const images = listPhotos(variant).slice(0, PHOTO_LIMITS.variant);
    return {
      id: variant.id || readFormerKey(before) || generateShortId(),
      type: readVariantType(variant) || DEFAULT_VARIANT_TYPE,
      name: capitalizeWords(variant.name),
      stock: takesComponents ? 0 : computeOwnStock({ ...variant, barcodes }, before),
      ...readOwnPrice(variant),
      barcode: toText(variant.barcode).trim(),
      barcodes,
      internalQrEnabled: variant.internalQrEnabled ?? getVariantInternalQrCode(variant) !== "",
      internalQrCode: getVariantInternalQrCode(variant),
      image: images[0] ?? "",
      images,
      componentStockEnabled: takesComponents,
      componentRequirements: takesComponents ? normalizeComponentRequirements(variant.componentRequirements) : [],
      ...normalizeProductShippingPackage(NO_PRODUCT, variant),
    };
  });
}

/** A variant without a parcel of its own is sent in its product's, and keeps no measures. */
const NO_PRODUCT: InventoryProduct = { id: "", name: "" };

/** Lots and waiting sales know an old variant without an id by its name. */
function readFormerKey(before: ProductVariant | undefined): string {
  return before && !before.id ? getVariantKey(before) : "";
}

export function readVariantType({ type, customType }: TypedVariant): string {
  return toText(type === CUSTOM_VARIANT_TYPE ? customType : type).trim();
}

/** The variant's own cost and price; empty where the product's apply. */
function readOwnPrice(variant: ProductVariant): Pick<ProductVariant, "hasDifferentCost" | "cost" | "price"> {
  return variant.hasDifferentCost
    ? { hasDifferentCost: true, cost: Number(variant.cost) || 0, price: Number(variant.price) || 0 }
    : { hasDifferentCost: false, cost: "", price: "" };
}
