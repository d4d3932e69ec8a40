import { expect, test } from "vitest";
import {
  isInventoryDocumentTooLarge,
  listAddonSourceProducts,
  listPhotoSourceProducts,
  mergeImportedAddons,
} from "./productEditorHelpers";
import type { InventoryProduct } from "./productRecord";

test("photos come from other products that have some, by name", () => {
  const products: InventoryProduct[] = [
    { id: "tea", name: "té", image: "tea.jpg" },
    { id: "bread", name: "Pan", images: ["bread.jpg"] },
    { id: "milk", name: "Leche", image: " " },
    { id: "group", name: "Panes", image: "group.jpg", componentGroup: true },
    { id: "open", name: "Arepa", image: "open.jpg" },
  ];
  const list = (query: string) => listPhotoSourceProducts(products, query, { excludeProductId: "open" });
  expect(list("").map(({ id }) => id)).toEqual(["bread", "tea"]);
  expect(list("pan").map(({ id }) => id)).toEqual(["bread"]);
});

test("extras come from other products that have some, which are also found by the extra's name", () => {
  const products: InventoryProduct[] = [
    { id: "soup", name: "Sopa", addons: [{ name: "Aguacate" }] },
    { id: "arepa", name: "arepa", categoryName: "Desayunos", addons: [{ name: "Queso" }] },
    { id: "juice", name: "Jugo", addons: [{ name: " " }] },
    { id: "open", name: "Aguacates", addons: [{ name: "Sal" }] },
  ];
  const list = (query: string) => listAddonSourceProducts(products, query, { excludeProductId: "open" });
  expect(list("").map(({ id }) => id)).toEqual(["arepa", "soup"]);
  expect(list("aguacate").map(({ id }) => id)).toEqual(["soup"]);
  expect(list("desayuno").map(({ id }) => id)).toEqual(["arepa"]);
});

test("extras of another product are taken over once, with the photos that fit", () => {
  const sugar = { id: "a", name: "Azúcar", type: "fixed", cost: 100, price: 300 } as const;
  const sauce = { id: "b", name: "Salsa", price: 500, images: ["1.jpg", "2.jpg"] };
  const merged = mergeImportedAddons({
    currentAddons: [sugar],
    sourceAddons: [{ ...sugar, id: "c", name: "AZUCAR" }, sauce, sauce, { name: " " }],
    makeId: () => "new",
    maxImages: 1,
  });
  const added = { id: "new", name: "Salsa", price: 500, images: ["1.jpg"], image: "1.jpg" };
  expect(merged).toEqual({ addons: [sugar, added], addedCount: 1, skippedCount: 3 });
});

test("a record of 900 KiB still fits into the cloud", () => {
  const fill = (bytes: number) => ({ text: "x".repeat(bytes - '{"text":""}'.length) });
  expect(isInventoryDocumentTooLarge(fill(921_600))).toBe(false);
  expect(isInventoryDocumentTooLarge(fill(921_601))).toBe(true);
});
