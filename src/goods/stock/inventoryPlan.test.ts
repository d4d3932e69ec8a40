/*
 * Checks what sales, returns and edits make of the stock, by applying plans to small inventories
 * and comparing the records that result. Tables of cases cover products and variants, where the
 * order in which coded and uncoded units go matters. A wider test sells and returns many
 * combinations of lines from one shop and expects the same records back. The rest covers
 * components, the validation of a plan before it is written, and products served with a combo.
 */
import { describe, expect, test } from "vitest";
import type { InventoryProduct, ProductCodeEntry, ProductVariant } from "../model/productRecord";
import { buildInventoryPlan, noteBackorders, validateInventoryPlan } from "./inventoryPlan";
import type { StockLine } from "./lineMatching";

type Inventory = readonly InventoryProduct[];

const code = (name: string, quantity: number): ProductCodeEntry => ({ code: name, quantity });

/**
 * One side alone is a sale or a return. Both together are an edit, where the planner applies what
 * is restored before what is sold.
 */
interface Change {
  sell?: StockLine[];
  restore?: StockLine[];
}

/**
 * A patch holds only stock fields, so it is spread over its record. A record without an entry in
 * the plan comes out with its values unchanged.
 */
function applyPlan(activeInventory: Inventory, { sell, restore }: Change): Inventory {
  const plan = buildInventoryPlan({ itemsToSell: sell, itemsToRestore: restore, activeInventory });
  return activeInventory.map((record) => ({
    ...record,
    ...plan.find((entry) => entry.productId === record.id)?.after,
  }));
}

/** "stock, code=units …" of a product or variant. */
function describeUnits({ stock, barcodes }: InventoryProduct | ProductVariant): string {
  // The first number is the total and includes the coded units. Inactive codes are listed too, so
  // that a case can show they were left alone.
  return [stock, ...(barcodes ?? []).map((entry) => `${entry.code}=${entry.quantity}`)].join(" ");
}

describe("a product's units", () => {
  // Of the 8 units, 3 carry A and 2 carry B, which leaves 3 without a code. The 9 of the inactive
  // code aren't part of that sum: a sale of 4 takes the 3 uncoded units and 1 of A.
  const coded = { stock: 8, barcodes: [code("A", 3), code("B", 2), { ...code("HIDDEN", 9), active: false }] };
  const madeToOrder = { stock: 2, madeToOrder: true };

  // Where a chosen code runs short, the rest comes from the other units: 6 of B take its 2, then
  // the 3 without a code, then 1 of A. A return leaves out what was never taken, so 5 returned
  // with 3 untaken add 2. Weights are converted to the product's present unit: 0.333 kg adds 333
  // to a stock in grams.
  test.each<{ what: string; product: Partial<InventoryProduct>; change: Change; units: string }>([
    { what: "go down by what is sold", product: { stock: 5 }, change: { sell: [{ quantity: 2 }] }, units: "3" },
    {
      what: "go down by the weight",
      product: { stock: 1 },
      change: { sell: [{ quantity: 1, weightPricingEnabled: true, stockQuantity: 0.3 }] },
      units: "0.7",
    },
    {
      what: "come back in the unit in which they are weighed by now",
      product: { stock: 1_000, weightPricingEnabled: true, weightPricingUnit: "g" },
      change: { restore: [{ weightPricingEnabled: true, weightPricingUnit: "kg", stockQuantity: 0.333 }] },
      units: "1333",
    },
    {
      what: "stay where an edit changes no line, whatever its unit was",
      product: { stock: 1, weightPricingEnabled: true, weightPricingUnit: "kg" },
      change: {
        restore: [{ weightPricingEnabled: true, weightPricingUnit: "g", stockQuantity: 250 }],
        sell: [{ weightPricingEnabled: true, weightPricingUnit: "g", stockQuantity: 250 }],
      },
      units: "1",
    },
    {
      what: "without a code go first",
      product: coded,
      change: { sell: [{ quantity: 4 }] },
      units: "4 A=2 B=2 HIDDEN=9",
    },
    {
      what: "of the chosen code go",
      product: coded,
      change: { sell: [{ barcodeCode: "B", quantity: 1 }] },
      units: "7 A=3 B=1 HIDDEN=9",
    },
    {
      what: "go whatever code they have, where the chosen one has too few",
      product: coded,
      change: { sell: [{ barcodeCode: "B", quantity: 6 }] },
      units: "2 A=2 B=0 HIDDEN=9",
    },
    {
      what: "that an edit gives back are sold before those of a code",
      product: { stock: 1, barcodes: [code("A", 1)] },
      change: { restore: [{ quantity: 2 }], sell: [{ quantity: 3 }] },
      units: "0 A=0",
    },
    {
      what: "never go below none when made to order",
      product: madeToOrder,
      change: { sell: [{ quantity: 5 }, { quantity: 5 }] },
      units: "0",
    },
    {
      what: "come back whole, also of what was made to order",
      product: { ...madeToOrder, stock: 0 },
      change: { restore: [{ quantity: 5 }] },
      units: "5",
    },
    {
      what: "that a sale never took don't come back",
      product: { stock: 0 },
      change: { restore: [{ quantity: 5, untakenStock: [{ productId: "p", name: "P", quantity: 3 }] }] },
      units: "2",
    },
    {
      what: "stay sold when only the payment of a made-to-order sale is edited",
      product: { ...madeToOrder, stock: 0 },
      change: { restore: [{ quantity: 3 }], sell: [{ quantity: 3 }] },
      units: "0",
    },
  ])("$what", ({ product, change, units }) => {
    // The cases leave out the id, since each has a single product. Without it the lines wouldn't
    // find their record.
    const named = (lines: StockLine[] = []) => lines.map((line) => ({ ...line, id: "p" }));
    const [after] = applyPlan([{ id: "p", name: "P", ...product }], {
      sell: named(change.sell),
      restore: named(change.restore),
    });
    expect(after && describeUnits(after)).toBe(units);
  });
});

