/*
 * Checks what a copied product takes over and what it must leave behind. The first case copies a
 * product that has nearly everything, with a fixed clock and counted ids so that the result can be
 * foretold. The second copies a group of components, whose units are stored under more than one
 * field name.
 */
import { expect, test } from "vitest";
import { readComponentStock } from "../stock/componentStock";
import { buildProductCopy } from "./productCopy";
import type { InventoryProduct } from "./productRecord";

const localFirst = { pendingSync: true, status: "pending" } as const;
/**
 * Marks that belong to the original's record on this device and must not reach the copy.
 */
const deviceStamps = { localFirst, cachedAtLocal: "2020-01-01" };

test("a copy has the product's looks and options, but no units, codes or ids of its own", () => {
  let lastId = 0;
  const copy = buildProductCopy({
    product: {
      id: "p1",
      name: " Camisa ",
      slug: "camiseta",
      price: 50_000,
      stock: 7,
      image: "front.jpg",
      barcode: "770",
      barcodes: [{ code: "770", quantity: 7 }],
      internalQrEnabled: true,
      internalQrCode: "QR-1",
      stockLots: [{ id: "lot" }],
      variants: [{ id: "s", name: "S", stock: 7, barcode: "771", price: 60_000 }],
      addons: [{ id: "bag", name: "Bolsa" }],
      madeToOrder: true,
      restaurantSoldOut: true,
      madeToOrderChecklist: [{ id: "cut", text: "Cortar", done: false, order: 0 }],
      createdAt: "2020-01-01",
      ...deviceStamps,
    },
    storeId: "s2",
    // The counter shows in which order ids are drawn: first the variant, then the extra, then the
    // task.
    makeId: () => `new-${++lastId}`,
    now: () => "2026-03-05",
  });
  // Expected of the product and of its variant alike, since either can hold codes and stock.
  const noCodesOrStock = { barcode: "", barcodes: [], internalQrEnabled: false, internalQrCode: "", stock: 0 };
  expect(copy).toMatchObject({
    ...noCodesOrStock,
    storeId: "s2",
    name: "Copia de Camisa",
    price: 50_000,
    image: "front.jpg",
    images: ["front.jpg"],
    stockLots: [],
    variants: [{ ...noCodesOrStock, id: "new-1", name: "S", price: 60_000 }],
    addons: [{ id: "new-2", name: "Bolsa" }],
    madeToOrderChecklist: [{ id: "new-3", text: "Cortar" }],
    allowSaleWithoutStock: true,
    createdAt: "2026-03-05",
    updatedAt: "2026-03-05",
  });
  // toMatchObject lets additional fields pass, so those that must be gone need a check of their
  // own. The copy has no id yet either.
  for (const field of ["id", "slug", ...Object.keys(deviceStamps)]) expect(copy).not.toHaveProperty(field);
});

test("the copy of a group of components has none of their units", () => {
  const product: InventoryProduct = {
    id: "kitchen",
    name: "Cocina",
    inventoryItemType: "component_group",
    stock: 25,
    componentItems: [
      { id: "orange", name: "Naranja", stock: 20 },
      { name: "Azúcar", quantity: 5 },
    ],
  };
  const copy = buildProductCopy({ product, storeId: "s1", makeId: () => "new", now: () => "2026-03-05" });
  // Components keep their ids, unlike variants, extras and tasks, which get new ones.
  expect(copy.componentItems).toMatchObject([{ id: "orange" }, { name: "Azúcar" }]);
  // One component holds its units in `stock` and the other in `quantity`. Reading both through
  // readComponentStock proves that neither field still yields units.
  expect(copy.componentItems?.map(readComponentStock)).toEqual([0, 0]);
});
