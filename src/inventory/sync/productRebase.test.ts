/*
 * Checks that an edit made on an older copy of a product meets what sales and other devices did
 * meanwhile. Most tests rebase a filled form onto a changed product, and then often sell some
 * units, because a sale reveals whether a typed price reached the lots or just the product's own
 * field. Edits that also bring in units take two steps: the device applies the form first, and its
 * result, which holds the new lot, is then replayed on the current product. Competing changes to
 * stock, prices, codes or variants are refused, while other fields are merged or set.
 */
import { describe, expect, test } from "vitest";
import type { InventoryProduct, ProductPatch, StockLot } from "../../goods/model/productRecord";
import { applyInventoryPlan, buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import { isEditWithStockReceipt, rebaseEditWithStockReceipt } from "./editWithStockReceipt";
import { rebaseInventoryProductPatch } from "./productRebase";

const origin = { createdAt: "2026-05-04T15:00:00.000Z", lotIdPrefix: "editor-1" };

/**
 * Lots start unsold and share one date, so tests in which the order of age matters give the later
 * lots a date of their own. An empty variant id marks units of the product itself.
 */
function lot(id: string, quantity: number, price: number, variantId = ""): StockLot {
  return { id, variantId, quantity, remaining: quantity, cost: 50, price, createdAt: "2026-01-01T00:00:00Z" };
}

const coffee: InventoryProduct = {
  id: "coffee",
  name: "Café",
  stock: 10,
  cost: 50,
  price: 5000,
  barcodes: [],
  stockLots: [lot("first", 10, 5000)],
};

/**
 * S has one unit at 100 and two at 140, so a single sale is enough to move it on to another price.
 * The variants' own amounts are empty because they follow the product.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camisa",
  stock: 5,
  cost: 50,
  price: 100,
  variants: [
    { id: "s", name: "S", stock: 3, hasDifferentCost: false, cost: "", price: "" },
    { id: "m", name: "M", stock: 2, hasDifferentCost: false, cost: "", price: "" },
  ],
  stockLots: [lot("s-1", 1, 100, "s"), lot("s-2", 2, 140, "s"), lot("m-1", 2, 100, "m")],
};

/**
 * Sells through the real inventory plan, so stock, lots and the shown price move together as they
 * would in a sale.
 */
function sell(product: InventoryProduct, quantity: number, variantId?: string): InventoryProduct {
  const itemsToSell = [{ id: product.id, quantity, variantId }];
  const [sold] = applyInventoryPlan([product], buildInventoryPlan({ itemsToSell, activeInventory: [product] }));
  return sold ?? product;
}

/** Returns what the form hands over, which is every field that it shows. */
function fillForm(
  { name, stock, cost, price, barcodes, variants }: InventoryProduct,
  edited: ProductPatch,
): ProductPatch {
  // The edited fields come last and override the form's. Variants are left out for a product that
  // has none, so that the patch doesn't seem to set them.
  return { name, stock, cost, price, barcodes, ...(variants && { variants }), ...edited };
}

/**
 * The form is filled from the baseline and not from the current product. Its untouched fields may
 * therefore be outdated, and the rebase has to tell them from edited ones.
 */
function rebase(current: InventoryProduct, baseline: InventoryProduct, edited: ProductPatch): InventoryProduct {
  return { ...current, ...rebaseInventoryProductPatch(current, baseline, fillForm(baseline, edited), origin) };
}

test("an edited price meets the stock that other tills have left, and outlasts the next sale", () => {
  // The form still says 10 units, as the baseline does, so that isn't an edit and the 7 that are
  // left stay.
  const edited = rebase(sell(coffee, 3), coffee, { name: "Café molido", price: 6000 });
  expect(edited).toMatchObject({ name: "Café molido", stock: 7, price: 6000 });
  // A sale works the price out again from the lots. It stays 6000 only if the edit has reached the
  // lot as well.
  expect(sell(edited, 1)).toMatchObject({ stock: 6, price: 6000 });
});

test("a corrected cost reaches the lot that was being sold, also when a customer has brought some of it back by then", () => {
  // The product has 12 units but its one lot accounts for 10, so two of them belong to no lot.
  const returned = { ...coffee, stock: 12 };
  const edited = rebase(returned, coffee, { cost: 80 });
  expect(edited).toMatchObject({ stock: 12, cost: 80 });
  expect(sell(edited, 2)).toMatchObject({ stock: 10, cost: 80 });
});

test("two devices that edit different things of a product both have their way", () => {
  // Both devices changed the description, and the edit that is replayed wins. The name was changed
  // by the other device alone, so the old name in the form doesn't undo it.
  const renamed = { ...coffee, name: "Café molido", description: "Del Huila" };
  const edited = rebase(renamed, { ...coffee, description: "" }, { description: "Tostado", price: 6000 });
  expect(edited).toMatchObject({ name: "Café molido", description: "Tostado", price: 6000 });

  // Each side added one extra to an empty list. The edit's own comes first and the other follows
  // it.
  const addExtra = (id: string) => ({ addons: [{ id, name: id, price: 500 }] });
  expect(rebase({ ...coffee, ...addExtra("Leche") }, coffee, addExtra("Crema")).addons).toMatchObject([
    { id: "Crema" },
    { id: "Leche" },
  ]);

  const need = (...supplies: string[]) => ({
    componentRequirements: supplies.map((componentId) => ({ groupId: "kitchen", componentId, quantity: 1 })),
  });
  const latte = { ...coffee, ...need("Café") };
  // Both sides kept the coffee and added one supply each, so the merged recipe has three.
  expect(rebase({ ...latte, ...need("Café", "Leche") }, latte, need("Café", "Canela"))).toMatchObject(
    need("Café", "Canela", "Leche"),
  );
});

// Going from 10 to 10,000 looks like a delivery of 9,990, but it's the same stock in a smaller
// unit. The old lots hold amounts per kilogram, so none may remain to set the price of the next
// sale.
test.each([
  ["kilograms to grams", { weightPricingUnit: "g", stock: 10_000, cost: 5, price: 9 }],
  ["kilograms to pieces", { weightPricingEnabled: false, weightPricingUnit: "", stock: 400, cost: 12, price: 20 }],
])("from %s, all that is there sells at the new unit's price, and nothing counts as delivered", (_what, edited) => {
  const nails = { ...coffee, weightPricingEnabled: true, weightPricingUnit: "kg" };
  const changed = rebase(nails, nails, edited);
  expect(changed).toMatchObject({ ...edited, stockLots: [] });
  expect(sell(changed, 1)).toMatchObject({ cost: edited.cost, price: edited.price });
});

test("a variant gets a price of its own, also when a copy has repeated its product's by then", () => {
  // This copy writes out the product's cost and price on each variant, where the baseline has
  // empty fields. That means the same, so it must not pass for somebody else's edit.
  const current = shirt.variants?.map((variant) => ({
    ...variant,
    cost: 50,
    price: 100,
    stockPriceLotActiveId: "m-1",
  }));
  // The cost equals the product's, and just the price differs.
  const own = { hasDifferentCost: true, cost: 50, price: 130 };
  const variants = shirt.variants?.map((variant) => (variant.id === "m" ? { ...variant, ...own } : variant));
  const edited = rebase({ ...shirt, variants: current }, shirt, { variants });
  expect(edited.variants).toMatchObject([{ hasDifferentCost: false }, own]);
  // Removing S must also work, although its written-out amounts differ from the baseline's empty
  // ones.
  expect(rebase({ ...shirt, variants: current }, shirt, { variants: variants?.slice(1) }).variants).toHaveLength(1);
});

test("variants that are counted again, and not made of components any more, sell for what was typed", () => {
  const recipe = { componentStockEnabled: true, componentRequirements: [{ componentId: "cloth", quantity: 1 }] };
  // The variants first give up their own units for a recipe, and then get 4 units each again at a
  // typed price.
  const made = shirt.variants?.map((variant) => ({ ...variant, ...recipe, stock: 0 }));
  const composed = rebase(shirt, shirt, { componentStockEnabled: true, variants: made });
  const own = { componentStockEnabled: false, stock: 4, hasDifferentCost: true, cost: 80, price: 200 };
  const variants = composed.variants?.map((variant) => ({ ...variant, ...own }));
  const counted = rebase(composed, composed, { componentStockEnabled: false, variants });
  expect(counted).toMatchObject({ stock: 8, variants: [own, own] });
  // The lots from before the recipe had S at 100 and 140. Neither price may return once the units
  // have been counted anew.
  expect(sell(counted, 1, "s").variants?.[0]).toMatchObject({ stock: 3, price: 200 });
});

test("a variant with units of its own keeps its typed price, also beside one that is made of components", () => {
  const recipe = { componentStockEnabled: true, componentRequirements: [{ componentId: "cloth", quantity: 1 }] };
  const [small, medium] = shirt.variants ?? [];
  // S is made of components and holds no units, while M keeps its own 2.
  const variants = [
    { ...small, name: "S", ...recipe, stock: 0 },
    { ...medium, name: "M", componentStockEnabled: false },
  ];
  const mixed = rebase(shirt, shirt, { componentStockEnabled: true, variants });
  const own = { hasDifferentCost: true, cost: 80, price: 200 };
  const edited = rebase(mixed, mixed, {
    componentStockEnabled: true,
    variants: mixed.variants?.map((variant) => (variant.id === "m" ? { ...variant, ...own } : variant)),
  });
  // The sale leaves one M at 200. Its lot began at 100, so the typed price must have replaced that
  // even though the product as a whole uses components.
  expect(sell(edited, 1, "m").variants?.[1]).toMatchObject({ stock: 1, price: 200 });
});

test("a product that comes in variants no more sells for what was typed, and not for its first units' price", () => {
  const variants = [{ id: "v", name: "Molido", stock: 6 }];
  // The lot at 5000 dates from before the variants and belongs to the product itself. Once the
  // variants are gone, it could set the price again.
  const varied = { ...coffee, stock: 6, price: 7000, variants };
  const plain = rebase(varied, varied, { variants: [], stock: 6, price: 8000 });
  expect(plain).toMatchObject({ stock: 6, price: 8000 });
  // One sale from the 6 units shows whether the old lot's 5000 comes back.
  expect(sell(plain, 1)).toMatchObject({ stock: 5, price: 8000 });
});

test("lowered stock leaves the typed price to the lot that is sold next", () => {
  // Lowering 10 units to 3 uses up the older lot of 4 and takes 3 from the second. What remains is
  // from the lot at 7000, so that price shows unless another was typed.
  const stockLots = [lot("first", 4, 5000), { ...lot("second", 6, 7000), createdAt: "2026-02-01T00:00:00Z" }];
  expect(rebase({ ...coffee, stockLots }, { ...coffee, stockLots }, { stock: 3, price: 6000 }).price).toBe(6000);
  expect(rebase({ ...coffee, stockLots }, { ...coffee, stockLots }, { stock: 3 }).price).toBe(7000);
});

test("an edited price stays when units that came back, or the lot that was sold, are gone", () => {
  const second = { ...lot("second", 5, 5000), createdAt: "2026-02-01T00:00:00Z" };
  const dearer = { ...lot("third", 5, 7000), createdAt: "2026-03-01T00:00:00Z" };
  // The lots hold 20 units and the stock is 22, so two returned units belong to none of them.
  const restocked = { ...coffee, stock: 22, stockLots: [lot("first", 10, 5000), second, dearer] };
  const edited = rebase(restocked, restocked, { price: 6000 });
  // The first two lots shared the old price of 5000, and both follow the edit to 6000. After 13
  // sales the first is used up and the second carries on at 6000, while after 18 the third shows
  // its own 7000.
  expect(sell(edited, 3).price).toBe(6000);
  expect(sell(edited, 13).price).toBe(6000);
  expect(sell(edited, 18).price).toBe(7000);
});

test("a variant that moved on to its next lot's price keeps it when only its product was edited", () => {
  // The sale empties the lot at 100, so S now sells at 140 and is marked as having amounts of its
  // own.
  const edited = rebase(sell(shirt, 1, "s"), shirt, { price: 120 });
  expect(edited).toMatchObject({ price: 120, stock: 4 });
  expect(edited.variants).toMatchObject([{ stock: 2, hasDifferentCost: true, price: 140 }, { stock: 2 }]);
  // The empty lot keeps its 100 and the next lot of S its 140. M still follows the product, so its
  // lot goes from 100 to 120.
  expect(edited.stockLots?.map(({ price }) => price)).toEqual([100, 140, 120]);
});

// In each case both sides move the same field away from the baseline, to different values. For the
// price, 5000 became 5500 there and 6000 here, and neither may silently win.
test.each<{ what: string; current: ProductPatch; edited: ProductPatch }>([
  { what: "a price", current: { price: 5500 }, edited: { price: 6000 } },
  { what: "the stock", current: { stock: 9 }, edited: { stock: 8 } },
  {
    what: "the codes",
    current: { barcodes: [{ code: "1", quantity: 1 }] },
    edited: { barcodes: [{ code: "2", quantity: 1 }] },
  },
  { what: "the variants", current: { variants: [{ name: "S" }] }, edited: { variants: [{ name: "M" }] } },
])("$what that two devices changed is refused", ({ current, edited }) => {
  expect(() => rebase({ ...coffee, ...current }, coffee, edited)).toThrow("cambiaron mientras editabas");
});

test.each<ProductPatch>([
  { cost: 70, price: 6000 },
  { variants: shirt.variants?.map((variant) => ({ ...variant, hasDifferentCost: true, cost: 60, price: 130 })) },
])("two devices that set the same new prices agree: %o", (agreed) => {
  const product = agreed.variants ? shirt : coffee;
  const changed = rebase(product, product, agreed);
  // The second rebase starts from the original product again, so the new amounts count as changed
  // on both sides. They pass because they are equal.
  expect(rebase(changed, product, agreed)).toMatchObject(agreed);
});

test("an old product's codes can be edited after a sale here, which writes them out in full", () => {
  // The baseline has the code with all its fields and the current product has the short form. Both
  // mean 9 units of code 1, so the edit to 12 isn't a conflict.
  const inFull = { code: "1", quantity: 9, active: true, createdAt: "", updatedAt: "" };
  const barcodes = [{ ...inFull, quantity: 12 }];
  const current = { ...coffee, barcodes: [{ code: "1", quantity: 9 }] };
  expect(rebase(current, { ...coffee, barcodes: [inFull] }, { barcodes })).toMatchObject({ barcodes });
});

test("a variant can be removed unless it has been sold from since", () => {
  const variants = shirt.variants?.slice(0, 1) ?? [];
  // New photos on the variants are no reason to refuse the removal.
  const photographed = shirt.variants?.map((variant) => ({ ...variant, images: ["https://media/1"] }));
  expect(rebase({ ...shirt, variants: photographed }, shirt, { variants })).toMatchObject({ stock: 3 });
  // The sale took one M, so removing that variant would drop stock that the person hadn't seen
  // change.
  expect(() => rebase(sell(shirt, 1, "m"), shirt, { variants })).toThrow("cambiaron mientras editabas");
});

test("sizes that two people add or remove at the same time come together, and hinder no other edit", () => {
  // The fallbacks just satisfy the types, since the shirt has both sizes.
  const [small = { name: "" }, medium = { name: "" }] = shirt.variants ?? [];
  const [large, tiny] = [
    { id: "l", name: "L", stock: 4 },
    { id: "xs", name: "XS", stock: 1 },
  ];
  const grown = { ...shirt, stock: 9, variants: [small, medium, large] };
  // The form lists the two sizes that it knew. The missing L was added elsewhere and doesn't count
  // as removed, so the stock stays 5 + 4 = 9.
  expect(rebase(grown, shirt, { name: "Camisa azul" })).toMatchObject({
    name: "Camisa azul",
    stock: 9,
    variants: [{}, {}, large],
  });
  // The edit's order leads, and the size that the other person added goes to the end. The stock is
  // 9 + 1 = 10.
  expect(rebase(grown, shirt, { variants: [tiny, small, medium] })).toMatchObject({
    stock: 10,
    variants: [tiny, {}, {}, large],
  });
  // M goes with its 2 units and L stays, which leaves 3 + 4 = 7.
  expect(rebase(grown, shirt, { variants: [small] })).toMatchObject({ stock: 7, variants: [{ id: "s" }, large] });

  const shrunk = { ...shirt, stock: 3, variants: [small] };
  // M was removed elsewhere and isn't edited here, so the form doesn't bring it back. S with 3 and
  // the new L with 4 make 7.
  expect(rebase(shrunk, shirt, { variants: [small, medium, large] })).toMatchObject({
    stock: 7,
    variants: [{}, large],
  });
  const refusal = "cambiaron mientras editabas";
  // Here M was renamed on one side and removed on the other, which can't both hold.
  expect(() => rebase(shrunk, shirt, { variants: [small, { ...medium, name: "Mediana" }] })).toThrow(refusal);
  // The product's own stock is all there is then.
  expect(() => rebase(shrunk, shirt, { variants: [medium] })).toThrow(refusal);
  // Going from variants to none, or from none to some, changes where the stock is kept. Such an
  // edit is refused, even if it just sets a new name.
  expect(() => rebase({ ...shirt, variants: [] }, shirt, { variants: [small, medium, large] })).toThrow(refusal);
  expect(() => rebase(grown, { ...shirt, variants: [] }, { name: "Camisa azul" })).toThrow(refusal);
});

test("a component's stock in an old record isn't taken for an edited one", () => {
  // The old record has its count in `quantity` and lacks `stock`.
  const group: InventoryProduct = {
    id: "g",
    name: "Pan",
    componentGroup: true,
    componentItems: [{ id: "c", quantity: 9 }],
  };
  const current = { ...group, componentItems: [{ id: "c", stock: 7, quantity: 9 }] };
  // The form shows that old quantity as a stock of 9. It equals what the baseline meant, so the 7
  // units that are there now stay and just the name changes.
  const edited = { componentItems: [{ id: "c", name: "Brioche", stock: 9 }] };
  expect(rebase(current, group, edited)).toMatchObject({ stock: 7, componentItems: [{ name: "Brioche", stock: 7 }] });
});

test("units that came in with an edit are added to what other tills have left, and only they get the new price", () => {
  const patch = fillForm(coffee, { stock: 13, price: 6000, barcode: "7701" });
  const onDevice = { ...coffee, ...rebaseInventoryProductPatch(coffee, coffee, patch, origin) };
  // The 3 new units get a lot at 6000. The product still shows 5000 because the 10 older units
  // sell first.
  expect(onDevice).toMatchObject({ stock: 13, price: 5000 });
  expect(isEditWithStockReceipt(coffee, patch, onDevice)).toBe(true);

  const current = sell(coffee, 4);
  // Four were sold meanwhile, so 6 + 3 = 9. The increase is added, and the 13 from the form is not
  // set.
  const inCloud = { ...current, ...rebaseEditWithStockReceipt(current, coffee, patch, onDevice) };
  expect(inCloud).toMatchObject({ stock: 9, price: 5000, barcode: "7701" });
  // Selling the 6 older units uncovers the new lot and its price.
  expect(sell(inCloud, 6)).toMatchObject({ stock: 3, price: 6000 });
  // The saved product still holds the new lot, but this patch doesn't raise the stock, so it isn't
  // a receipt.
  expect(isEditWithStockReceipt(coffee, fillForm(coffee, { price: 6000 }), onDevice)).toBe(false);
});

describe("units from before there were lots keep their amounts when others come in with an edit", () => {
  const amounts = { cost: 50, price: 5000 };
  const typed = { cost: 90, price: 9000 };
  const own = { hasDifferentCost: true };
  const older: InventoryProduct = { id: "coffee", name: "Café", stock: 10, ...amounts };
  // The sizes carry their own amounts, so that an older unit's price is found on the variant and
  // not on the product.
  const sizes = (stock: number, of: object) => [{ id: "s", name: "S", stock, ...own, ...of }];

  // The `left` column is what shows right after the edit, and `last` is what shows once 10 units
  // are sold. Older units keep their known amounts until they are gone. A cost of 0 counts as
  // unknown and takes the typed 90, while the price of 5000 stays. With no older units, the typed
  // amounts show at once.
  test.each<{ what: string; opened: InventoryProduct; edit: ProductPatch; left: ProductPatch; last: ProductPatch }>([
    { what: "a product", opened: older, edit: { stock: 13, ...typed }, left: amounts, last: typed },
    {
      what: "a variant",
      opened: { ...older, variants: sizes(10, amounts) },
      edit: { stock: 13, variants: sizes(13, typed) },
      left: { variants: sizes(13, amounts) },
      last: { variants: sizes(3, typed) },
    },
    {
      what: "a product whose cost nobody knew",
      opened: { ...older, cost: 0 },
      edit: { stock: 13, ...typed },
      left: { cost: 90, price: 5000 },
      last: typed,
    },
    {
      what: "a product of which nothing was left",
      opened: { ...older, stock: 0 },
      edit: { stock: 13, ...typed },
      left: typed,
      last: typed,
    },
  ])("$what", ({ opened, edit, left, last }) => {
    const patch = fillForm(opened, edit);
    const onDevice = { ...opened, ...rebaseInventoryProductPatch(opened, opened, patch, origin) };
    const inCloud = { ...opened, ...rebaseEditWithStockReceipt(opened, opened, patch, onDevice) };
    // The device and the cloud take different paths to the same edit, and have to arrive at the
    // same amounts.
    for (const product of [onDevice, inCloud]) {
      expect(product).toMatchObject({ stock: 13, ...left });
      // Of the 13 units, 10 are sold, which leaves the 3 that came in with the edit.
      expect(sell(product, 10, opened.variants && "s")).toMatchObject({ stock: 3, ...last });
    }
  });
});

test("units that came in with their price count, also when the lot before them was sold to its end meanwhile", () => {
  const opened = { ...coffee, stock: 12, stockLots: [lot("first", 2, 5000), lot("second", 10, 5500)] };
  const patch = fillForm(opened, { stock: 15, price: 6000 });
  const onDevice = { ...opened, ...rebaseInventoryProductPatch(opened, opened, patch, origin) };
  // Three sales use up the lot of 2 and take one from the next, so the price has moved from 5000
  // to 5500 without any edit.
  const current = sell(opened, 3);
  expect(current.price).toBe(5500);
  const inCloud = { ...current, ...rebaseEditWithStockReceipt(current, opened, patch, onDevice) };
  // The price that the sales changed is no conflict with the typed 6000, which belongs to the new
  // lot. The 9 units left and the 3 new ones make 12.
  expect(inCloud).toMatchObject({ stock: 12, price: 5500 });
  expect(sell(inCloud, 9)).toMatchObject({ stock: 3, price: 6000 });
});

test("units that came in with their price count, also when customers brought back what was sold of other lots", () => {
  // The lots account for 1 + 10 units and the stock is 12, so one unit had already come back when
  // the form was opened.
  const lots = [{ ...lot("first", 2, 5000), remaining: 1 }, lot("second", 10, 5500)];
  const opened = { ...coffee, stock: 12, stockPriceLotActiveId: "", stockLots: lots };
  const patch = fillForm(opened, { stock: 15, price: 6000 });
  const onDevice = { ...opened, ...rebaseInventoryProductPatch(opened, opened, patch, origin) };
  const sold = sell(opened, 4);
  // Of 12 units 4 were sold, which leaves 8, and one more was brought back. The lots stay as the
  // sale left them, so they again add up to less than the stock.
  const current = { ...sold, stock: 9, stockPriceLotActiveId: "" };
  const inCloud = { ...current, ...rebaseEditWithStockReceipt(current, opened, patch, onDevice) };
  expect(inCloud).toMatchObject({ stock: 12, price: 5500 });
  // All 9 older units have to go, the returned one included, before the new lot's 6000 shows.
  expect(sell(inCloud, 9)).toMatchObject({ stock: 3, price: 6000 });
});

test("a variant's new units leave the other variants free for an edited price", () => {
  // S goes from 3 to 5 while M stays at 2, and the form also raises the product's price from 100
  // to 120.
  const variants = shirt.variants?.map((variant) => (variant.id === "s" ? { ...variant, stock: 5 } : variant));
  const patch = fillForm(shirt, { variants, stock: 7, price: 120 });
  const onDevice = { ...shirt, ...rebaseInventoryProductPatch(shirt, shirt, patch, origin) };
  const current = sell(shirt, 1, "m");
  const inCloud = { ...current, ...rebaseEditWithStockReceipt(current, shirt, patch, onDevice) };
  // S still has a unit at 100 to sell first, so it doesn't show the new price yet.
  expect(inCloud.variants).toMatchObject([{ stock: 5, price: 100 }, { stock: 1 }]);
  // The older lots of S keep 100 and 140, because the typed price belongs to its 2 new units. M
  // received none, so its lot takes the 120 as an ordinary change of price.
  expect(inCloud.stockLots).toMatchObject([
    { price: 100 },
    { price: 140 },
    { price: 120 },
    { quantity: 2, price: 120 },
  ]);
});
