/*
 * Takes stock intakes through the calculations alone, with no screen, storage or queue. `receive`
 * fills a form, reads the units from it, builds the patch and applies it twice through `work`: to
 * the device's product and to a cloud copy that may have moved on. It also hands back an undo that
 * applies the reversing patch to whatever state a test gives it. The later tests skip the patch
 * and check which question or refusal a form leads to.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductPatch, StockLot } from "../../../goods/model/productRecord";
import { applyInventoryPlan, buildInventoryPlan } from "../../../goods/stock/inventoryPlan";
import { rebaseProductEdit } from "../../sync/productChange";
import {
  buildAddedStockPatch,
  buildUndoPatch,
  findIntakeFault,
  findIntakeQuestion,
  getCurrentPricing,
  readAddedStock,
} from "./addedStock";
import { type AddStockForm, openAddStockForm } from "./addStockForm";

/**
 * Pads to two digits, so `day(5)` gives a valid ISO time on "2026-05-05". Old lots date from day
 * 1, intakes from day 5 and undos from day 6, which keeps the three in order.
 */
const day = (number: number) => `2026-05-${String(number).padStart(2, "0")}T15:00:00.000Z`;
const firstLot: StockLot = { id: "first", quantity: 5, remaining: 5, cost: 50, price: 100, createdAt: day(1) };
const coffee: InventoryProduct = { id: "coffee", name: "Café", stock: 5, cost: 50, price: 100, stockLots: [firstLot] };
/**
 * The stock of 4 is the sum of the variants, 4 + 0. Size M is sold out while the product isn't, so
 * a test can tell whose stock decides about the price.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camisa",
  stock: 4,
  cost: 50,
  price: 100,
  variants: [
    { id: "s", name: "S", stock: 4, hasDifferentCost: false, cost: "", price: "" },
    { id: "m", name: "M", stock: 0, hasDifferentCost: false, cost: "", price: "" },
  ],
};

/**
 * `typed` is spread last and wins over the defaults. Without it the form means 3 units at the
 * current price, which leaves no price question open.
 */
function fill(product: InventoryProduct, typed: Partial<AddStockForm> = {}): AddStockForm {
  return { ...openAddStockForm(product), quantity: "3", priceMode: "keep", ...typed };
}

/**
 * Both amounts differ from the fixtures' 50 and 100, so an expected figure shows which price is in
 * force. `as const` keeps "change" a literal, as the form's type needs.
 */
const dearer = { priceMode: "change", nextCost: "70", nextPrice: "150" } as const;

/** Applies a patch to `current`, the copy of the product that the device or the cloud has. */
function work(patch: ProductPatch, baseline: InventoryProduct, current: InventoryProduct, at: string) {
  const marked = { ...patch, stockAuditRevision: at, updatedAt: at };
  const edit = { mode: "edit", createdAt: at, lotIdPrefix: `stock-${at}` } as const;
  // This is the product as the editing device sees it, the baseline with the patch on top.
  // `current` may hold other figures, and the rebase has to carry the change over to those.
  const product = { ...baseline, ...marked };
  return { ...current, ...rebaseProductEdit(current, { ...edit, product, baseline, patch: marked }) };
}

/**
 * `current` falls back to `product`, so `inCloud` differs from `after` only where a test passes
 * another cloud copy.
 */
function receive(
  product: InventoryProduct,
  typed: Partial<AddStockForm> = {},
  { current = product, restaurantMode = false } = {},
) {
  const origin = { lotId: "new", createdAt: day(5) };
  const patch = buildAddedStockPatch(product, readAddedStock(product, fill(product, typed), restaurantMode), origin);
  const after = work(patch, product, product, day(5));
  const inCloud = work(patch, product, current, day(5));
  // The undo patch holds the old figures, not differences, so its baseline has to be `after`. With
  // 5 units before and 10 after, it stands for -5, and a product that has since dropped to 9 ends
  // at 4.
  return { after, inCloud, undo: (now: InventoryProduct) => work(buildUndoPatch(product, patch), after, now, day(6)) };
}

