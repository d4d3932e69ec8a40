import type { StoreRecord } from "../../core/rules/accountRecords";
import { normalizeCatalogCategories } from "../../goods/model/catalogCategories";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { Collections } from "./collections";
import { getStoreRecords } from "./storeRecords";

/**
 * A store's products as its pages show them: each with the name that its category has now. On its record stands the one with which
 * it was last saved. Until a product or a category changes, the same array comes back.
 */
export function getStoreProducts(
  { inventory, stores }: Pick<Collections, "inventory" | "stores">,
  storeId: string,
): readonly InventoryProduct[] {
  const products = getStoreRecords(inventory, storeId);
  const categories = stores.find(({ id }) => id === storeId)?.catalogCategories;
  const known = namedProducts.get(products);
  if (known && known.categories === categories) return known.rows;
  const named = nameCategories(products, categories);
  const rows = known?.rows.every((row, place) => row === named[place]) ? known.rows : named;
  namedProducts.set(products, { categories, rows });
  return rows;
}

const namedProducts = new WeakMap<
  readonly InventoryProduct[],
  { categories: StoreRecord["catalogCategories"]; rows: readonly InventoryProduct[] }
>();

const renamed = new WeakMap<InventoryProduct, InventoryProduct>();

function nameCategories(products: readonly InventoryProduct[], categories: unknown): readonly InventoryProduct[] {
  const names = new Map(normalizeCatalogCategories(categories).map(({ id, name }) => [id, name]));
  const rows = products.map((product) => {
    const name = names.get(product.categoryId ?? "");
    // A product that was taken out of its category has an empty one.
    if (!name || product.categoryName === name || product.categoryName === "") return product;
    const known = renamed.get(product);
    const row = known?.categoryName === name ? known : { ...product, categoryName: name };
    renamed.set(product, row);
    return row;
  });
  return rows.some((row, place) => row !== products[place]) ? rows : products;
}
