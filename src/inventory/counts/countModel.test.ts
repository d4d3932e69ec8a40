/*
 * Takes a count through its whole life in tests: products become items, recorded counts go into a
 * session, rows join the two, and closing turns the rows into a history. The helper count does the
 * steps up to the rows, and close builds on it with a pretended stock adjuster. Both start from
 * the same shelf, which no test changes in place. How a correction meets a stock that has changed
 * since is tested on separate products.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { type ChosenResolution, closeVerification } from "./closeCount";
import { listCountedItems } from "./countedItems";
import { correctCountedStock } from "./countedStock";
import { buildCloudHistory, getHistoryOutcome, trimVerificationHistories } from "./countHistory";
import { buildVerificationRows, filterVerificationRows, summarizeVerification } from "./countRows";
import { createVerificationSession, noteVerificationCount, recordVerificationCount } from "./countSession";

/**
 * Of the three components one has an id, one only a name and one neither, which gives the keys
 * screw, Tuerca and component-2, the last from its index. The group itself isn't listed, so the
 * shelf makes 5 + 3 = 8 items.
 */
const shelf: InventoryProduct[] = [
  { id: "rice", name: "Arroz", categoryName: "Granos", barcode: "770", stock: 10, updatedAt: "2026-03-02" },
  { id: "oil", name: "Aceite", stock: 2.3, updatedAt: "2026-03-03" },
  { id: "shirt", name: "Camisa", stock: 4, variants: [{ id: "m", name: "M", stock: 4, barcode: "881" }] },
  { id: "soup", name: "Sopa", stock: 5, restaurantSoldOut: true },
  { id: "kit", name: "Kit", componentStockEnabled: true, componentGroupId: "parts" },
  {
    id: "parts",
    name: "Partes",
    componentGroup: true,
    updatedAt: "2026-03-04",
    componentItems: [{ id: "screw", name: "Tornillo", stock: 20 }, { name: "Tuerca", stock: 8 }, { name: "" }],
  },
];

const listItems = (inventoryItems = shelf) => listCountedItems({ products: inventoryItems, inventoryItems });

/**
 * Each recorded count returns a new session, so reduce hands it on to the next. An id that isn't
 * listed fails the test at once.
 */
function count(counted: Record<string, number>, inventoryItems = shelf) {
  const items = listItems(inventoryItems);
  const draft = Object.entries(counted).reduce(
    (session, [id, physicalStock]) => {
      const product = items.find(({ productId }) => productId === id)?.product ?? expect.fail(id);
      return recordVerificationCount({ draft: session, product, inventoryItems, physicalStock });
    },
    createVerificationSession({ storeId: "s1" }),
  );
  return { draft, rows: buildVerificationRows(items, draft, new Map()) };
}

test("a dish that the restaurant's menu has a recipe for is counted by its ingredients", () => {
  // A dish takes 10 of the 20 screws, so 20 / 10 = 2 dishes can be made, whatever stock the soup
  // itself has.
  const ingredients = [{ groupId: "parts", componentId: "screw", quantity: 10 }];
  const restaurant = { productGastronomyProfiles: [{ productId: "soup", recipe: { enabled: true, ingredients } }] };
  const items = listCountedItems({ products: shelf, inventoryItems: shelf, restaurant });
  expect(items.find(({ productId }) => productId === "soup")).toMatchObject({
    virtualStock: 2,
    directAdjustmentAllowed: false,
  });
});

test("products and the components of groups are counted, what changed last first", () => {
  // The components carry the date of their group, which is the latest, and items without a date
  // come last. Among equal dates the expected order follows the ids with letter case left aside.
  expect(listItems().map(({ productId, directAdjustmentAllowed }) => [productId, directAdjustmentAllowed])).toEqual([
    ["component:parts:component-2", true],
    ["component:parts:screw", true],
    ["component:parts:Tuerca", true],
    ["oil", true],
    ["rice", true],
    ["kit", false],
    ["shirt", false],
    ["soup", true],
  ]);
});

test("differences are rounded and summed, and a sale doesn't change what was counted", () => {
  // Oil gives 2.1 - 2.3 = -0.2 and rice 12 - 10 = 2, so the net is 1.8. Soup is marked as sold
  // out, so its stock counts as 0 despite the 5, and a count of 0 is correct.
  const { draft, rows } = count({ oil: 2.1, rice: 12, soup: 0 });
  expect(summarizeVerification(rows)).toMatchObject({
    totalProducts: 8,
    countedProducts: 3,
    correctCount: 1,
    discrepancyCount: 2,
    pendingCount: 5,
    netDifference: 1.8,
    shortageCount: 1,
    surplusCount: 1,
  });
  const afterSale = shelf.map((product) => ({ ...product, stock: 0 }));
  const later = buildVerificationRows(listItems(afterSale), noteVerificationCount(draft, "oil", " rota "), new Map());
  expect(later.find(({ productId }) => productId === "oil")).toMatchObject({
    virtualStock: 2.3,
    physicalStock: 2.1,
    difference: -0.2,
    note: "rota",
  });
});

