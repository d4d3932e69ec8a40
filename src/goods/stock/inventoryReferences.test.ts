/*
 * Runs resolveInventoryReference on one small inventory, with rows that go from exact ids through
 * loose ids and names to references that lead to no record.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import { resolveInventoryReference } from "./inventoryReferences";

/**
 * p1 and g1 differ in name only by case, so a name alone matches both and preferredType has to
 * settle it. g1 counts as a group through its componentItems.
 */
const activeInventory: InventoryProduct[] = [
  { id: "p1", name: "Salsa" },
  { id: "g1", name: "salsa", componentItems: [{ id: "tomato" }] },
  { id: "AB-12", name: "Pan" },
];

type Reference = Parameters<typeof resolveInventoryReference>[0];

// "a/b" yields the candidates "a/b" and "b": no record has either, so the valid "b" becomes
// productId and the whole path is listed as invalid.
test.each<Omit<Reference, "activeInventory"> & { found: object }>([
  { reference: " p1 ", found: { productId: "p1", source: "id", requestedId: "p1" } },
  { reference: "stores/s1/inventory/p1/", found: { productId: "p1", source: "id", requestedId: "p1" } },
  { reference: { id: "gone", componentGroupId: "g1" }, found: { productId: "g1", source: "id", requestedId: "gone" } },
  { reference: "ab12", found: { productId: "AB-12", source: "loose-id", requestedId: "ab12" } },
  {
    reference: { componentGroupNameSnapshot: "Sálsa" },
    preferredType: "componentGroup",
    found: { productId: "g1", source: "name" },
  },
  { reference: { name: "Salsa" }, preferredType: "product", found: { productId: "p1", source: "name" } },
  { reference: { name: "Salsa" }, found: { productId: "Salsa", source: "unresolved" } },
  { reference: "a/b", found: { productId: "b", source: "invalid-reference", invalidCandidates: ["a/b"] } },
  { reference: "//", found: { productId: "", source: "invalid-reference", requestedId: "//" } },
])("$reference leads to $found", ({ reference, preferredType, found }) => {
  // Properties that a row leaves out, such as product, are not compared.
  expect(resolveInventoryReference({ activeInventory, reference, preferredType })).toMatchObject(found);
});
