/*
 * Helps to list an inventory: it finds products by a typed text, adds up what was sold of each,
 * and words the label for a product's codes. Search and label both draw on the shared rules for
 * barcodes and internal QR codes. Nothing here changes the records it is given.
 */
import { getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { asArray, firstText, toText } from "../../core/rules/text";
import { getLineStockQuantity } from "../../pos/stock/productWeightPricing";
import type { InventoryProduct, ProductVariant } from "./productRecord";
import { getProductTaxonomySearchTerms } from "./productTaxonomy";

/** Products by their own texts or by those of one of their variants, in the list's order. */
export function searchInventoryItems(
  products: readonly InventoryProduct[],
  query: string,
): readonly InventoryProduct[] {
  // A blank query returns the very same array, not a copy.
  return query.trim() ? searchProducts(products, query) : products;
}

/**
 * The product's texts form one list and each variant's another, so a variant's name and codes stay
 * together.
 */
const searchProducts = createRecordSearch<InventoryProduct>((product) => [
  [
    product.name,
    product.category,
    product.categoryName,
    ...listCodes(product),
    ...getProductTaxonomySearchTerms(product),
  ],
  ...(product.variants ?? []).map((variant) => [variant.name, ...listCodes(variant)]),
]);

/**
 * Fields that a record lacks come through as undefined.
 */
function listCodes(item: InventoryProduct | ProductVariant): (string | undefined)[] {
  const entries = getProductBarcodeEntries(item);
  return [item.sku, item.code, item.barcode, getProductInternalQrCode(item), ...entries.map(({ code }) => code)];
}

interface StoredSale {
  id?: unknown;
  items?: unknown;
}

interface SoldLine {
  productId?: unknown;
  inventoryId?: unknown;
  baseProductId?: unknown;
  id?: unknown;
  quantity?: unknown;
}

/** Units, or weight, by product id. The caller chooses which sales count. */
export function countSoldUnitsByProduct(sales: readonly StoredSale[]): Map<string, number> {
  const soldUnits = new Map<string, number>();
  for (const sale of sales) {
    for (const line of asArray(sale.items) as SoldLine[]) {
      // The order matters: the line's own id is the last resort, after the fields that name a
      // product. A line without any of them is left out of the count.
      const productId = firstText(line.productId, line.inventoryId, line.baseProductId, line.id);
      // Lines of the same product add up, also across sales: quantities of 2 and 3 give 5.
      if (productId) soldUnits.set(productId, (soldUnits.get(productId) ?? 0) + getLineStockQuantity(line));
    }
  }
  return soldUnits;
}

/**
 * An internal QR code comes before all others. Next comes the number of listed codes, so three
 * give "3 códigos", and the plain barcode is shown only when that list is empty.
 */
export function getProductCodeLabel(product: InventoryProduct): string {
  const internalQrCode = getProductInternalQrCode(product);
  if (internalQrCode) return `QR ${internalQrCode}`;
  const { length } = getProductBarcodeEntries(product);
  return length ? `${length} códigos` : toText(product.barcode) || "Sin código";
}
