import { getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { asArray, firstText, toText } from "../../core/rules/text";
import { createTally } from "../../core/runtime/followedList";
import { workAtOnce, workInSlices } from "../../core/runtime/slices";
import { roundStock } from "../stock/availableStock";
import { getLineStockQuantity } from "../stock/productWeightPricing";
import type { InventoryProduct, ProductVariant } from "./productRecord";
import { getProductTaxonomySearchTerms } from "./productTaxonomy";

/** Products by their own texts or by those of one of their variants, in the list's order. */
export function searchInventoryItems(
  products: readonly InventoryProduct[],
  query: string,
): readonly InventoryProduct[] {
  return query.trim() ? searchProducts(products, query) : products;
}

const searchProducts = createRecordSearch<InventoryProduct>((product) => [
  [
    product.name,
    product.category,
    product.categoryName,
    ...listCodes(product),
    ...getProductTaxonomySearchTerms(product),
    ...(product.variants ?? []).map(({ name }) => name),
  ],
  ...(product.variants ?? []).map((variant) => [variant.name, ...listCodes(variant)]),
]);

export function prepareInventorySearch(products: readonly InventoryProduct[]): () => void {
  return workInSlices(searchProducts.read(products));
}

function listCodes(item: InventoryProduct | ProductVariant): (string | undefined)[] {
  const entries = getProductBarcodeEntries(item);
  return [item.sku, item.code, item.barcode, getProductInternalQrCode(item), ...entries.map(({ code }) => code)];
}

interface StoredSale {
  id?: unknown;
  items?: unknown;
}

/** A sale's line, as any version has stored it. */
export interface SoldLine {
  productId?: unknown;
  inventoryId?: unknown;
  baseProductId?: unknown;
  id?: unknown;
  quantity?: unknown;
}

export const getSoldProductId = ({ productId, inventoryId, baseProductId, id }: SoldLine): string =>
  firstText(productId, inventoryId, baseProductId, id);

const followSoldUnits = createTally({
  begin: () => new Map<string, number>(),
  count(soldUnits, { items }: StoredSale, sign) {
    for (const line of asArray(items) as SoldLine[]) {
      const productId = getSoldProductId(line);
      if (!productId) continue;
      soldUnits.set(productId, roundStock((soldUnits.get(productId) ?? 0) + sign * getLineStockQuantity(line)));
    }
  },
});

/**
 * How many units, or how much weight, were sold of each product, by its id. The count goes on from one list of sales to
 * the next, since each sale adds one to tens of thousands.
 */
export const countSoldUnits = (sales: readonly StoredSale[]): ReadonlyMap<string, number> =>
  workAtOnce(followSoldUnits(sales));

export function getProductCodeLabel(product: InventoryProduct): string {
  const internalQrCode = getProductInternalQrCode(product);
  if (internalQrCode) return `QR ${internalQrCode}`;
  const { length } = getProductBarcodeEntries(product);
  return length ? `${length} códigos` : toText(product.barcode) || "Sin código";
}
