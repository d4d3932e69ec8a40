/*
 * Checks that stock received in lots is sold oldest first, and that cost and price follow the lot
 * whose turn it is. Most sales run twice, once as the till's plan and once as the delta applied to
 * the cloud's copy, and both must agree. The later tests use the same lots to work out what sold
 * lines cost and what the stock is worth.
 */
import { expect, test } from "vitest";
import { applyStockDelta } from "../../../backend/stock/stockDelta";
import type { InventoryProduct, StockLot } from "../model/productRecord";
import { buildInventoryDeltas } from "./inventoryDeltas";
import { buildInventoryPlan } from "./inventoryPlan";
import type { StockLine } from "./lineMatching";
import { applyLotCostsToLines } from "./stockLotConsumption";
import { getInventoryStockValue } from "./stockLots";

const NOW = "2026-05-04T15:00:00.000Z";

/**
 * The last character of the id becomes the month, so "lot-2" came on February 1. It has to be a
 * digit from 1 to 9 for the date to be valid.
 */
function lot(id: string, remaining: number, cost: number, price: number, variantId = ""): StockLot {
  return { id, variantId, quantity: 9, remaining, cost, price, createdAt: `2026-0${id.slice(-1)}-01T00:00:00Z` };
}

/** Stored out of order: the month that its name ends with says when a lot came. */
const coffee: InventoryProduct = {
  id: "coffee",
  name: "Café",
  stock: 10,
  cost: 50,
  price: 100,
  stockLots: [lot("lot-3", 5, 70, 140), lot("lot-2", 3, 60, 120)],
};

/**
 * Variant S leaves its cost and price empty and takes the product's. Variant M has no id, so its
 * lot refers to it by name.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camisa",
  stock: 5,
  cost: 50,
  price: 100,
  variants: [
    { id: "s", name: "S", stock: 3, hasDifferentCost: false, cost: "", price: "" },
    { name: "M", stock: 2, hasDifferentCost: true, cost: 55, price: 110 },
  ],
  stockLots: [lot("s-1", 1, 50, 100, "s"), lot("s-2", 2, 70, 140, "s"), lot("m-1", 2, 55, 110, "M")],
};

/** What the till shows after a sale, and what the cloud makes of it. */
function sell(tillCopy: InventoryProduct, lines: Partial<StockLine>[], cloudCopy = tillCopy) {
  // The plan is made from the till's copy alone. Its delta is then applied to the cloud's copy,
  // which may have changed in the meantime.
  const itemsToSell = lines.map((line) => ({ id: tillCopy.id, ...line }));
  const plan = buildInventoryPlan({ itemsToSell, activeInventory: [tillCopy] });
  const till = { ...tillCopy, ...plan[0]?.after };
  const [delta] = buildInventoryDeltas(plan);
  const cloud: InventoryProduct = { ...cloudCopy, ...applyStockDelta({ ...cloudCopy }, { ...delta }, NOW) };
  return { till, cloud };
}

function describeLots({ cost, price, stockPriceLotActiveId, stockLots }: InventoryProduct) {
  return [
    `${cost} → ${price}`,
    stockPriceLotActiveId,
    ...(stockLots ?? []).map(({ id, remaining, status }) => `${id}: ${remaining} ${status}`),
  ];
}

// The lots hold 8 units, so a stock of 10 includes 2 older ones that go first. Selling 4 takes
// those and 2 of lot-2, which leaves 1. A stock of 6 means that 2 units of lot-2 are already gone,
// so selling 2 takes its last one and one of lot-3.
test.each([
  {
    what: "older units go first and keep the price",
    stock: 10,
    sold: 1,
    lots: ["50 → 100", "", "lot-3: 5 pending_price_activation", "lot-2: 3 pending_price_activation"],
  },
  {
    what: "the oldest lot sets cost and price as soon as nothing older is left",
    stock: 10,
    sold: 4,
    lots: ["60 → 120", "lot-2", "lot-3: 5 pending_price_activation", "lot-2: 1 active_price"],
  },
  {
    what: "units that the stock has lost elsewhere came from the oldest lot",
    stock: 6,
    sold: 2,
    lots: ["70 → 140", "lot-3", "lot-3: 4 active_price", "lot-2: 0 depleted"],
  },
  {
    what: "the last price stays when everything is sold",
    stock: 2,
    sold: 2,
    lots: ["50 → 100", "", "lot-3: 0 depleted", "lot-2: 0 depleted"],
  },
])("$what, on the till as in the cloud", ({ stock, sold, lots }) => {
  const { till, cloud } = sell({ ...coffee, stock }, [{ quantity: sold }]);
  expect(describeLots(till)).toEqual(lots);
  expect(describeLots(cloud)).toEqual(lots);
  expect([till.stock, cloud.stock]).toEqual([stock - sold, stock - sold]);
});

