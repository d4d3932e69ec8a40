/*
 * Checks how typed numbers are read and how units are divided over boxes. The tables run the same
 * text through the general, the non-negative and the dollar parser, and compare packing plans for
 * possible and impossible box contents.
 */
import { expect, test } from "vitest";
import {
  parseImportDecimal,
  parseImportNumber,
  parseImportQuantity,
  sanitizeImportDecimalInput,
} from "./importNumbers";
import { buildImportPackingPlan } from "./packingPlan";

// Repeated marks group thousands in a plain number, but in dollars the last one begins the
// decimals, so "1.500.000" is 1500.000. "-3" has to give 0 dollars: cleaning it first would drop
// the minus and leave 3.
test.each([
  { typed: "12.125", number: 12.125, dollars: 12.125 },
  { typed: "1.500.000", number: 1_500_000, dollars: 1500 },
  { typed: "1,500,000", number: 1_500_000, dollars: 1500 },
  { typed: "US$ 12,50", number: 12.5, dollars: 12.5 },
  { typed: "-3", number: -3, dollars: 0 },
  { typed: Number.NaN, number: 0, dollars: 0 },
  { typed: 7.125, number: 7.125, dollars: 7.125 },
])("$typed is $number, and $dollars dollars", ({ typed, number, dollars }) => {
  expect(parseImportNumber(typed)).toBe(number);
  expect(parseImportQuantity(typed)).toBe(Math.max(0, number));
  expect(parseImportDecimal(typed)).toBe(dollars);
});

test("a field keeps one decimal mark while somebody types", () => {
  // A trailing mark stays, because the decimals may still follow.
  expect(["", "a1b2", "1.2,5", ",5", "12."].map(sanitizeImportDecimalInput)).toEqual(["", "12", "12,5", "0,5", "12."]);
});

// 100 units in 3 boxes need 34 in each full box: two hold 68, and 32 remain for the last.
test.each([
  { quantity: 100, boxes: 3, suggestedUnitsPerBox: 34, unitsPerBox: 34, fullBoxes: 2, partialBoxUnits: 32 },
  { quantity: 10, boxes: 1, suggestedUnitsPerBox: 10, unitsPerBox: 10, fullBoxes: 1, partialBoxUnits: 10 },
  { quantity: 100, boxes: 4, suggestedUnitsPerBox: 25, unitsPerBox: 25, fullBoxes: 4, partialBoxUnits: 25 },
  { quantity: 0, boxes: 4, suggestedUnitsPerBox: 0, unitsPerBox: 0, fullBoxes: 0, partialBoxUnits: 0 },
])("$quantity units lie in $boxes boxes", ({ quantity, boxes, ...plan }) => {
  // Without units there are 0 full boxes, which is fewer than 4 but still leaves no partial box.
  const hasPartialBox = plan.fullBoxes > 0 && plan.fullBoxes < boxes;
  const partialBoxCount = hasPartialBox ? 1 : 0;
  const active = quantity > 0;
  expect(buildImportPackingPlan({ quantity, boxes })).toEqual({
    ...plan,
    active,
    valid: true,
    hasPartialBox,
    partialBoxCount,
    error: "",
  });
});

// At 49 per box two full boxes hold 98 and leave 2 for the third, while 50 would leave it empty.
// Below 34, three boxes can't hold 100.
test.each([
  { quantity: 100, boxes: 3, unitsPerBox: 60, bounds: "34 y 49" },
  { quantity: 100, boxes: 3, unitsPerBox: 30, bounds: "34 y 49" },
  { quantity: 10, boxes: 1, unitsPerBox: 5, bounds: "10 y 10" },
])("$unitsPerBox in a box is wrong for $quantity units in $boxes", ({ bounds, ...given }) => {
  expect(buildImportPackingPlan(given)).toMatchObject({
    active: true,
    valid: false,
    fullBoxes: 0,
    partialBoxCount: 0,
    partialBoxUnits: 0,
    hasPartialBox: false,
    error: `Con ${given.quantity} unidades y ${given.boxes} cajas, cada caja normal debe contener entre ${bounds} unidades.`,
  });
});
