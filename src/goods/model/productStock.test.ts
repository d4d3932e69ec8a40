/*
 * Checks the stock figure that `computeProductStock` returns for a product about to be saved. Each
 * table row holds the edited fields, the opened ones where there are any, and the expected figure.
 * The test lays both over the same base product, so a row states only what its case depends on.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "./productRecord";
import { computeProductStock } from "./productStock";

const three = { code: "A", quantity: 3 };
const four = { code: "B", quantity: 4 };
/**
 * Adds nothing to the sum: the row that uses it expects 3 + 4 = 7, without these 9.
 */
const hidden = { code: "C", quantity: 9, active: false };

// Opened with 10 units, 3 + 4 of them under codes, a product has 3 without a code. They are added
// to the edited codes, so 5 + 4 + 3 makes 12, whatever `stock` says. Once "MAIN" is among the
// codes, its own 3 count instead.
test.each<{ what: string; edited: Partial<InventoryProduct>; opened?: Partial<InventoryProduct>; stock: number }>([
  { what: "a product without codes", edited: { stock: 10 }, stock: 10 },
  { what: "a new product with codes", edited: { stock: 10, barcodes: [three, four, hidden] }, stock: 7 },
  {
    what: "a renamed product with three units that have no code",
    edited: { stock: 7, barcodes: [three, four] },
    opened: { stock: 10, barcodes: [three, four] },
    stock: 10,
  },
  {
    what: "the same, with two more units under a code",
    edited: { stock: 9, barcodes: [{ ...three, quantity: 5 }, four] },
    opened: { stock: 10, barcodes: [three, four] },
    stock: 12,
  },
  {
    what: "the same, whose main code takes over the three",
    edited: { barcodes: [three, four, { code: "MAIN", quantity: 3 }] },
    opened: { stock: 10, barcode: "MAIN", barcodes: [three, four] },
    stock: 10,
  },
  {
    what: "a product that gets its first codes",
    edited: { stock: 10, barcodes: [three] },
    opened: { stock: 10 },
    stock: 3,
  },
  {
    what: "a product that loses its codes",
    edited: { stock: 10, barcodes: [] },
    opened: { stock: 10, barcodes: [three] },
    stock: 10,
  },
  {
    what: "a product with variants",
    edited: {
      stock: 9,
      variants: [
        { name: "S", stock: 2 },
        { name: "M", stock: 3 },
      ],
    },
    stock: 5,
  },
  { what: "a product made of components", edited: { stock: 9, componentStockEnabled: true }, stock: 0 },
  { what: "a group", edited: { componentGroup: true, componentItems: [{ stock: 5 }, { stock: 6 }] }, stock: 11 },
])("$what is saved with a stock of $stock", ({ edited, opened, stock }) => {
  const product = { id: "p1", name: "Camisa" };
  expect(computeProductStock({ ...product, ...edited }, opened && { ...product, ...opened })).toBe(stock);
});
