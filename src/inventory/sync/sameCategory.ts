import { toText } from "../../core/rules/text";
import { cacheLocalSetting, getCachedLocalSetting } from "../../local-first/localSettings";
import type { ProductChange } from "./productChange";

/*
 * Two people can make a category of the same name at the same time, each with some products. The store keeps the one that
 * arrives first, and the products of the other go there too.
 */

const getKey = (storeId: string, categoryId: string) => `same-category:${storeId}:${categoryId}`;

export async function noteSameCategory(storeId: string, categoryId: string, keptId: string): Promise<void> {
  await cacheLocalSetting(getKey(storeId, categoryId), keptId);
}

/** Returns the change with the category that the store has kept, if its own was made twice. */
export async function followSameCategory(storeId: string, change: ProductChange): Promise<ProductChange> {
  const ownId = toText(change.product.categoryId);
  const categoryId = ownId && toText(await getCachedLocalSetting(getKey(storeId, ownId)));
  if (!categoryId) return change;
  const move = <Row extends { categoryId?: string }>(row: Row): Row =>
    row.categoryId === ownId ? { ...row, categoryId } : row;
  const product = move(change.product);
  return change.mode === "create"
    ? { ...change, product }
    : { ...change, product, baseline: move(change.baseline), patch: move(change.patch) };
}
