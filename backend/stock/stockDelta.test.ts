/*
 * Runs `applyStockDelta` on small products and compares the fields that it returns, or the message
 * that it throws. A delta first changes the parts that it names, then the total, and then the lots
 * are settled against the new stock, which also decides the price. The tests go through the
 * quantities first, then the refusals, and then the lots. The result holds just the changed
 * fields, so tests with several sales in a row merge it into the product before the next one.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { diffStockAudit } from "../../src/goods/stock/stockAudit";
import { describeHandMovements } from "../../src/inventory/movements/handMovements";
import { applyStockDelta } from "./stockDelta";

const NOW = "2026-05-04T15:00:00.000Z";
const codes = (a: number, b: number) => [
  { code: "A", quantity: a, active: true },
  { code: "B", quantity: b, active: true },
];

// 2.3 - 0.2 leaves a tail of decimals in floating point, which rounding turns into 2.1. With
// variants, the product's own 90 and the -82 don't enter the total: M goes from 6 to 5, and 5 + 3
// makes 8. The component "pan" has no stock, so its quantity of 4 is read, and 4 + 6 = 10 is
// written as its stock while the quantity stays. The total is then 10 + 1 = 11. The dish made to
// order would end at -1 and stops at 0.
test.each([
  {
    what: "a plain product",
    product: { stock: 2.3 },
    delta: { stockDelta: -0.2 },
    changed: { stock: 2.1 },
  },
  {
    what: "one code of a product",
    product: { stock: 8, barcodes: codes(3, 2) },
    delta: { stockDelta: -4, barcodeDeltas: [{ code: "A", delta: -1 }] },
    changed: { stock: 4, barcodes: codes(2, 2) },
  },
  {
    what: "one code of a variant, whose product adds up its variants",
    product: {
      stock: 90,
      variants: [
        { id: "m", name: "M", stock: 6, barcodes: codes(1, 5) },
        { name: "L", stock: 3 },
      ],
    },
    delta: {
      stockDelta: -82,
      variantDeltas: [{ variantId: "m", delta: -1 }],
      variantBarcodeDeltas: [{ variantId: "m", code: "B", delta: -1 }],
    },
    changed: {
      stock: 8,
      variants: [
        { id: "m", name: "M", stock: 5, barcodes: codes(1, 4) },
        { name: "L", stock: 3 },
      ],
    },
  },
  {
    what: "the components of a group",
    product: {
      componentGroup: true,
      stock: 5,
      componentItems: [
        { id: "pan", quantity: 4 },
        { id: "queso", stock: 1 },
      ],
    },
    delta: { stockDelta: 6, componentItemDeltas: [{ componentId: "pan", delta: 6 }] },
    changed: {
      stock: 11,
      componentItems: [
        { id: "pan", quantity: 4, stock: 10 },
        { id: "queso", stock: 1 },
      ],
    },
  },
  {
    what: "a dish that is made to order and takes what is there",
    product: { stock: 2, madeToOrder: true },
    delta: { stockDelta: -3 },
    changed: { stock: 0 },
  },
])("a delta changes $what", ({ product, delta, changed }) => {
  expect(applyStockDelta({ id: "p", ...product }, { productId: "p", ...delta }, NOW)).toMatchObject(changed);
});

// Parts are changed before the total. That's why the second message names code A with its 3 units,
// although the product's 5 would cover the 4. The third delta names a variant of a product that
// has none, which counts as a product that changed on another device. The last three are invalid
// whatever the stock is.
test.each([
  { what: "more than there is", delta: { stockDelta: -6 }, message: "Stock insuficiente de Café: hay 5 y se piden 6." },
  {
    what: "more than a code has",
    delta: { stockDelta: -4, barcodeDeltas: [{ code: "A", delta: -4 }] },
    message: "Stock insuficiente de Café (A): hay 3 y se piden 4.",
  },
  { what: "a variant that is gone", delta: { variantDeltas: [{ variantId: "m", delta: -1 }] }, message: "Café cambió" },
  { what: "a kind that nobody knows", delta: { crateDeltas: [{ crate: "1", delta: -1 }] }, message: "crateDeltas" },
  { what: "no number", delta: { stockDelta: "-1" }, message: "no admite este cambio" },
  { what: "more than anybody can count", delta: { stockDelta: 1e308 }, message: "no admite este cambio" },
])("a delta with $what is refused", ({ delta, message }) => {
  const product = { id: "p", name: "Café", stock: 5, barcodes: codes(3, 2) };
  expect(() => applyStockDelta(product, { productId: "p", ...delta }, NOW)).toThrow(message);
});

test("a stock that nobody can count is none, and doesn't grow for ever with what comes in", () => {
  // The uncountable stock is read as 0, and 0 + 5 = 5. Adding to 1e308 itself would leave it as it
  // was.
  expect(applyStockDelta({ id: "p", stock: 1e308 }, { stockDelta: 5 }, NOW).stock).toBe(5);
});

test.each([
  { names: "nothing else", parts: {} },
  { names: "the lot that it sold from", parts: { stockLotDeltas: [{ lotId: "l1", delta: -1 }] } },
  { names: "the code that it scanned", parts: { barcodeDeltas: [{ code: "A", delta: -1 }] } },
])("a sale that doesn't know of a product's variants, and names $names, is refused", ({ parts }) => {
  // The variant has no id, but its name is enough to make it selectable, so the total has to come
  // from the variants.
  const product = {
    id: "p",
    name: "Café",
    stock: 5,
    barcodes: codes(3, 2),
    variants: [{ name: "M", stock: 5 }],
  };
  // Lot differences are set aside unread, and the one for code A can be applied to the copy.
  // Neither says which variant was sold, so the total is refused, and the change to the code is
  // lost with the copy.
  expect(() => applyStockDelta(product, { stockDelta: -1, ...parts }, NOW)).toThrow("Café cambió");
});

// The lots hold 3 + 2 = 5 of the 7 units. The other 2 came before them and sell first, at the
// product's own price of 100.
test("the next lot sets the price once the stock before it is sold", () => {
  const product = {
    id: "p",
    stock: 7,
    cost: 50,
    price: 100,
    stockPriceLotActiveId: "",
    stockLots: [
      { id: "new", variantId: "", remaining: 3, cost: 70, price: 140, createdAt: "2026-03-01T00:00:00Z" },
      { id: "old", variantId: "", remaining: 2, cost: 60, price: 120, createdAt: "2026-02-01T00:00:00Z" },
    ],
  };
  // The lot differences are passed on to show that they have no influence: the result follows from
  // the stock alone.
  const sell = (from: object, units: number, lotDeltas: object[] = []) =>
    applyStockDelta({ ...from }, { productId: "p", stockDelta: -units, stockLotDeltas: lotDeltas }, NOW);

  const first = sell(product, 1);
  expect(first).toMatchObject({ price: 100, stockPriceLotActiveId: "" });
  // Of 6 units, one is still from before the lots. Selling 2 takes that one and one of the old
  // lot, so 4 are left and the old lot sets the price.
  const second = sell({ ...product, ...first }, 2, [{ lotId: "old", delta: -1 }]);
  expect(second).toMatchObject({ stock: 4, cost: 60, price: 120, stockPriceLotActiveId: "old" });
  // Another device sold two units before it heard of the last sale: the lots follow the stock.
  const third = sell({ ...product, ...second }, 2, [{ lotId: "gone", delta: -2 }]);
  // Going from 4 to 2 uses up the old lot's last unit and one of the new lot. The unknown lot
  // "gone" causes no error.
  expect(third).toMatchObject({ stock: 2, cost: 70, price: 140, stockPriceLotActiveId: "new" });
  expect(third.stockLots).toMatchObject([
    { id: "new", remaining: 2, status: "active_price", activatedAt: NOW },
    { id: "old", remaining: 0, status: "depleted" },
  ]);
});

test("nobody brings an earlier price back by saying that units of a lot that is sold out are there again", () => {
  const product = {
    id: "p",
    stock: 4,
    cost: 70,
    price: 140,
    stockPriceLotActiveId: "new",
    stockLots: [
      { id: "old", variantId: "", quantity: 9, remaining: 0, cost: 40, price: 80, createdAt: "2026-02-01T00:00:00Z" },
      { id: "new", variantId: "", quantity: 9, remaining: 4, cost: 70, price: 140, createdAt: "2026-03-01T00:00:00Z" },
    ],
  };
  // Applied as written, these would put all 4 units into the old lot and bring its price of 80
  // back. The stock doesn't change, so the lots stay as they are.
  const stockLotDeltas = [
    { lotId: "old", delta: 4 },
    { lotId: "new", delta: -4 },
  ];
  const changed = applyStockDelta(product, { productId: "p", stockDelta: 0, stockLotDeltas }, NOW);
  expect(changed).toMatchObject({ stock: 4, cost: 70, price: 140, stockPriceLotActiveId: "new" });
});

test("a product that comes in every day keeps its last hundred lots that are sold out, and no history tells of the others", () => {
  let product: InventoryProduct = { id: "p", name: "Pan", stock: 0, cost: 50, price: 100, stockLots: [] };
  const move = (stockDelta: number) => {
    const before = product;
    product = { ...product, ...applyStockDelta({ ...product }, { productId: "p", stockDelta }, NOW) };
    return { before, after: product };
  };
  // Ten days more than the hundred, so that old lots really are dropped during the moves.
  for (let day = 1; day <= 110; day++) {
    const createdAt = new Date(2026, 0, day).toISOString();
    const lot = { id: `day-${day}`, variantId: "", quantity: 5, remaining: 5, cost: 50, price: 100, createdAt };
    // The lot is added before its units, because settling fits lots to the stock and doesn't
    // create the one that this test needs.
    product = { ...product, stockLots: [...(product.stockLots ?? []), lot] };
    const moves = [move(5), move(-5)];
    const told = moves.flatMap(({ before, after }) => describeHandMovements(before, after));
    // A lot that is dropped during a move must not show up as a movement of its own. Each day
    // tells of just the 5 units in and the 5 out, without lots.
    expect(told.map(({ difference, reference, lots }) => [difference, reference, lots])).toEqual([
      [5, "Edición del producto", undefined],
      [-5, "Edición del producto", undefined],
    ]);
    expect(moves.flatMap(({ before, after }) => diffStockAudit(before, after))).toEqual([]);
  }
  // 101 lots are left, day-10 to day-110: the last day's lot and the hundred before it.
  expect(product.stockLots?.map(({ id }) => id)).toEqual(
    Array.from({ length: 101 }, (_, index) => `day-${index + 10}`),
  );
});

test("a variant without amounts of its own goes on following its product's price", () => {
  const product = {
    id: "p",
    stock: 4,
    cost: 50,
    price: 100,
    variants: [{ id: "m", name: "M", stock: 4 }],
    stockLots: [{ id: "l1", variantId: "m", quantity: 4, cost: 50, price: 100, createdAt: NOW }],
  };
  const delta = { productId: "p", stockDelta: -1, variantDeltas: [{ variantId: "m", delta: -1 }] };
  const { variants } = applyStockDelta(product, delta, NOW);
  // `toEqual` matters here, since `toMatchObject` would let an added cost or price pass. With
  // those, the variant would have amounts of its own and no longer follow the product's.
  expect(variants).toEqual([{ id: "m", name: "M", stock: 3, stockPriceLotActiveId: "l1" }]);
});
