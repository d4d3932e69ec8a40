/*
 * Checks that a catalog's signature comes out the same whether it is computed from a finished
 * snapshot or straight from the store's records, and which changes to the records alter it. `sign`
 * takes the second way through `signPresentCatalog`, while the tests that build or publish a
 * snapshot hand it to `computeSnapshotSignature`. The records at the top are shared by the tests,
 * so each change is made on a spread copy and the shared ones stay as they are.
 */
import { describe, expect, test } from "vitest";
import { toStableFingerprintValue } from "../../core/rules/cloudValues";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { workBetweenRests } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { publishPublicCatalogSnapshot } from "../publish/publishSnapshot";
import { buildPublicCatalogSnapshot } from "./buildSnapshot";
import { computeSnapshotSignature, isCurrentCatalogSignature, signPresentCatalog } from "./snapshotSignature";

/**
 * The categories are deliberately not in the order of their ids: "queso" is stored before "pan",
 * so a signature that kept the stored order would differ from the expected one.
 */
const store = {
  id: "sol",
  name: "Tienda Sol",
  catalogAboutBlocks: [{ id: "a", type: "image", images: ["https://fotos.co/a", "https://fotos.co/b"] }],
  catalogCategories: [
    { id: "queso", name: "Quesos" },
    { id: "pan", name: "Panes" },
  ],
};

const bread: InventoryProduct = { id: "pan", storeId: "sol", name: "Pan", price: 500, stock: 5, categoryId: "pan" };
/**
 * The capital letter matters. By character codes "Q" (81) comes before "p" (112), so "Queso" is
 * signed before "pan", although a dictionary would put it after.
 */
const cheese: InventoryProduct = { id: "Queso", storeId: "sol", name: "Queso", price: 9_000, stock: 2 };

/**
 * Changes apply to the bread alone and the cheese stays as it is. Without arguments this gives the
 * signature that the other cases are compared with.
 */
function sign(changes: Partial<InventoryProduct> = {}, storeChanges: object = {}): Promise<string> {
  const inventoryItems = [{ ...bread, ...changes }, cheese];
  const input = { uid: "ana", store: { ...store, ...storeChanges }, inventoryItems, sales: [] };
  return signPresentCatalog(input);
}

test("the signature is the fingerprint of the snapshot without its dates, in a fixed order, with states for stocks", async () => {
  const inventoryItems = [bread, cheese];
  const snapshot = buildPublicCatalogSnapshot({ uid: "ana", store, inventoryItems });
  // These four fields are what `signCatalog` leaves out as well. A new field that differs at every
  // build must be left out in both places.
  const { snapshotVersion, generatedAt, publishedAt, cache, ...content } = snapshot;
  // The stocks of 5 and 2 both become "available". The empty list of variants is added because the
  // signed text has one for products without variants too.
  const products = content.products.map(({ stock, ...product }) => ({
    ...product,
    publicStockState: "available",
    variants: [],
  }));
  // Reversing two entries stands in for sorting them by id, which holds only while the snapshot
  // keeps the stored order. The check of "queso" before "pan" below makes sure of that.
  const categories = content.categories.toReversed();
  const payload = toStableFingerprintValue({ ...content, categories, products: products.toReversed() });
  const signature = fingerprintPayload(payload, "catalog-v4");
  expect(content.categories.map(({ id }) => id)).toEqual(["queso", "pan"]);
  expect(computeSnapshotSignature(snapshot)).toBe(signature);
  // A trip through JSON drops fields that are undefined, as happens to a published file, and this
  // must not change the signature.
  expect(computeSnapshotSignature(JSON.parse(JSON.stringify(snapshot)))).toBe(signature);
  expect(await sign()).toBe(signature);
  expect(isCurrentCatalogSignature(` ${signature} `)).toBe(true);
  expect(isCurrentCatalogSignature("catalog-v3:1")).toBe(false);
});

describe("the signature stays after", () => {
  // Stocks of 5 and 4 are both signed as "available", and a missing list of variants is written as
  // an empty one.
  test.each([
    { name: "a sale that leaves some", changes: { stock: 4 } },
    { name: "a new cost", changes: { cost: 300 } },
    { name: "an empty list of variants", changes: { variants: [] } },
  ])("$name", async ({ changes }) => expect(await sign(changes)).toBe(await sign()));
});

describe("the signature changes with", () => {
  // Each row gives either `changes` or `storeChanges`. The other is undefined, so the default of
  // `sign` takes its place.
  test.each([
    { name: "the last unit", changes: { stock: 0 } },
    { name: "a price", changes: { price: 600 } },
    { name: "a photo", changes: { image: "https://fotos.co/pan.jpg" } },
    { name: "a category's name", storeChanges: { catalogCategories: [{ id: "pan", name: "Panadería" }] } },
    {
      name: "the order of photos on the page about the store",
      storeChanges: {
        catalogAboutBlocks: [{ id: "a", type: "image", images: ["https://fotos.co/b", "https://fotos.co/a"] }],
      },
    },
    { name: "the watermark", storeChanges: { catalogWatermark: { enabled: true, text: "Sol" } } },
  ])("$name", async ({ changes, storeChanges }) => expect(await sign(changes, storeChanges)).not.toBe(await sign()));
});