// The words of a term may match different fields, such as name and category, and 881 is the
// barcode of a variant. Only rice is counted, so oil is pending and isn't found among the
// discrepancies.
test.each([
  { term: "arroz granos", status: "all" as const, found: ["rice"] },
  { term: "881", status: "all" as const, found: ["shirt"] },
  { term: "tornillo partes", status: "pending" as const, found: ["component:parts:screw"] },
  { term: "", status: "discrepancy" as const, found: ["rice"] },
  { term: "aceite", status: "discrepancy" as const, found: [] },
])("«$term» among $status finds $found", ({ term, status, found }) => {
  const { rows } = count({ rice: 9 });
  expect(filterVerificationRows(rows, term, status).map(({ productId }) => productId)).toEqual(found);
});

// The correction is added to the present stock and stops at zero: 6 - 1 = 5, but 3 - 4 gives 0.
// These numbers are compared exactly, so 2.3 - 0.2 has to be rounded to 2.1.
test.each([
  { what: "nothing happened since", stock: 10, difference: -1, after: 9 },
  { what: "four were sold since", stock: 6, difference: -1, after: 5 },
  { what: "less is left than was missing", stock: 3, difference: -4, after: 0 },
  { what: "it is sold by weight", stock: 2.3, difference: -0.2, after: 2.1 },
])("a count corrects the stock as it is by then: $what", ({ stock, difference, after }) => {
  const product = { id: "rice", name: "Arroz", stock };
  const counted = { correction: difference, countedAt: "2026-03-01" };
  expect(correctCountedStock(product, { ...counted, componentId: "" })).toMatchObject({
    after,
    patch: { stock: after },
  });
  const group = {
    ...product,
    componentGroup: true,
    componentItems: [
      { name: "A", stock },
      { id: "b", stock: 1 },
    ],
  };
  // Component A has no id, so its name finds it.
  const { patch } = correctCountedStock(group, { ...counted, componentId: "A" }) ?? expect.fail();
  expect(patch.componentItems).toEqual([
    { name: "A", stock: after },
    { id: "b", stock: 1 },
  ]);
  // The group's stock becomes the sum of its components, for example 9 + 1 = 10. A sum of
  // fractions may carry a tiny remainder, hence the loose comparison.
  expect(patch.stock).toBeCloseTo(after + 1);
});

test("a count corrects neither variants nor a component that is gone", () => {
  const counted = { correction: 1, countedAt: "2026-03-01" };
  // The gaps pick the third and the sixth entry, so the order of the shelf matters here.
  const [, , shirt, , , parts] = shelf as [InventoryProduct, InventoryProduct, ...InventoryProduct[]];
  expect(correctCountedStock(shirt ?? expect.fail(), { ...counted, componentId: "" })).toBeUndefined();
  expect(correctCountedStock(parts ?? expect.fail(), { ...counted, componentId: "nail" })).toBeUndefined();
});

/** Counts the product at the given time, and returns what the count says about its stock. */
function countRice(rice: InventoryProduct, physicalStock: number, now: string) {
  const counted = { draft: createVerificationSession(), product: rice, inventoryItems: [rice], physicalStock, now };
  const { uncorrectedStock, countedAt } = recordVerificationCount(counted).items.rice ?? expect.fail();
  return { componentId: "", correction: physicalStock - uncorrectedStock, countedAt };
}

test.each([
  { what: "first", order: [1, 0] as const },
  { what: "last", order: [0, 1] as const },
])("two people who miss the same unit take it away once, also where the later count arrives $what", ({ order }) => {
  let rice: InventoryProduct = { id: "rice", name: "Arroz", stock: 10 };
  // Both count from the uncorrected 10, which gives corrections of -1 and -2. The later one
  // already contains the unit that the earlier one missed, so they must not add up to -3.
  const counts = [countRice(rice, 9, "2026-03-01"), countRice(rice, 8, "2026-03-02")] as const;
  // In order of time the stock goes 10, 9, 8. Where the later count comes first it goes to 8 at
  // once, and the earlier one then changes nothing. Spreading a missing patch leaves the product
  // as it is.
  for (const place of order) rice = { ...rice, ...correctCountedStock(rice, counts[place])?.patch };
  expect(rice.stock).toBe(8);
  // Without corrections the stock is still 10, so 7 units mean -3 in all. Of that, -2 is applied
  // already, and one more unit goes.
  expect(correctCountedStock(rice, countRice(rice, 7, "2026-03-03"))).toMatchObject({ before: 8, after: 7 });
});

