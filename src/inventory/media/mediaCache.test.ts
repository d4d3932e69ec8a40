// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listLocalDbRecords, putLocalDbRecords } from "../../local-first/localDatabase";
import { type InventoryMediaCacheEntry, MEDIA_CACHE_STORE, readCachedInventoryMedia } from "./mediaCache";
import { getInventoryMediaDescriptor, getMediaCacheKey, type MediaCopyType } from "./mediaDescriptor";
import { InventoryMediaMemoryCache } from "./memoryCache";
import { pruneInventoryMediaCache } from "./pruneCache";
import { listPhotosToWarm, MEDIA_CACHE_WARMED_EVENT, warmInventoryMediaCache } from "./warmCache";

const T0 = "2026-03-01T08:00:00.000Z";
const makeProduct = (id: string, storeId = "s1"): InventoryProduct => ({
  id,
  storeId,
  name: id,
  images: [`https://files.test/${id}.jpg`],
  inventoryMediaStorage: { updatedAt: T0 },
});

const describePhoto = (product: InventoryProduct) =>
  getInventoryMediaDescriptor(product, 0, product.images?.[0] ?? "") ?? expect.fail();

function makeCopy(product: InventoryProduct, type: MediaCopyType = "thumb", entry = {}) {
  const photo = describePhoto(product);
  const dataUrl = `data:image/webp;base64,${product.id}`;
  const { storeId, productId } = photo;
  return { id: getMediaCacheKey(photo, type), storeId, productId, type, dataUrl, size: 9, lastUsedAt: T0, ...entry };
}

const listCopies = () => listLocalDbRecords<InventoryMediaCacheEntry>(MEDIA_CACHE_STORE);

test("copies of photos that a store has no more go, and of too many those that nobody looked at for longest", async () => {
  const products = Array.from({ length: 362 }, (_, index) => makeProduct(`p${index}`));
  const [bread = expect.fail(), milk = expect.fail()] = products;
  const retaken = makeProduct("tea");
  await putLocalDbRecords(MEDIA_CACHE_STORE, [
    ...products.map((product) => makeCopy(product)),
    makeCopy(bread, "detail", { size: 40 * 1_048_576, lastUsedAt: "2025" }),
    // A copy as an earlier version may have left it.
    makeCopy(milk, "thumb", { size: undefined }),
    makeCopy(makeProduct("gone")),
    makeCopy(retaken),
    makeCopy(makeProduct("p0", "s2")),
  ]);
  expect(await readCachedInventoryMedia(describePhoto(milk), "thumb")).toBe("data:image/webp;base64,p1");
  await expect.poll(async () => (await listCopies()).filter(({ lastUsedAt }) => lastUsedAt > T0)).toHaveLength(1);

  await putLocalDbRecords("inventory", products);
  expect(await pruneInventoryMediaCache("s1", products.slice(1))).toBeUndefined();
  const known = [...products, { ...retaken, inventoryMediaStorage: { updatedAt: "later" } }];
  expect(await pruneInventoryMediaCache("s1", known)).toBe(5);
  const kept = await listCopies();
  expect(kept.filter(({ storeId }) => storeId === "s1")).toHaveLength(360);
  expect(kept.map(({ productId }) => productId)).toEqual(expect.arrayContaining(["p1"]));
  expect(kept.map(({ productId }) => productId)).not.toContain("gone");
  expect(kept.filter(({ type }) => type === "detail")).toEqual([]);
});

test("the memory keeps what was looked at last, within its limits", () => {
  const memory = new InventoryMediaMemoryCache({ maxEntries: 2, maxBytes: 10 });
  memory.set("a", "aaaa");
  memory.set("b", "bbbb");
  memory.get("a");
  memory.set("c", "cccc");
  expect(["a", "b", "c"].map((key) => memory.get(key))).toEqual(["aaaa", "", "cccc"]);
  memory.set("d", "dddddddd");
  expect(["a", "c", "d"].map((key) => memory.get(key))).toEqual(["", "", "dddddddd"]);
});

const loaded = vi.hoisted(() => vi.fn(async (_address: string) => true));
vi.mock("./mediaCache", async (importOriginal) => ({
  ...(await importOriginal<typeof import("./mediaCache")>()),
  cacheInventoryMediaFromUrl: ({ url }: { url: string }) => loaded(url),
}));
beforeEach(() => loaded.mockClear());

test("photos that the device lacks are brought to it, and every six are told", async () => {
  const products = Array.from({ length: 10 }, (_, index) => makeProduct(`w${index}`, "s3"));
  const inline = { ...makeProduct("inline", "s3"), images: ["data:image/png;base64,AA"] };
  await putLocalDbRecords(
    MEDIA_CACHE_STORE,
    products.slice(0, 1).map((product) => makeCopy(product)),
  );
  loaded.mockResolvedValueOnce(false);
  const told: unknown[] = [];
  const listen = (event: Event) => told.push((event as CustomEvent).detail);
  window.addEventListener(MEDIA_CACHE_WARMED_EVENT, listen);
  const photos = listPhotosToWarm([inline, ...products]);
  const runs = [warmInventoryMediaCache("s3", photos), warmInventoryMediaCache("s3", photos)];
  expect(await Promise.all(runs)).toEqual([8, 8]);
  window.removeEventListener(MEDIA_CACHE_WARMED_EVENT, listen);
  expect(loaded.mock.calls.map(([address]) => address)).toEqual(products.slice(1).map(({ images }) => images?.[0]));
  expect(told).toEqual([
    { storeId: "s3", cachedCount: 6, checkedCount: 9 },
    { storeId: "s3", cachedCount: 2, checkedCount: 9 },
  ]);
});
