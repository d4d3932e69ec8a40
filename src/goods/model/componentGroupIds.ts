import { isRecord } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "./productRecord";

const GROUP_FIELDS = ["groupId", "componentGroupId", "componentGroupIds"];

/**
 * For products that come to another store, where the groups of components have ids of their own. Recipes name the groups
 * that they take from, on the product and on each variant.
 */
export function renameComponentGroups(
  product: InventoryProduct,
  newIds: ReadonlyMap<unknown, string>,
): InventoryProduct {
  return renameGroups(product, newIds) as InventoryProduct;
}

function renameGroups(value: unknown, newIds: ReadonlyMap<unknown, string>): unknown {
  if (Array.isArray(value)) return value.map((member) => renameGroups(member, newIds));
  if (!isRecord(value)) return value;
  const rename = (id: unknown) => newIds.get(id) ?? id;
  return Object.fromEntries(
    Object.entries(value).map(([field, member]) => {
      if (!GROUP_FIELDS.includes(field)) return [field, renameGroups(member, newIds)];
      return [field, Array.isArray(member) ? member.map(rename) : rename(member)];
    }),
  );
}