describe("a variant's units", () => {
  // Each unit of S has a code, 1 + 5 = 6, and the total of 9 is the sum of both sizes. A plan has
  // to keep that sum right.
  const shirt: InventoryProduct = {
    id: "shirt",
    name: "Camisa",
    stock: 9,
    variants: [
      { id: "s", name: "S", stock: 6, barcodes: [code("A", 1), code("B", 5)] },
      { id: "m", name: "M", stock: 3 },
    ],
  };
  const small = (quantity: number, barcodeCode = ""): StockLine => ({
    id: "shirt",
    variantId: "s",
    quantity,
    barcodeCode,
  });

  // Unlike a product, a variant gives up its coded units first: two lines of 1 empty A and then
  // take 1 of B. A line that names a code is still served before one that doesn't, even when it
  // stands later in the sale. In an edit, the returned units without a code are sold again first,
  // so A and B keep their counts.
  test.each<{ what: string; change: Change; units: string[] }>([
    { what: "with a code go first", change: { sell: [small(1), small(1)] }, units: ["7", "4 A=0 B=4", "3"] },
    { what: "of the chosen code go", change: { sell: [small(2, "B")] }, units: ["7", "4 A=1 B=3", "3"] },
    {
      what: "of the chosen code aren't taken for another line",
      change: { sell: [small(1), small(1, "A")] },
      units: ["7", "4 A=0 B=4", "3"],
    },
    {
      what: "come back without a code where none was noted",
      change: { restore: [small(2)] },
      units: ["11", "8 A=1 B=5", "3"],
    },
    {
      what: "keep their codes when an edit sells what it gives back",
      change: { restore: [small(2)], sell: [small(2)] },
      units: ["9", "6 A=1 B=5", "3"],
    },
    {
      what: "stay when no variant was named",
      change: { sell: [{ id: "shirt", quantity: 1 }] },
      units: ["9", "6 A=1 B=5", "3"],
    },
  ])("$what", ({ change, units }) => {
    // The product's total comes first and then each size, so a case fails if the two drift apart.
    const after = applyPlan([shirt], change)[0];
    expect([after, ...(after?.variants ?? [])].map((holder) => holder && describeUnits(holder))).toEqual(units);
  });
});

/** Every kind of record, with enough of everything but cakes. */
const shop: Inventory = [
  { id: "rice", storeId: "s1", name: "Arroz", stock: 50 },
  { id: "cheese", storeId: "s1", name: "Queso", stock: 7.3 },
  { id: "cable", storeId: "s1", name: "Cable", stock: 90, barcodes: [entry("A", 30), entry("B", 20)] },
  {
    id: "shirt",
    storeId: "s1",
    name: "Camisa",
    stock: 60,
    variants: [
      { id: "s", name: "S", stock: 40, barcodes: [entry("S-1", 40)] },
      { id: "m", name: "M", stock: 20, barcodes: [] },
    ],
  },
  {
    id: "kit",
    storeId: "s1",
    name: "Kit",
    stock: 0,
    componentStockEnabled: true,
    componentRequirements: [
      { groupId: "parts", componentId: "screw", quantity: 2 },
      { groupId: "parts", componentId: "glue", quantity: 0.1 },
    ],
  },
  {
    id: "parts",
    storeId: "s1",
    name: "Partes",
    stock: 109.7,
    componentGroup: true,
    componentItems: [
      { id: "screw", stock: 100 },
      { id: "glue", stock: 9.7 },
    ],
  },
  { id: "cake", storeId: "s1", name: "Torta", madeToOrder: true, stock: 5 },
];

/**
 * A function declaration is hoisted, so the shop above can already call it while the module loads.
 * Unlike the code helper, it fills the other fields of an entry as well, and the round trip below
 * compares those too.
 */
function entry(name: string, quantity: number): ProductCodeEntry {
  return { code: name, quantity, active: true, createdAt: "", updatedAt: "" };
}

/**
 * Cheese, cable, shirt and cake have several lines, so that one sale can reach the same record
 * more than once. The cakes can run out: there are 5, and two lines may ask for more.
 */