test("two tills that sell from the same lot both take their units", () => {
  const first = sell(coffee, [{ quantity: 4 }]);
  // The second till still believes in 10 units, but the cloud has 6 left: 1 in lot-2 and 5 in
  // lot-3. Taking 3 empties lot-2 and leaves 3 in lot-3, which a copy of the till's own result
  // would not give.
  const second = sell(coffee, [{ quantity: 3 }], first.cloud);
  expect(second.cloud.stock).toBe(3);
  expect(describeLots(second.cloud)).toEqual(["70 → 140", "lot-3", "lot-3: 3 active_price", "lot-2: 0 depleted"]);
});

test("a variant sells for its next lot's price, also when it had its product's until then", () => {
  // This sells the only unit of s-1, so s-2 takes over. The variant must then carry 70 and 140
  // itself, because the product stays at 50 and 100 for the others.
  const { till, cloud } = sell(shirt, [{ variantId: "s", quantity: 1 }]);
  for (const { variants, cost, price } of [till, cloud]) {
    expect({ cost, price }).toEqual({ cost: 50, price: 100 });
    expect(variants).toMatchObject([
      { stock: 2, hasDifferentCost: true, cost: 70, price: 140, stockPriceLotActiveId: "s-2" },
      { stock: 2, hasDifferentCost: true, cost: 55, price: 110 },
    ]);
  }
  // While the price is the product's, the variant follows it.
  const unsold = sell(shirt, [{ variantId: "M", quantity: 1 }]).till.variants?.[0];
  expect(unsold).toEqual(shirt.variants?.[0]);
});

test("returned units open no lot again, and are sold before any", () => {
  const [returned] = buildInventoryPlan({
    itemsToRestore: [{ id: "coffee", quantity: 2 }],
    activeInventory: [{ ...coffee, stock: 8 }],
  });
  // Just the stock changes. The lots still hold 8 of the 10 units, so the 2 returned ones count as
  // older than any lot.
  expect(returned?.after).toEqual({ stock: 10 });
});

test("lines cost what the lots that they come from cost", () => {
  // One older unit at 80 comes before two of the lot at 100.
  const tea: InventoryProduct = { ...coffee, id: "tea", stock: 3, cost: 80, stockLots: [lot("lot-1", 2, 100, 150)] };
  const activeInventory = [tea, shirt, { id: "plain", name: "Pan", stock: 9, cost: 5 }];
  const costs = applyLotCostsToLines({
    items: [
      { id: "tea", quantity: 2, cost: 1 },
      { id: "tea", quantity: 2, cost: 1, addonsSelected: [{ name: "Miel", cost: 7 }] },
      { id: "tea", quantity: 1, weightPricingEnabled: true, stockQuantity: 0.25 },
      { id: "shirt", variantId: "s", quantity: 3 },
      { id: "plain", quantity: 1, cost: 1 },
      { id: "tea", quantity: 1, cost: 1, manual: true },
    ],
    activeInventory,
  }).map(({ cost }) => cost);
  // The lines draw on the lots in turn. The first tea line takes 80 and 100, on average 90. The
  // second takes the last unit at 100 and one beyond the stock at 80, again 90, plus 7 for the
  // honey. A quarter at 80 costs 20, and the shirts cost (50 + 70 + 70) / 3. Goods without lots
  // and manual lines keep the cost they came with.
  expect(costs).toEqual([90, 97, 20, 63.333333, 1, 1]);
});

test("the units that a changed sale had already cost what they did then, and only more of them what the lots do", () => {
  const tea: InventoryProduct = { ...coffee, id: "tea", stock: 3, cost: 80, stockLots: [lot("lot-1", 3, 100, 150)] };
  const honey = [{ name: "Miel", cost: 7 }];
  // The 67 includes 7 for the honey, so each returned unit itself cost 60.
  const itemsToRestore = [{ id: "tea", quantity: 2, cost: 67, addonsSelected: honey }];
  const getCost = (quantity: number) =>
    applyLotCostsToLines({ items: [{ id: "tea", quantity }], activeInventory: [tea], itemsToRestore })[0];
  // Up to 2 units keep the cost of 60. With 4, two more come from the lot at 100, and 320 / 4
  // gives 80.
  expect([getCost(1), getCost(2), getCost(4)]).toMatchObject([{ cost: 60 }, { cost: 60 }, { cost: 80 }]);
});

const size = (name: string, stock: number) => ({ id: name, name, stock });

// Units that no lot covers count at the product's cost: 2 x 80 + 3 x 100 = 460. For the shirt, S
// is worth 50 + 2 x 70 and M 2 x 55.
test.each([
  { what: "at its cost", product: { stock: 5, cost: 80 }, value: 400 },
  { what: "lot by lot", product: { stock: 5, cost: 80, stockLots: [lot("lot-1", 3, 100, 0)] }, value: 460 },
  { what: "variant by variant", product: shirt, value: 50 + 140 + 110 },
  {
    what: "at the variants' own costs",
    product: { stock: 5, cost: 50, variants: [size("s", 3), { ...size("m", 2), hasDifferentCost: true, cost: 55 }] },
    value: 150 + 110,
  },
])("stock is valued $what", ({ product, value }) => {
  expect(getInventoryStockValue({ id: "p", name: "P", ...product })).toBe(value);
});
