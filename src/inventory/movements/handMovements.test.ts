/*
 * Checks which movements describeHandMovements finds between two states of a product. Each case
 * gives the state before, if there was one, and the state after, with the type, reference and
 * difference of the expected movements in their order. An empty list means that there is nothing
 * to report. Constants and small builders make the states, so that a case shows little more than
 * what changed.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { describeHandMovements } from "./handMovements";

const createdAt = "2026-03-05T10:00:00.000Z";
const rice: InventoryProduct = { id: "rice", name: "Arroz", stock: 10 };
/**
 * The intake is read from `quantity` before `remaining`. A correction to 8 is therefore 2 units
 * fewer, although `remaining` still says 10.
 */
const lot = { id: "a", quantity: 10, remaining: 10, createdAt };
const received = { ...rice, stockLots: [lot] };
/**
 * A count is new if its time differs. With the same time and a correction that goes from 3 to 0,
 * the difference is 0 - 0 + 3, an entry of 3 units.
 */
const counted = (correction: number, time: string) => ({ stock: { correction, countedAt: time } });
/**
 * The product's own stock is the sum of both sizes. sized(4, 6) has the same 10 units as `rice`,
 * so getting variants moves nothing.
 */
const sized = (s: number, m: number) => ({
  ...rice,
  stock: s + m,
  variants: [
    { id: "s", name: "S", stock: s },
    { id: "m", name: "M", stock: m },
  ],
});
/**
 * The milk stays at 5, so only the orange can move: from kitchen(9) to kitchen(12) it gains 3.
 */
const kitchen = (orange: number) => ({
  id: "kitchen",
  name: "Cocina",
  componentGroup: true,
  stock: orange + 5,
  componentItems: [
    { id: "orange", name: "Naranja", stock: orange },
    { id: "milk", name: "Leche", stock: 5 },
  ],
});

test.each<{ what: string; before?: InventoryProduct; after: InventoryProduct; told: [string, string, number][] }>([
  { what: "a new product", after: received, told: [["initial_stock", "Producto nuevo", 10]] },
  {
    what: "units that came in",
    before: received,
    after: { ...received, stock: 13, stockLots: [lot, { id: "b", quantity: 3, createdAt }] },
    told: [["manual_stock_entry", "Agregar stock", 3]],
  },
  {
    what: "a corrected lot",
    before: received,
    after: { ...received, stock: 8, stockLots: [{ ...lot, quantity: 8 }] },
    told: [["stock_edit", "Corrección de ingreso", -2]],
  },
  {
    what: "a deleted lot, of which four were sold",
    before: { ...received, stock: 6 },
    after: { ...rice, stock: 0, stockLots: [] },
    told: [["manual_stock_entry_reversal", "Ingreso eliminado", -6]],
  },
  {
    what: "an import",
    before: rice,
    after: { ...rice, stock: 15, importSources: [{ importCode: "IMP-1", quantity: 5 }] },
    told: [["import_receipt", "IMP-1", 5]],
  },
  { what: "its form", before: rice, after: { ...rice, stock: 4 }, told: [["stock_edit", "Edición del producto", -6]] },
  {
    what: "each variant",
    before: sized(4, 6),
    after: sized(7, 5),
    told: [
      ["manual_stock_entry", "Agregar stock", 3],
      ["stock_edit", "Edición del producto", -1],
    ],
  },
  { what: "a product that only got variants", before: rice, after: sized(4, 6), told: [] },
  { what: "a component", before: kitchen(9), after: kitchen(12), told: [["manual_stock_entry", "Agregar stock", 3]] },
  { what: "a new price", before: rice, after: { ...rice, price: 9_000 }, told: [] },
  {
    what: "a count that found all as it was: what arrives late can still change that",
    before: rice,
    after: { ...rice, stockCounts: counted(0, createdAt) },
    told: [["inventory_verification_adjustment", "Conteo", 0]],
  },
  {
    what: "units that came in before a count, which had seen them",
    before: { ...rice, stockCounts: counted(3, createdAt) },
    after: { ...rice, stockCounts: counted(0, createdAt) },
    told: [["manual_stock_entry", "Agregar stock", 3]],
  },
])("the report hears of $what", ({ before, after, told }) => {
  // No type is passed, so apart from counts it has to be inferred from the two states.
  const movements = describeHandMovements(before, after);
  expect(movements.map(({ type, reference, difference }) => [type, reference, difference])).toEqual(told);
});
