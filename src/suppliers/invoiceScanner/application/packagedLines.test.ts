/*
 * Checks how the units in a package are recalled from earlier invoices, and how a new answer
 * spreads over an invoice's lines. Both tests match their lines to the screw first, because the
 * two steps compare a line's description together with the product it was matched to.
 */
import { expect, test } from "vitest";
import { matchInvoiceLinesToInventory } from "../matchProducts";
import { createTestDraft, createTestProduct } from "../testing/openTestScanner";
import { notePackageUnits, recallPackages } from "./packagedLines";

const inventory = [createTestProduct({ id: "screw", name: "Tornillo" })];
const learned = [
  {
    alias: "TORN 1/4",
    productId: "screw",
    variantId: "",
    lastConfirmedAt: "2026-01-01",
    confirmations: 1,
    unitsPerPackage: 100,
    packagePrice: 5_474,
  },
];

/**
 * The description differs from the learned alias in case and by a full stop, so the two agree only
 * once both are normalized.
 */
function open(unitPrices: readonly number[], changes = {}) {
  const lines = unitPrices.map((unitPrice) => ({ description: "Torn. 1/4", quantity: 20, unitPrice }));
  const draft = createTestDraft({ lines, ...changes });
  return { draft, mappings: matchInvoiceLinesToInventory(draft, inventory, learned) };
}

const back = { direction: "outbound", documentType: "credit-note" };

// One screw from the learned box costs 5,474 / 100 = 54.74, so 55 is close to the price of a
// single unit.
test.each([
  { what: "boxes", prices: [5_474, 7_900, 3_000], units: ["100", "100", "100"] },
  { what: "single units between them", prices: [5_474, 55, 90], units: ["100", "1", "1"] },
  { what: "a free box", prices: [0], units: ["100"] },
  { what: "boxes that go back", prices: [5_474], units: ["100"], changes: back },
  {
    what: "no units where only the price falls",
    prices: [5_474],
    units: ["1"],
    changes: { ...back, lowersPrice: true },
  },
  { what: "no units of what the store sells", prices: [5_474], units: ["1"], changes: { direction: "outbound" } },
])("what was in a box is known of $what", ({ prices, units, changes }) => {
  const { draft, mappings } = open(prices, changes);
  expect(recallPackages(draft, mappings, learned).map(({ unitsPerPackage }) => unitsPerPackage)).toEqual(units);
});

test("one answer counts for the same boxes on other lines, and for those that come free", () => {
  const { draft, mappings } = open([5_474, 5_474, 0, 55]);
  // The last line's 55 is neither the answered line's 5,474 nor 0, so it keeps its "1".
  const answered = notePackageUnits(draft.lines, mappings, { index: 0, unitsPerPackage: "50" });
  expect(answered.map(({ unitsPerPackage }) => unitsPerPackage)).toEqual(["50", "50", "50", "1"]);
});