const sellable: StockLine[] = [
  { id: "rice" },
  { id: "cheese", weightPricingEnabled: true, stockQuantity: 0.1 },
  { id: "cheese", weightPricingEnabled: true, stockQuantity: 0.225 },
  { id: "cable" },
  { id: "cable", barcodeCode: "A" },
  { id: "cable", barcodeCode: "B" },
  { id: "shirt", variantId: "s", barcodeCode: "S-1" },
  { id: "shirt", variantId: "m" },
  { id: "kit" },
  { id: "cake" },
  { id: "cake" },
];

test("whatever is sold and then returned leaves every record as it was", () => {
  // Every choice of lines, in amounts that differ from sale to sale.
  for (let choice = 1; choice < 2 ** sellable.length; choice++) {
    // The bits of choice pick the lines: 5 is 101 in binary and picks the first and third, rice
    // and the second cheese. Position in the map counts only picked lines, so these get quantities
    // 6 and 7. The remainder keeps each quantity between 1 and 7.
    const wanted = sellable
      .filter((_, position) => choice & (1 << position))
      .map((line, position) => ({ ...line, quantity: 1 + ((choice + position) % 7) }));
    // Lines have to note what wasn't in stock before they are returned. If cakes are sold as 4 and
    // 5, the second line takes the last one and notes 4 to be made. Without that note the return
    // would add 9 to an empty shelf instead of 5.
    const lines = noteBackorders(wanted, { activeInventory: shop });
    const sold = applyPlan(shop, { sell: lines });
    // Without this check, a plan that did nothing would pass the two that follow.
    expect(sold).not.toEqual(shop);
    expect(applyPlan(sold, { restore: lines })).toEqual(shop);
    // An edit that changes no line has to end where the sale did, with the same units taken from
    // the same codes.
    expect(applyPlan(sold, { restore: lines, sell: lines })).toEqual(sold);
  }
});

test("a kit takes its components, and their group follows", () => {
  const plan = buildInventoryPlan({ itemsToSell: [{ id: "kit", quantity: 3 }], activeInventory: shop });
  // Three kits take 6 screws and 0.3 of glue, and the group's total is the new sum, 94 + 9.4 =
  // 103.4. The kit gets no entry, since its stock is held by its components.
  expect(plan).toEqual([
    {
      productId: "parts",
      before: { componentItems: shop[5]?.componentItems, stock: 109.7 },
      after: {
        componentItems: [
          { id: "screw", stock: 94 },
          { id: "glue", stock: 9.4 },
        ],
        stock: 103.4,
      },
    },
  ]);
});

test("a plan is refused for records that are missing, foreign or without changes", () => {
  const patches = { before: { stock: 1 }, after: { stock: 0 } };
  const activeInventory = [...shop, { id: "foreign", name: "Ajeno", storeId: "s2" }, { id: "lost", name: "Suelto" }];
  const validate = (inventoryPlan: Parameters<typeof validateInventoryPlan>[0]["inventoryPlan"]) =>
    validateInventoryPlan({ inventoryPlan, activeInventory, activeStoreId: "s1" });
  expect(validate([{ productId: "rice", ...patches }])).toEqual({ ok: true, issues: [] });
  // The first three entries stop at their first issue, because there is no record to check
  // further. The last one has a record, so its missing store and its empty patch are both
  // reported.
  const refused = validate([
    { productId: " ", ...patches },
    { productId: "a/b", ...patches },
    { productId: "gone", ...patches },
    { productId: "foreign", ...patches },
    { productId: "lost", ...patches, after: {} },
  ]);
  expect(refused.issues).toEqual([
    { productId: "", reason: "missing-product-id" },
    { productId: "a/b", reason: "invalid-product-id" },
    { productId: "gone", reason: "product-not-found" },
    { productId: "foreign", name: "Ajeno", reason: "store-mismatch" },
    { productId: "lost", name: "Suelto", reason: "missing-store-id" },
    { productId: "lost", name: "Suelto", reason: "invalid-patch" },
  ]);
});

test("a combo takes its drinks as far as there are any, and gives back those: an earlier one took none", () => {
  const beer = { id: "beer", name: "Cerveza", stock: 3 };
  const shelf = [beer, { id: "combo", name: "Combo" }];
  const countBeer = (change: Change) => applyPlan(shelf, change)[0]?.stock;
  const combo = { productId: "combo", quantity: 2, madeToOrder: true };
  // Two combos with 2 beers each need 4, and the shelf has 3.
  const served = { ...combo, servedUnits: [{ productId: "beer", name: "Cerveza", quantity: 2 }] };
  const [sold] = noteBackorders([served], { activeInventory: shelf });
  expect(sold).toMatchObject({ backorderQuantity: 2, servedUnits: [{ quantity: 2, backorderQuantity: 1 }] });
  // Each count starts again from the shelf of 3. The sale takes all 3, and the return of the noted
  // line adds only those 3, not the 4 it asked for. A combo without served units leaves the beer
  // alone.
  expect([
    countBeer({ sell: [served] }),
    countBeer({ restore: [sold ?? {}] }),
    countBeer({ restore: [combo] }),
  ]).toEqual([0, 6, 3]);
});
