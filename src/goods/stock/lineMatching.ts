import { toCompactKey } from "../../core/rules/cloudValues";
import { findProductBarcodeEntry, findVariantBarcodeEntry } from "../../core/rules/productCodes";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import type { InventoryProduct, ProductCodeEntry, ProductVariant } from "../model/productRecord";
import { getSelectableVariants } from "../model/selectableVariants";
import { findProductByCode, findProductById, findProductByName } from "./findProduct";
import type { StoredLine } from "./missingUnits";

interface NamedReference {
  id?: string;
  name?: string;
}

/** What stock is worked out from: a line of the cart, of a stored sale of any age, or what is about to become one. */
export interface StockLine
  extends StoredLine,
    Pick<
      InventoryProduct,
      | "componentStockEnabled"
      | "componentGroupId"
      | "componentGroupIds"
      | "componentRequirements"
      | "madeToOrder"
      | "allowSaleWithoutStock"
      | "restaurantSoldOut"
      | "weightPricingEnabled"
      | "weightPricingUnit"
    > {
  id?: string;
  productId?: string;
  inventoryId?: string;
  productRef?: string;
  baseProductId?: string;
  product?: NamedReference;
  name?: string;
  productName?: string;
  variantId?: string;
  variantName?: string;
  variant?: NamedReference;
  selectedVariant?: NamedReference;
  barcodeCode?: string;
  scannedBarcode?: string;
  barcode?: string;
  quantity?: number;
  stockQuantity?: number;
  weightQuantity?: number;
  manual?: boolean;
  manualCartItem?: boolean;
  source?: string;
}

/** Where a line's units lie: in a product or one of its variants, and perhaps counted under a code. */
export interface LineSource {
  variant?: ProductVariant;
  variantCode?: ProductCodeEntry;
  productCode?: ProductCodeEntry;
  /** The product has variants, and the line names none of them. */
  needsVariant: boolean;
}

/** The line's goods for people to read: "Camisa (M)". */
export function nameLineGoods({ name, variantName }: StockLine, product: InventoryProduct): string {
  const known = firstText(name, product.name) || "Producto";
  return variantName ? `${known} (${variantName})` : known;
}

export function getLineProductRef(line: StockLine): string {
  return firstText(line.productId, line.inventoryId, line.productRef, line.baseProductId, line.product?.id, line.id);
}

/**
 * The code that a line sells from. Rows of the cart carry their product's own barcode besides: it counts only where no
 * choice of a code was recorded, or units from the general stock would be taken from the code.
 */
export function getLineBarcode(line: StockLine): string {
  const chosen = firstText(line.barcodeCode, line.scannedBarcode);
  return chosen || toText(line.barcodeCode ?? line.scannedBarcode ?? line.barcode).trim();
}

/** By id, else by code, else by a name that only one product has. */
export function findLineProduct(
  inventory: readonly InventoryProduct[],
  line: StockLine,
): { product?: InventoryProduct; productId: string } {
  const reference = getLineProductRef(line);
  const product =
    findProductById(inventory, reference) ??
    findProductByCode(inventory, getLineBarcode(line)) ??
    findProductByName(inventory, firstText(line.name, line.productName, line.product?.name));
  return { product, productId: product?.id ?? reference };
}

/** The id says most, then the exact name: a loose comparison would take "1.5 L" for "15 L". */
export function findLineVariant(
  variants: readonly ProductVariant[],
  line: StockLine,
  code: string,
): ProductVariant | undefined {
  const ids = [line.variantId, line.variant?.id, line.selectedVariant?.id].map(toPlainKey).filter(Boolean);
  const names = [line.variantName, line.variant?.name, line.selectedVariant?.name].map(toPlainKey).filter(Boolean);
  const references = [...ids, ...names];
  const looseReferences = references.map(toCompactKey).filter(Boolean);
  return (
    variants.find((variant) => ids.includes(toPlainKey(variant.id))) ??
    variants.find((variant) => [variant.id, variant.name].some((key) => references.includes(toPlainKey(key)))) ??
    variants.find((variant) => [variant.id, variant.name].some((key) => looseReferences.includes(toCompactKey(key)))) ??
    variants.find((variant) => code && toText(variant.barcode).trim() === code)
  );
}

function toPlainKey(reference: string | undefined): string {
  return toLowerText(reference).trim();
}

/** A code that only another variant counts leads to that variant: its units carry the code now. */
export function findLineSource(product: InventoryProduct, line: StockLine): LineSource {
  const variants = getSelectableVariants(product);
  const code = getLineBarcode(line);
  if (variants.length === 0) {
    return { productCode: code ? findProductBarcodeEntry(product, code) : undefined, needsVariant: false };
  }
  const named = findLineVariant(variants, line, code);
  const coded = code ? findVariantBarcodeEntry({ variants: named ? [named, ...variants] : variants }, code) : undefined;
  const variant = coded?.variant ?? named;
  return { variant, variantCode: coded?.entry, needsVariant: !variant };
}
