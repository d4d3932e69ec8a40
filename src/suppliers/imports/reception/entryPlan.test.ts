/*
 * Checks how a counted receipt becomes changes to products, and how those changes are taken back.
 * `plan` runs the entry for one shared import and inventory; `enterAndReverse` feeds its result
 * into the reversal, with room for changes in between. The tests compare the patches, meaning the
 * changed products alone, along with entries, totals and errors. The fixtures are shared by all
 * tests, so a changed number there shifts many expectations.
 */
import { describe, expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { ImportReceiptLine, Typed } from "../importRecord";
import { buildImportProductId, planImportInventoryEntry } from "./entryPlan";
import { planImportInventoryReversal } from "./reversalPlan";

// A dollar costs 4.000 pesos. So a lamp costs 8.000 once it has arrived, and a fan 20.000.
const importRecord = {
  id: "May 1",
  storeId: "s1",
  code: "IMP-2026-0001",
  exchangeRate: { effectiveRate: 4_000, manualOverride: true },
  items: [
    { id: "lamp-item", name: "Lámpara", quantity: 10, unitPriceUsd: 2, salePriceCop: 15_000, supplierName: "Yiwu" },
    { id: "fan-item", name: "Ventilador", quantity: 5, unitPriceUsd: 5 },
  ],
};
const lamp: InventoryProduct = { id: "lamp", storeId: "s1", name: "Lámpara", stock: 6, cost: 7_000, price: 14_000 };
/**
 * The product's stock is the sum of its variants, 1 + 2 = 3. Only "m" has a cost of its own, which
 * lets the tests tell a variant's cost from the product's.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  storeId: "s1",
  name: "Camisa",
  stock: 3,
  cost: 5_000,
  variants: [
    { id: "s", name: "S", stock: 1 },
    { id: "m", name: "M", stock: 2, cost: 6_000 },
  ],
};
const fabrics: InventoryProduct = {
  id: "fabrics",
  storeId: "s1",
  name: "Telas",
  inventoryItemType: "component_group",
  stock: 4,
  componentItems: [{ id: "silk", name: "Seda", stock: 4 }],
};
/**
 * Its stock comes from components, so it can't take units directly. Only the blocked cases link to
 * it.
 */
const madeProduct: InventoryProduct = { id: "dress", storeId: "s1", name: "Vestido", componentStockEnabled: true };
const inventory = [lamp, shirt, fabrics, madeProduct];

/**
 * The base for most lines: ten lamps that all join the six in stock. Tests override single fields,
 * so a line for another item still links to the lamp unless it says otherwise.
 */
const lampLine = {
  itemId: "lamp-item",
  action: "link_existing",
  linkedInventoryProductId: "lamp",
  receivedQuantity: 10,
};
/**
 * Passing another inventory plans on top of an earlier result, and another id stands for a second
 * receipt.
 */
const plan = (items: Typed<ImportReceiptLine>[], products = inventory, id = "r1") =>
  planImportInventoryEntry(importRecord, { id, items }, products);

/** Enters the lines into the inventory, runs `change` on its products, and takes the lines back. */
function enterAndReverse(items: Typed<ImportReceiptLine>[], change = (products: InventoryProduct[]) => products) {
  // The reversal gets only the patched products, not the whole inventory. Its receipt carries the
  // entries and the idempotency key of the plan, and the import id has to match that of
  // importRecord.
  const { entries, idempotencyKey, inventoryPatches } = plan(items);
  const application = { status: "applied", idempotencyKey, appliedAt: "", totals: {}, entries } as const;
  const receipt = { id: "r1", importId: "May 1", inventoryApplication: application };
  return planImportInventoryReversal(receipt, change(inventoryPatches)).inventoryPatches;
}

describe("what a line brings", () => {
  // Units that enter are received less damaged: 10 - 2 = 8. A missing quantity that is absent or
  // blank is derived from the order, 10 - 8 = 2 or 10 - 7.25 = 2.75, whereas a typed "0" is kept.
  // Text and numbers are both accepted.
  test.each([
    { counted: { receivedQuantity: 10, damagedQuantity: 2 }, enters: 8, missing: 0 },
    { counted: { receivedQuantity: "8", missingQuantity: " " }, enters: 8, missing: 2 },
    { counted: { receivedQuantity: "8", missingQuantity: "0" }, enters: 8, missing: 0 },
    { counted: { receivedQuantity: "7.25", damagedQuantity: "" }, enters: 7.25, missing: 2.75 },
  ])("$counted lets $enters in", ({ counted, enters, missing }) => {
    const { entries, totals, inventoryPatches } = plan([{ ...lampLine, ...counted }]);
    expect(entries).toMatchObject([{ stockToEnter: enters, missingQuantity: missing, finalUnitCostCop: 8_000 }]);
    expect(totals).toEqual({ stockToEnter: enters, productsToPatch: 1, productsToCreate: 0 });
    expect(inventoryPatches).toMatchObject([
      // Those that were there keep their cost.
      { id: "lamp", stock: 6 + enters, cost: 7_000, price: 14_000, stockLots: [{ unitCost: 8_000 }] },
    ]);
  });

  test("where nothing is left, or its cost isn't known, the new cost holds", () => {
    // With no stock left there are no older units whose cost must be kept: 0 + 10 = 10 at 8.000.
    // With a cost of 0 there is nothing to keep, so all 6 + 10 = 16 get the new one.
    const bring = (known: object) => plan([lampLine], [{ ...lamp, ...known }]).inventoryPatches;
    expect(bring({ stock: 0 })).toMatchObject([{ stock: 10, cost: 8_000 }]);
    expect(bring({ cost: 0 })).toMatchObject([{ stock: 16, cost: 8_000 }]);
  });

  test("without a dollar rate the cost stays", () => {
    // Without a rate the dollar price has no value in pesos, so the new lot takes the lamp's own
    // cost of 7.000 instead of zero.
    const { inventoryPatches } = planImportInventoryEntry(
      { ...importRecord, exchangeRate: {} },
      { id: "r1", items: [lampLine] },
      inventory,
    );
    expect(inventoryPatches).toMatchObject([{ stock: 16, cost: 7_000, stockLots: [{ unitCost: 7_000 }] }]);
  });

  test("two lines of one product both come in", () => {
    const { inventoryPatches, entries, totals } = plan([
      lampLine,
      { ...lampLine, itemId: "fan-item", receivedQuantity: 5 },
    ]);
    // The second line starts from what the first one left: 6 + 10 = 16, then 16 + 5 = 21. Both end
    // up in a single patch, and the item id within each lot id keeps the two lots apart.
    // productsToPatch counts products, not lines.
    expect(inventoryPatches).toMatchObject([
      { stock: 21, stockLots: [{ id: "r1:lamp-item:import-lot", quantity: 10 }, { id: "r1:fan-item:import-lot" }] },
    ]);
    expect(entries).toMatchObject([{ after: { stock: 16 } }, { before: { stock: 16 }, after: { stock: 21 } }]);
    expect(totals).toEqual({ stockToEnter: 15, productsToPatch: 1, productsToCreate: 0 });
  });

  test("a new product has all that the import knows of it, and comes in once", () => {
    const line = { itemId: "lamp-item", action: "create_product", receivedQuantity: 10 } as const;
    const { inventoryPatches, totals } = plan([line]);
    const source = { importId: "May 1", importCode: "IMP-2026-0001", importItemId: "lamp-item", receiptId: "r1" };
    expect(inventoryPatches).toMatchObject([
      {
        id: "import-product-may-1-lamp-item",
        storeId: "s1",
        name: "Lámpara",
        supplierNameSnapshot: "Yiwu",
        stock: 10,
        cost: 8_000,
        price: 15_000,
        importSource: source,
        stockLots: [{ ...source, quantity: 10, unitCost: 8_000, source: "import_receipt" }],
      },
    ]);
    expect(totals).toMatchObject({ productsToCreate: 1 });
    // The same receipt planned over its own result is recognized, and the stock stays at 10.
    // Receipt "r2" is a different delivery, so it adds to the product that now exists: 10 + 10 =
    // 20.
    expect(plan([line], inventoryPatches).entries).toMatchObject([{ status: "deduplicated", after: { stock: 10 } }]);
    expect(plan([line], inventoryPatches, "r2").inventoryPatches).toMatchObject([{ stock: 20 }]);
  });

  test("units go to the variant or component that is named, at its own cost", () => {
    const linked = (linkedInventoryProductId: string, place: object) =>
      plan([{ ...lampLine, linkedInventoryProductId, ...place }]).inventoryPatches;
    const [small, medium] = shirt.variants ?? [];
    // Both levels rise together: the variant from 1 to 11 and the product from 3 to 13. The
    // variant that isn't named must come out unchanged.
    expect(linked("shirt", { linkedVariantId: "s" })).toMatchObject([
      {
        stock: 13,
        cost: 5_000,
        variants: [{ id: "s", stock: 11 }, medium],
        stockLots: [{ variantId: "s", unitCost: 8_000 }],
      },
    ]);
    expect(linked("shirt", { linkedVariantId: "m" })).toMatchObject([
      { stock: 13, cost: 5_000, variants: [small, { id: "m", stock: 12, cost: 6_000 }] },
    ]);
    expect(linked("fabrics", { linkedComponentId: "silk" })).toMatchObject([
      { stock: 14, componentItems: [{ id: "silk", stock: 14 }] },
    ]);
  });
});

test("the products of one import never share an id, however long theirs are", () => {
  // The joined ids are longer than the 65 characters allowed after the prefix: 43 for the import,
  // a hyphen and 27 for the item make 71. The two item ids differ only in their last character, so
  // simply cutting them off would give both products the same id.
  const importId = `import-${crypto.randomUUID()}`;
  const ids = [0, 1].map((place) => buildImportProductId(importId, `import-item-1766587200000-${place}`));
  expect(new Set(ids).size).toBe(2);
  for (const id of ids) expect(id).toMatch(/^import-product-[a-z0-9_-]{1,65}$/);
});

// Each case must stop the whole entry with no patch at all. The shirt is blocked because the line
// names no variant, so it is unclear where the units belong.
test.each([
  { why: "no product was chosen", line: { linkedInventoryProductId: "" } },
  { why: "the product is gone", line: { linkedInventoryProductId: "gone" } },
  { why: "its stock lies in its variants", line: { linkedInventoryProductId: "shirt" } },
  { why: "it is made of components", line: { linkedInventoryProductId: "dress" } },
])("nothing comes in where $why", ({ line }) => {
  const blocked = { status: "blocked", inventoryPatches: [], errors: ["Lámpara:inventory_product_missing"] };
  expect(plan([{ ...lampLine, ...line }])).toMatchObject(blocked);
});

test("a receipt without an id, one that is in already and one that brings nothing change no product", () => {
  expect(plan([lampLine], inventory, "")).toMatchObject({ status: "blocked", errors: ["receipt_missing_id"] });
  // The status alone is enough to stop a second entry, even though this receipt lists no applied
  // entries.
  const applied = { id: "r1", items: [lampLine], inventoryApplication: { status: "applied" } };
  expect(planImportInventoryEntry(importRecord, applied, inventory)).toMatchObject({ status: "already_applied" });
  const later = plan([{ ...lampLine, action: "receive_later" }]);
  expect(later).toMatchObject({ status: "noop", entries: [{ status: "skipped", after: null }] });
  // An item that isn't in the import has no name to show, so the error starts with its id.
  expect(plan([{ ...lampLine, itemId: "gone" }])).toMatchObject({ errors: ["gone:import_item_missing"] });
});

describe("taking a receipt back", () => {
  const newLamp = { itemId: "lamp-item", action: "create_product", receivedQuantity: 10 } as const;
  // Builds the `change` step for enterAndReverse: it lays the given fields over each patched
  // product, as if they had been edited after the entry.
  const change = (fields: (product: InventoryProduct) => object) => (products: InventoryProduct[]) =>
    products.map((product) => ({ ...product, ...fields(product) }));

  // The entry raises the stock to 16, and the reversal takes ten off whatever is there now: 12 -
  // 10 = 2, while 7 - 10 stops at 0 instead of going negative. The old cost returns only if nobody
  // has changed it since; 9.000 stays.
  test.each([
    { what: "nothing else has happened", happened: () => ({}), left: { stock: 6, cost: 7_000 } },
    { what: "four were sold", happened: () => ({ stock: 12 }), left: { stock: 2, cost: 7_000 } },
    { what: "more were sold than were there before", happened: () => ({ stock: 7 }), left: { stock: 0 } },
    { what: "it was renamed", happened: () => ({ name: "Lámpara azul" }), left: { stock: 6, name: "Lámpara azul" } },
    { what: "it got another cost", happened: () => ({ cost: 9_000 }), left: { stock: 6, cost: 9_000 } },
  ])("after $what, leaves the rest", ({ happened, left }) => {
    expect(enterAndReverse([lampLine], change(happened))).toMatchObject([
      { ...left, importSources: [], stockLots: [] },
    ]);
  });

  // Both quantities leave in one patch, 21 - 15 = 6. The cost must be the one from before the
  // first line, not one from between the two.
  test("two lines of one product leave together, and the first cost is back", () => {
    const lines = [lampLine, { ...lampLine, itemId: "fan-item", receivedQuantity: 5 }];
    expect(enterAndReverse(lines)).toMatchObject([{ stock: 6, cost: 7_000, importSources: [], stockLots: [] }]);
  });

  test("a product that came with it stays, with what it got since", () => {
    // The product is marked as reversed and kept at zero, not deleted. Three units bought since
    // survive: 13 - 10 = 3.
    expect(enterAndReverse([newLamp])).toMatchObject([{ stock: 0, importReceiptReversed: true }]);
    const bought = change(({ stock = 0 }) => ({ stock: stock + 3 }));
    expect(enterAndReverse([newLamp], bought)).toMatchObject([{ stock: 3 }]);
  });

  test("units that were spread over variants since are found there", () => {
    const variants = [
      { id: "a", name: "A", stock: 6 },
      { id: "b", name: "B", stock: 7 },
    ];
    // The ten units have no variant noted, since there were none at entry. They are taken in
    // order, 6 from "a" and 4 from "b", which leaves 0 and 3, and the product's stock follows with
    // 3.
    expect(
      enterAndReverse(
        [newLamp],
        change(() => ({ variants, stock: 13 })),
      ),
    ).toMatchObject([{ stock: 3, variants: [{ stock: 0 }, { stock: 3 }] }]);
  });

  test("variants and components give back their own", () => {
    const lines = [
      { ...lampLine, linkedInventoryProductId: "shirt", linkedVariantId: "m" },
      { ...lampLine, itemId: "fan-item", linkedInventoryProductId: "fabrics", linkedComponentId: "silk" },
    ];
    // The fabrics come first although the shirt's line was entered first, so this destructuring
    // depends on the order of the patches.
    const [group, product] = enterAndReverse(lines);
    expect(group).toMatchObject({ stock: 4, componentItems: fabrics.componentItems });
    expect(product).toMatchObject({ stock: 3, variants: shirt.variants });
  });

  test("older lots are sold again, for what they cost", () => {
    const older = { id: "older", quantity: 6, remaining: 6, cost: 7_000, price: 14_000, createdAt: "2026-01-05" };
    const { inventoryPatches } = plan([lampLine], [{ ...lamp, stockLots: [older] }]);
    expect(inventoryPatches).toMatchObject([{ stock: 16, stockLots: [older, { quantity: 10, unitCost: 8_000 }] }]);
    // The lamp that enterAndReverse enters has no older lot, so it is put in front afterwards. The
    // reversal must remove the import's lot alone and leave this one as it was.
    const withLot = (product: InventoryProduct) => ({ stockLots: [older, ...(product.stockLots ?? [])] });
    expect(enterAndReverse([lampLine], change(withLot))).toMatchObject([{ stock: 6, cost: 7_000, stockLots: [older] }]);
  });

  test("neither a deleted product comes back, nor does one lose units that never got there", () => {
    expect(enterAndReverse([lampLine], () => [])).toEqual([]);
    // This lamp has six units but no trace of the receipt, so it gets no patch, rather than a
    // stock cut by ten.
    expect(enterAndReverse([lampLine], () => [lamp])).toEqual([]);
  });
});