// The stock decides whether a product is sold out: the first case still carries a lot with 5
// remaining, yet its stock of 0 lets the new lot set the price. In the second case 5 + 3 makes 8
// and the new lot waits.
test("units of an empty product set its price at once, and further ones wait until those are sold", () => {
  const first = receive({ ...coffee, stock: 0 }, dearer).after;
  expect(first).toMatchObject({ stock: 3, cost: 70, price: 150, stockPriceLotActiveId: "new" });
  const next = receive(coffee, dearer).after;
  expect(next).toMatchObject({ stock: 8, cost: 50, price: 100 });
  expect(next.stockLots?.[1]).toMatchObject({ quantity: 3, price: 150, status: "pending_price_activation" });
});

// The typed code gets all 3 units and, as the variant had no barcode, becomes that too. The
// product's stock is summed again from its variants, 4 + 3.
test("an empty variant takes its units' price, and its product keeps its own", () => {
  const { after } = receive(shirt, { ...dearer, variantId: "m", code: "7" });
  const priced = { stock: 3, cost: 70, price: 150, barcode: "7", barcodes: [{ code: "7", quantity: 3 }] };
  expect(after).toMatchObject({ stock: 7, price: 100, variants: [{ stock: 4 }, priced] });
});

test("a variant with its own units takes a new price after the older ones, though others are made of components", () => {
  const juice: InventoryProduct = {
    id: "juice",
    name: "Jugo",
    stock: 1,
    cost: 50,
    price: 100,
    componentStockEnabled: true,
    variants: [
      { id: "glass", name: "Vaso", componentStockEnabled: true, stock: 0 },
      { id: "bottle", name: "Botella", componentStockEnabled: false, stock: 1 },
    ],
  };
  const { after, undo } = receive(juice, { ...dearer, variantId: "bottle" });
  expect(getCurrentPricing(after, "bottle").price).toBe(100);
  expect(undo(after).variants?.[1]).toMatchObject({ stock: 1 });
  const itemsToSell = [{ productId: "juice", variantId: "bottle", quantity: 1 }];
  // The fallback only satisfies the type. It couldn't make the next check pass, since `after`
  // still sells the bottle for 100. The one unit sold here is the older bottle, which brings the 3
  // new ones to the front.
  const [left = after] = applyInventoryPlan([after], buildInventoryPlan({ itemsToSell, activeInventory: [after] }));
  expect(getCurrentPricing(left, "bottle")).toEqual({ cost: 70, price: 150 });
  expect(getCurrentPricing(left, "glass").price).toBe(100);
});

test("a restaurant's portions join what other tills have left, and can be taken back there", () => {
  // The device counts 5 and the cloud 4, so the intake gives 4 + 3 = 7 there. One more sale leaves
  // 6, and the undo takes off 3. Portions carry no pricing, so neither patch touches the lots.
  const { inCloud, undo } = receive(coffee, {}, { current: { ...coffee, stock: 4 }, restaurantMode: true });
  expect(inCloud).toMatchObject({ stock: 7, stockLots: [firstLot] });
  expect(undo({ ...inCloud, stock: 6 })).toMatchObject({ stock: 3, stockLots: [firstLot] });
  const dish = { ...shirt, barcodes: [{ code: "A", quantity: 1 }] };
  const { after } = receive(dish, { variantId: "m" }, { restaurantMode: true });
  expect(after).toMatchObject({ stock: 7, variants: [{ stock: 4 }, { stock: 3 }] });
});

test("units that are taken back leave the price from before, unless others have set one since", () => {
  // The price of 120 differs from the lot's 100 on purpose: the undo has to bring back what the
  // product said, not what its last lot says.
  const empty = { ...coffee, stock: 0, price: 120 };
  const { after, undo } = receive(empty, dearer);
  expect(undo(after)).toMatchObject({ stock: 0, cost: 50, price: 120 });
  // The intake set 150, so 160 is somebody's later decision and the undo leaves it alone.
  expect(undo({ ...after, price: 160 }).price).toBe(160);
  const variant = receive(shirt, { ...dearer, variantId: "m" });
  expect(variant.undo(variant.after).variants?.[1]).toMatchObject({ stock: 0, hasDifferentCost: false, price: "" });
});

test("an old product with more units under a code than it says to have takes new ones", () => {
  // Stock and code don't agree beforehand, 0 against 10. Both rise by 3 and the gap stays as it
  // was.
  const { after } = receive({ ...coffee, stock: 0, barcodes: [{ code: "A", quantity: 10 }] }, { code: "A" });
  expect(after).toMatchObject({ stock: 3, barcodes: [{ code: "A", quantity: 13 }] });
});

