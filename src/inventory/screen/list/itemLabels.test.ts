/*
 * Checks the wording that the list uses for availability, hidden channels and the places of the
 * stock, and which addresses a product's photos are loaded from. The products are plain records
 * that extend one dish, and each test compares complete results, so a changed word or order fails.
 */
import { expect, test } from "vitest";
import { listProductMediaUrls } from "../../../goods/model/productPhotos";
import type { InventoryMediaRef, InventoryProduct } from "../../../goods/model/productRecord";
import { getInventoryAvailabilityLabel, getInventoryHiddenLabel, listStockDetails } from "./itemLabels";

/**
 * Needs no stock of its own, because the label function receives the number as an argument.
 */
const dish: InventoryProduct = { id: "soup", name: "Sancocho" };
const supplies: InventoryProduct = { ...dish, componentGroup: true };

// With nothing in stock, a group is unavailable but a dish can still be ordered. The mark for sold
// out wins over the three portions left.
test.each([
  { item: supplies, stock: 6, available: true, label: "6 unidades disponibles" },
  { item: supplies, stock: 0, available: false, label: "Sin disponibilidad" },
  { item: dish, stock: 3, isSoldOut: true, available: false, label: "Agotado" },
  { item: dish, stock: 3, available: true, label: "3 porciones disponibles" },
  { item: dish, stock: 0, available: true, label: "Disponible por encargo" },
])("a restaurant reads $label", ({ item, stock, isSoldOut = false, ...expected }) => {
  expect(getInventoryAvailabilityLabel(item, stock, isSoldOut)).toEqual(expected);
});

test("a hidden product says where, and a restaurant's own catalog is its menu", () => {
  // The channels are stored in the opposite order to the expected text, so the label's order
  // doesn't follow the record's.
  const hidden = { ...dish, hiddenCatalogChannels: ["quorvi", "whatsapp"] };
  expect(getInventoryHiddenLabel(hidden, false)).toBe("Oculto en WhatsApp, Catalogo Quorvi");
  expect(getInventoryHiddenLabel(hidden, true)).toBe("Oculto en WhatsApp, Menú digital");
  expect(getInventoryHiddenLabel(dish, false)).toBe("");
});

/**
 * One code more than the list shows, so the fifth must be missing from the shop's details. A
 * restaurant sees none.
 */
const codes = ["1", "2", "3", "4", "5"].map((code) => ({ code, quantity: 2 }));
const shirt: InventoryProduct = { ...dish, variants: [{ name: "Talla S", stock: 2 }], barcodes: codes };

test.each([
  { restaurantMode: false, item: shirt, details: ["Talla S: 2", "1: 2", "2: 2", "3: 2", "4: 2"] },
  { restaurantMode: true, item: shirt, details: ["Talla S: 2 porciones"] },
  {
    restaurantMode: false,
    item: { ...shirt, barcodes: [] },
    isMadeOfComponents: true,
    details: ["Stock calculado por componentes"],
  },
])("the stock lies in $details", ({ details, isMadeOfComponents = false, ...view }) => {
  expect(listStockDetails({ ...view, isMadeOfComponents })).toEqual(details);
});

test("the list shows a photo's small copy, and never that of a photo that was replaced or removed", () => {
  // The reference stays in the record when the images change, so its small copy may only be used
  // while its url is still among them.
  const stored = { scope: "product", index: 0, url: "photo.webp", thumbUrl: "small.webp" } as InventoryMediaRef;
  const product = { images: ["photo.webp"], inventoryMediaStorage: { refs: [stored] } };
  expect(listProductMediaUrls(product)).toEqual(["small.webp", "photo.webp"]);
  expect(listProductMediaUrls({ ...product, images: ["data:new"] })).toEqual(["data:new"]);
  expect(listProductMediaUrls({ ...product, images: [] })).toEqual([]);
});
