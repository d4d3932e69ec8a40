import { getProductBarcodeEntries, getProductInternalQrCode } from "../../core/rules/productCodes";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { asArray, firstText, toText } from "../../core/rules/text";
import { workInSlices } from "../../core/runtime/slices";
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

/** Units, or weight, by product id. The caller chooses which sales count. */
export function countSoldUnitsByProduct(sales: readonly StoredSale[]): Map<string, number> {
  const soldUnits = new Map<string, number>();
  for (const sale of sales) {
    for (const line of asArray(sale.items) as SoldLine[]) {
      const productId = getSoldProductId(line);
      if (productId) soldUnits.set(productId, (soldUnits.get(productId) ?? 0) + getLineStockQuantity(line));
    }
  }
  return soldUnits;
}

const counted = { sales: [] as readonly StoredSale[], units: new Map<string, number>() };

/**
 * Of a store that goes on selling. Each sale adds one to tens of thousands, and the cloud's answer changes it: only what is
 * new since the last time is read.
 */
export function countSoldUnits(sales: readonly StoredSale[]): ReadonlyMap<string, number> {
  const { sales: before, units } = counted;
  const add = (changed: readonly StoredSale[], sign: 1 | -1) => {
    for (const [id, sold] of countSoldUnitsByProduct(changed)) {
      units.set(id, roundStock((units.get(id) ?? 0) + sign * sold));
    }
  };
  add(listChanged(before, sales), -1);
  add(listChanged(sales, before), 1);
  counted.sales = sales;
  return units;
}

function listChanged(sales: readonly StoredSale[], others: readonly StoredSale[]): StoredSale[] {
  return sales.filter((sale, place) => sale !== others[place]);
}

export function getProductCodeLabel(product: InventoryProduct): string {
  const internalQrCode = getProductInternalQrCode(product);
  if (internalQrCode) return `QR ${internalQrCode}`;
  const { length } = getProductBarcodeEntries(product);
  return length ? `${length} códigos` : toText(product.barcode) || "Sin código";
}