test("units join those that other tills have left under the product's only code", () => {
  // The code stands only in `barcode`, with no entry that counts its units. The intake writes such
  // an entry, and in the cloud it holds 2 + 3 = 5, not the 7 that the device arrives at.
  const old = { ...coffee, stock: 4, barcode: "A", stockLots: [] };
  const { inCloud, undo } = receive(old, { code: "A" }, { current: { ...old, stock: 2 } });
  expect(inCloud).toMatchObject({ stock: 5, barcodes: [{ code: "A", quantity: 5 }] });
  expect(undo(inCloud)).toMatchObject({ stock: 2, barcodes: [{ code: "A", quantity: 2 }] });
});

test("units under codes can be taken back when others were sold meanwhile", () => {
  const coded = { ...coffee, barcode: "A", barcodes: [{ code: "A", quantity: 5 }] };
  // Counted codes replace the form's quantity of 3: 2 + 3 makes 5 units, and the stock goes from 5
  // to 10.
  const codes = [
    { code: "A", quantity: 2 },
    { code: "B", quantity: 3 },
  ];
  const { after, undo } = receive(coded, { code: "", codes });
  expect(after).toMatchObject({ stock: 10, barcodes: [{ quantity: 7 }, { code: "B", quantity: 3 }] });
  expect(undo(after)).toMatchObject({ stock: 5, barcodes: coded.barcodes });
  // One unit under A was sold. The undo then leaves 6 - 2 = 4 under A, and B's entry goes
  // altogether because the product didn't have it before.
  const sold = { ...after, stock: 9, barcodes: [{ code: "A", quantity: 6 }, ...(after.barcodes ?? []).slice(1)] };
  const undone = undo(sold);
  expect(undone.stock).toBe(4);
  expect(undone.barcodes).toEqual([{ code: "A", quantity: 4 }]);
});

const coded = { ...coffee, barcodes: [{ code: "A", quantity: 5 }] };
const partlyCoded = { ...coffee, barcodes: [{ code: "A", quantity: 2 }] };
// A row without `product` uses coffee, which has 5 units and no code, and a row without `asks`
// expects no question. `partlyCoded` has 5 - 2 = 3 units without a code, so even a counted code
// leads to "uncodedStock". In the last row the barcode has no units behind it, so nobody is asked
// about codes.
test.each<{ product?: InventoryProduct; typed: Partial<AddStockForm>; asks?: string }>([
  { typed: { priceMode: "" }, asks: "price" },
  { typed: { priceMode: "change", nextCost: "70" }, asks: "price" },
  { typed: { priceMode: "change", nextCost: "-1", nextPrice: "5" }, asks: "price" },
  { typed: {} },
  { typed: { code: "B" }, asks: "uncodedStock" },
  { typed: { code: "B", acceptsUncodedStock: true } },
  { product: coded, typed: {}, asks: "codes" },
  { product: coded, typed: { code: "A" } },
  { product: coded, typed: { forceUncoded: true } },
  { product: partlyCoded, typed: { codes: [{ code: "A", quantity: 1 }] }, asks: "uncodedStock" },
  { product: { ...coffee, barcode: "A" }, typed: {}, asks: "codes" },
  { product: { ...coffee, barcode: "A", stock: 0 }, typed: {} },
])("before $typed comes in, the person is asked for: $asks", ({ product = coffee, typed, asks }) => {
  expect(findIntakeQuestion(product, fill(product, typed))).toBe(asks);
});

test("a form without a quantity or a variant is refused, unless the codes were counted", () => {
  const find = (product: InventoryProduct, typed: Partial<AddStockForm>, restaurantMode = false) =>
    findIntakeFault(product, fill(product, typed), restaurantMode);
  // A blank quantity becomes 0 through `Number`, so it is refused in the same way as a typed zero.
  expect(find(coffee, { quantity: "" })).toContain("para sumar stock");
  expect(find(coffee, { quantity: "0" }, true)).toContain("actualizar la disponibilidad");
  expect(find(coffee, { quantity: "", codes: [{ code: "A", quantity: 2 }] })).toBe(undefined);
  expect(find(shirt, { variantId: "" })).toContain("variable válida");
});