function close(counted: Record<string, number>, chosen: Record<string, ChosenResolution>, canEditInventory = true) {
  const { draft, rows } = count(counted);
  const adjusted: string[] = [];
  const closing = closeVerification({
    session: draft,
    rows,
    resolutions: new Map(Object.entries(chosen)),
    storeName: "La Esquina",
    profile: { id: "ana", displayName: "Ana" },
    canEditInventory,
    // Five units were sold since the count.
    async onAdjustStock({ row }) {
      adjusted.push(row.productId);
      return { before: 5, after: 4 };
    },
  });
  // The promise is returned before it settles, so a test can expect a rejection and still read the
  // list, which is complete only after that.
  return { closing, adjusted };
}

test("closing corrects what was to be corrected, and says what became of everything else", async () => {
  // Oil matches its 2.3, so the old choice to adjust it falls away. Soup has one unit against a
  // stock of 0 and no choice, so it stays pending.
  const { closing, adjusted } = close(
    { rice: 9, oil: 2.3, shirt: 3, soup: 1 },
    {
      rice: { resolution: "adjust", note: "Rotura" },
      // This was chosen before the oil was counted again and matched.
      oil: { resolution: "adjust", note: "Derrame" },
      shirt: { resolution: "keep", note: "En la vitrina" },
    },
  );
  const history = await closing;
  expect(adjusted).toEqual(["rice"]);
  // Rice comes second because items keep the order of the rows. Its 10 is the stock at the count,
  // while 5 and 4 come from the adjuster.
  expect(history.items[1]).toMatchObject({ virtualStock: 10, physicalStock: 9, stockBefore: 5, stockAfter: 4 });
  expect(history.items.map(({ productId, resolution }) => [productId, resolution])).toEqual([
    ["oil", "keep"],
    ["rice", "adjust"],
    ["shirt", "keep"],
    ["soup", "pending"],
  ]);
  expect(history).toMatchObject({ createdByProfileName: "Ana", componentCount: 3, derivedProductCount: 1 });
  expect(getHistoryOutcome(history)).toBe("partial");
});

test.each([
  { what: "a difference without a reason", chosen: { rice: { note: " " } }, error: "note-missing" },
  { what: "a profile that may not edit", chosen: { rice: { note: "x" } }, canEdit: false, error: "edit-permission" },
  { what: "a product with variants", chosen: { shirt: { note: "x" } }, error: "adjust-unsupported" },
])("$what stops the closing before anything is corrected", async ({ chosen, canEdit, error }) => {
  const resolutions = Object.entries(chosen).map(([id, { note }]) => [id, { resolution: "adjust", note }]);
  // Where canEdit is left out it is undefined, so the default of close applies and editing is
  // allowed.
  const { closing, adjusted } = close({ rice: 9, shirt: 3 }, Object.fromEntries(resolutions), canEdit);
  await expect(closing).rejects.toThrow(error);
  expect(adjusted).toEqual([]);
});

test("the newest twelve counts are kept, and of a large one the cloud keeps what a document holds", async () => {
  const history = await close({ rice: 9 }, {}).closing;
  // The days run from oldest to newest, so trimming has to sort them. The entry with an empty id
  // is dropped, and count-14 down to count-3 remain.
  const fifteen = Array.from({ length: 15 }, (_, day) => {
    return { ...history, id: `count-${day}`, completedAt: new Date(2026, 0, day + 1).toISOString() };
  });
  const kept = trimVerificationHistories([...fifteen, { ...history, id: "" }]);
  expect(kept.map(({ id }) => id)).toEqual(Array.from({ length: 12 }, (_, place) => `count-${14 - place}`));

  const [item] = history.items;
  const sender = { uid: "u1", storeId: "s1" };
  const buildLarge = (note: string) => {
    const items = Array.from({ length: 1_000 }, () => ({ ...(item ?? expect.fail()), note }));
    return buildCloudHistory({ ...history, items }, sender);
  };
  expect(buildLarge("")).toMatchObject({ itemCountOriginal: 1_000, itemsTruncated: true, createdByUid: "u1" });
  expect(buildLarge("").items).toHaveLength(900);
  // 900 items pass the limit on their number, but four texts of 400 characters each make 900 *
  // 1,600 = 1,440,000 characters, so size alone forces this cut.
  const heavy = buildCloudHistory(
    {
      ...history,
      items: Array.from({ length: 900 }, () => {
        const long = "ñ".repeat(400);
        const names = { productNameSnapshot: long, sourceGroupName: long, sourceComponentName: long };
        return { ...(item ?? expect.fail()), ...names, note: long };
      }),
    },
    sender,
  );
  expect(JSON.stringify(heavy).length).toBeLessThan(850_000);
  expect(heavy).toMatchObject({ itemsTruncated: true, itemCountOriginal: 900 });
  // Both 900 and what remains are multiples of 25, so items are dropped in whole lots of 25.
  expect(heavy.items.length % 25).toBe(0);
});
