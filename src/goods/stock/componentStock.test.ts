/*
 * Pins how many units of a composite product its components allow, once as the inventory shows it
 * and once as a sale reads it. Each case of the table merges its fields into one dish, puts it
 * into an inventory with one group of supplies, and compares both figures. The two single tests at
 * the end cover a group's own total and a line that carries an empty recipe.
 */
import { describe, expect, test } from "vitest";
import type { ComponentItem, InventoryProduct } from "../model/productRecord";
import { getEffectiveProductStock, getRecipeLimitedStock } from "./componentStock";

const supplies = (...componentItems: ComponentItem[]): InventoryProduct => ({
  id: "supplies",
  name: "Insumos de cocina",
  componentGroup: true,
  componentItems,
});

/**
 * The fields are spread last, so a case can override the group or the switch for component stock.
 */
const dish = (fields: Partial<InventoryProduct>): InventoryProduct => ({
  id: "dish",
  name: "Plato",
  componentStockEnabled: true,
  componentGroupId: "supplies",
  ...fields,
});

/** What the inventory's screens show, and what the counter allows. */
function count(product: InventoryProduct, group: InventoryProduct, item = {}) {
  // The group must be in the same inventory as the dish, since both calculations look it up there
  // by the recipe's reference.
  const inventory = [product, group];
  return {
    shown: getEffectiveProductStock(product, inventory),
    sold: getRecipeLimitedStock({ product, item, activeInventory: inventory }),
  };
}

const needs = (quantity: number, componentId = "rice", groupId = "supplies") => ({ groupId, componentId, quantity });
const rice = (stock: number): ComponentItem => ({ id: "rice", name: "Arroz", stock });

describe("a recipe allows", () => {
  // Some results traced: 10 rice at 1 each and 7 oil at 2 each allow 10 and 3, so 3 dishes.
  // "Grande" gives 10 / 5 = 2, "Personal" has no recipe and uses the product's for 10, "Congelado"
  // has 4 of its own, so the best is 10. "ARROZ" matches no exact key and shows 0, but a sale
  // finds the old quantity of 12 and allows 12 / 2 = 6.
  test.each<{ what: string; product: Partial<InventoryProduct>; group: InventoryProduct; shown: number; sold: number }>(
    [
      {
        what: "what half units give",
        product: { componentRequirements: [needs(0.5)] },
        group: supplies(rice(10)),
        shown: 20,
        sold: 20,
      },
      {
        what: "three tenths for 0.3",
        product: { componentRequirements: [needs(0.1)] },
        group: supplies(rice(0.3)),
        shown: 3,
        sold: 3,
      },
      {
        what: "what the scarcest component gives",
        product: { componentRequirements: [needs(1), needs(2, "oil")] },
        group: supplies(rice(10), { id: "oil", stock: 7 }),
        shown: 3,
        sold: 3,
      },
      {
        what: "nothing without its group",
        product: { componentRequirements: [needs(1, "rice", "gone")] },
        group: supplies(rice(9)),
        shown: 0,
        sold: 0,
      },
      {
        what: "at the counter also what old or loosely named records hold",
        product: { componentRequirements: [needs(2, "ARROZ", "insumos de cocina")] },
        group: supplies({ id: "rice", name: "Arroz", quantity: 12 }),
        shown: 0,
        sold: 6,
      },
      { what: "nothing when it was never written", product: {}, group: supplies(rice(9)), shown: 0, sold: 0 },
      {
        what: "what the best variant gives",
        product: {
          componentRequirements: [needs(1)],
          variants: [
            { id: "a", name: "Grande", componentRequirements: [needs(5)] },
            { id: "b", name: "Personal" },
            { id: "c", name: "Congelado", componentStockEnabled: false, stock: 4 },
          ],
        },
        group: supplies(rice(10)),
        shown: 10,
        sold: 10,
      },
      {
        what: "less than a variant with units of its own",
        product: {
          componentRequirements: [needs(5)],
          // One of them carries a code of its own.
          variants: [
            { name: "Congelado", componentStockEnabled: false, stock: 4, barcodes: [{ code: "C-1", quantity: 1 }] },
          ],
        },
        group: supplies(rice(10)),
        shown: 4,
        sold: 4,
      },
    ],
  )("$what", ({ product, group, shown, sold }) => {
    expect(count(dish(product), group)).toEqual({ shown, sold });
  });
});

test("a group shows the sum of its components, to the last fraction", () => {
  // Plain addition would give 0.30000000000000004, which toBe refuses. The inventory is empty
  // because a group's total needs only its own items.
  expect(getEffectiveProductStock(supplies(rice(0.1), { id: "oil", stock: 0.2 }), [])).toBe(0.3);
});

test("a line that was agreed to need nothing has no limit", () => {
  const item = { componentRequirements: [] };
  // The shown figure ignores the line and follows the product's recipe, 3 / 1 = 3. The sale takes
  // the line's empty list as the recipe and does not fall back to the product's.
  expect(count(dish({ componentRequirements: [needs(1)] }), supplies(rice(3)), item)).toEqual({
    shown: 3,
    sold: 999_999,
  });
});
