import { normalizeSearchText } from "../../../core/rules/search";
import {
  type CatalogCategory,
  createCatalogCategory,
  slugifyCategoryName,
} from "../../../goods/model/catalogCategories";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";

/** Adds a category at the end of the list, which has the order that buyers see. */
export function addCategory(categories: readonly CatalogCategory[]): CatalogCategory[] {
  const order = Math.max(categories.length, (categories.at(-1)?.order ?? 0) + 1);
  return [...categories, { ...createCatalogCategory(findFreeName(categories)), order }];
}

/** Finds an unused name. If two categories had the same name in buyers' links, only the first would be kept. */
function findFreeName(categories: readonly CatalogCategory[]): string {
  const taken = new Set(categories.map(({ slug }) => normalizeSearchText(slug)));
  let number = 1;
  while (taken.has(normalizeSearchText(slugifyCategoryName(`Categoria ${number}`)))) number++;
  return `Categoria ${number}`;
}

export function updateCategory(
  categories: readonly CatalogCategory[],
  id: string,
  patch: Partial<CatalogCategory>,
): CatalogCategory[] {
  const updatedAt = new Date().toISOString();
  return categories.map((category) => (category.id === id ? { ...category, ...patch, updatedAt } : category));
}

export function removeCategory(categories: readonly CatalogCategory[], id: string): CatalogCategory[] {
  return categories.filter((category) => category.id !== id).map((category, order) => ({ ...category, order }));
}

/** Moves a category to the place of the target. */
export function moveCategory(categories: CatalogCategory[], movedId: string, targetId: string): CatalogCategory[] {
  const ids = categories.map(({ id }) => id);
  const moved = moveToTarget(ids, movedId, targetId);
  if (moved === ids) return categories;
  const updatedAt = new Date().toISOString();
  const byId = new Map(categories.map((category) => [category.id, category]));
  return moved.flatMap((id, order) => ({ ...byId.get(id), order, updatedAt }) as CatalogCategory);
}
