/*
 * Checks how imported items are matched with the store's products: by code, by name, or by shared
 * words with or without an equal price. Each case runs the whole of `markInventoryDuplicates`, so
 * the word index and the comparison are tested together.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CatalogImportReviewItem } from "./importResult";
import { markInventoryDuplicates } from "./inventoryDuplicates";

/**
 * Leaves `selected` out unless a case sets it, and the cast hides the missing fields.
 */
const found = (fields: Partial<CatalogImportReviewItem>) =>
  ({ name: "", price: 0, variants: [], addons: [], images: [], ...fields }) as CatalogImportReviewItem;

test.each<{ item: Partial<CatalogImportReviewItem>; product: Omit<InventoryProduct, "id">; reason: string }>([
  {
    item: { name: "Camisa", barcode: "ABC-1" },
    product: { name: "Saco", variants: [{ name: "M", barcodes: [{ code: "abc-1", quantity: 1 }] }] },
    reason: "Mismo codigo de barras",
  },
  {
    item: { name: "Camisa", variants: [{ name: "M", skus: [{ code: "R 7" }] }] },
    product: { name: "Saco", sku: "r  7" },
    reason: "Misma referencia o SKU",
  },
  { item: { name: "Café Especial" }, product: { name: "cafe  especial" }, reason: "Mismo nombre" },
  { item: { name: "Camisa azul talla M", price: 9 }, product: { name: "Camisa azul", price: 9 }, reason: "" },
  {
    item: { name: "Camiseta basica blanca", price: 20_000 },
    product: { name: "Camiseta basica blanca algodon", price: 20_000 },
    reason: "Nombre y precio muy similares",
  },
  { item: { name: "Camiseta basica blanca" }, product: { name: "Camiseta basica blanca algodon" }, reason: "" },
  { item: { name: "Azul camisa" }, product: { name: "Camisa azul" }, reason: "Nombre muy similar" },
  { item: { name: "咖啡" }, product: { name: "茶" }, reason: "" },
])("$item.name against $product.name: $reason", ({ item, product, reason }) => {
  const [marked] = markInventoryDuplicates([found(item)], [{ id: "p", ...product }]);
  // An empty reason makes each `&&` yield an empty string, which is what an item without a
  // duplicate carries.
  expect(marked).toMatchObject({
    duplicateProductId: reason && "p",
    duplicateProductName: reason && product.name.replace("  ", " "),
    duplicateMatchReason: reason,
    selected: !reason,
  });
});

test("the first product of the store that passes is the duplicate, also when a later one fits better", () => {
  const products = [
    { id: "other", name: "Pan" },
    { id: "similar", name: "Arroz Diana 500 g bolsa", price: 3_000 },
    { id: "same", name: "Arroz Diana 500 g", barcode: "77" },
  ];
  const [marked] = markInventoryDuplicates(
    [found({ name: "Arroz Diana 500 g", barcode: "77", price: 3_000 })],
    products,
  );
  // "similar" shares four words, so it scores 8/9, about 0.89, at the same price. It comes before
  // "same", whose barcode is never compared.
  expect(marked).toMatchObject({
    duplicateProductId: "similar",
    duplicateMatchReason: "Nombre y precio muy similares",
  });
});

test("what was left out stays out, and all else is in", () => {
  const items = [found({ name: "A", selected: false }), found({ name: "B" })];
  // With no products, only an explicit `false` deselects.
  expect(markInventoryDuplicates(items, []).map(({ selected }) => selected)).toEqual([false, true]);
});