test("a new discount code is another catalog, and what buyers read of it has the same signature", async () => {
  // Within this test the name hides the `describe` of Vitest.
  const describe = (code: string) => ({ promotionCampaigns: [{ id: "vip", requiresCode: true, code }] });
  const signature = await sign({}, describe("ver-ano 20"));
  // Both spellings count as one code, so capitals, hyphens and spaces are evened out before the
  // code is hidden. The next line shows that a single other digit still counts.
  expect(await sign({}, describe("VERANO20"))).toBe(signature);
  expect(await sign({}, describe("VERANO21"))).not.toBe(signature);
  const input = { uid: "ana", store: { ...store, ...describe("VERANO20") }, inventoryItems: [bread, cheese] };
  const { snapshot } = await publishPublicCatalogSnapshot(input);
  expect(snapshot && computeSnapshotSignature(snapshot)).toBe(signature);
  // `buildPublicCatalogSnapshot` does not hide codes by itself. Whoever signs its result without
  // hiding them first gets another signature than the published one.
  expect(signature).not.toBe(computeSnapshotSignature(buildPublicCatalogSnapshot(input)));
});

test("the day on which a product came is published and signed by stores with an online store alone", async () => {
  const [monday, tuesday] = [{ createdAt: "2026-03-02T15:04:05.000Z" }, { createdAt: "2026-03-03T15:04:05.000Z" }];
  // Without an online store the day is not part of the snapshot, so Monday and Tuesday give the
  // same text.
  expect(await sign(monday)).toBe(await sign(tuesday));
  const opened = { premiumStoreConfig: { enabled: true, published: true, noindex: false } };
  expect(await sign(monday, opened)).not.toBe(await sign(tuesday, opened));
  const inventoryItems = [{ ...bread, ...monday }, cheese];
  const snapshot = buildPublicCatalogSnapshot({ uid: "ana", store: { ...store, ...opened }, inventoryItems });
  // Only the day is kept of the full time. The cheese has no date and gets none.
  expect(snapshot.products.map(({ createdAt }) => createdAt)).toEqual(["2026-03-02", undefined]);
  expect(computeSnapshotSignature(snapshot)).toBe(await sign(monday, opened));
  // Here the published products are themselves the source, so a day without a time must survive
  // being read again.
  const readBack = buildPublicCatalogSnapshot({ catalog: { ...store, ...opened, items: snapshot.products } });
  expect(readBack.products[0]?.createdAt).toBe("2026-03-02");
});

test("what is made to order counts as there, unless the kitchen has run out of it", async () => {
  const made = { madeToOrder: true, stock: 1 };
  // A product that can be sold without stock is signed as "open", so 0 and 1 make no difference.
  expect(await sign({ ...made, stock: 0 })).toBe(await sign(made));
  // Once it is sold out in the kitchen the stock counts again: 0 gives "sold_out" and 1 gives
  // "available".
  const soldOut = { ...made, restaurantSoldOut: true };
  expect(await sign({ ...soldOut, stock: 0 })).not.toBe(await sign(soldOut));
});

test("worked out between a till's other work it is the same, also after the best seller has changed", async () => {
  // There are enough products for the work to be cut into slices. Every fiftieth, 10 in all,
  // shares a group of components, and every third has no category.
  const inventoryItems = Array.from({ length: 500 }, (_, place): InventoryProduct => {
    const group = place % 50 === 0 ? { componentStockEnabled: true, componentGroupId: "masa" } : {};
    return { ...bread, ...group, id: `p${place}`, name: `Pan ${place}`, categoryId: place % 3 ? "pan" : "" };
  });
  let rests = 0;
  const rest = async () => {
    rests++;
  };
  const sale = (productId: string) => ({ id: productId, items: [{ productId, quantity: 2 }] });
  // The three rounds use the same records, so texts remembered from one round meet new ranks in
  // the next. In the last round the bread p9 has two sales against one for p7, and the second sale
  // needs its own id because `sale` uses the product's.
  for (const sales of [[], [sale("p7")], [sale("p7"), sale("p9"), { ...sale("p9"), id: "otra" }]]) {
    const input = { uid: "ana", store, inventoryItems, sales };
    const signature = computeSnapshotSignature(buildPublicCatalogSnapshot(input));
    expect(await signPresentCatalog(input, (work) => workBetweenRests(work, rest))).toBe(signature);
  }
  expect(rests).toBeGreaterThan(2);
  // A failing rest ends the work, and its error reaches whoever waits for the signature.
  const stopped = signPresentCatalog({ uid: "", store, inventoryItems, sales: [] }, (work) =>
    workBetweenRests(work, () => Promise.reject(new Error("Otra tienda"))),
  );
  await expect(stopped).rejects.toThrow("Otra tienda");
});
