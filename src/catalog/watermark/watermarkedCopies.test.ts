/*
 * Checks how a snapshot's photos are replaced by watermarked copies, with the real marking code
 * running against a fake cloud, a fake renderer and an in-memory IndexedDB. The fake cloud counts
 * lookups and uploads together, while the render mock counts drawings, so the tests can tell
 * whether a copy was remembered, found in the cloud or made anew. These stores are shared by the
 * tests and emptied before each one.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { PublishProgressEvent } from "../publish/publication";
import type { PublicCatalogSnapshot, SnapshotProduct } from "../snapshot/snapshotRecord";

/** The files in the cloud, and the number of requests for them. */
const cloud = vi.hoisted(() => ({ files: new Map<string, Blob>(), metadata: {} as object, asked: 0 }));
// The rest of the module stays real. Just the loader of the file service is replaced, so paths and
// metadata still come from the code under test.
vi.mock("../../core/backend/storeMedia", async (load) => ({
  ...(await load<object>()),
  loadFileService: async () => [
    { firebaseStorage: {} },
    {
      // The reference is the bare path, which the two functions below then receive as their first
      // argument.
      ref: (_: object, path: string) => path,
      async getDownloadURL(path: string) {
        cloud.asked++;
        if (!cloud.files.has(path)) throw { code: "storage/object-not-found" };
        return `https://files.test/${path}`;
      },
      async uploadBytes(path: string, file: Blob, metadata: object) {
        cloud.asked++;
        cloud.metadata = metadata;
        cloud.files.set(path, file);
      },
    },
  ],
}));

/**
 * Vitest moves vi.mock calls to the top of the file, so the mock that the factory uses has to be
 * hoisted as well.
 */
const render = vi.hoisted(() => vi.fn<(photo: { source: string }) => Promise<Blob>>());
vi.mock("../../inventory/media/watermark/renderWatermarkedImage", () => ({ renderWatermarkedImage: render }));

const { applyCatalogWatermarkToSnapshot } = await import("./watermarkedCopies");
const { forgetKnownCopies } = await import("./knownCopies");

const authContext = { accountOwnerUid: "ana", profileInviteSessionId: "", storeId: "s1" };
const catalogWatermark = { enabled: true, layers: [{ text: "El Faro" }] };

const build = (products: Partial<SnapshotProduct>[], watermark: object = catalogWatermark) =>
  ({ settings: { catalogWatermark: watermark }, orderTarget: { storeId: "s1" }, products }) as PublicCatalogSnapshot;

/**
 * The promise is returned without being awaited, so that a test can also expect a rejection or
 * look at the events.
 */
const publish = (snapshot: PublicCatalogSnapshot, signal?: AbortSignal) => {
  const events: PublishProgressEvent[] = [];
  const marking = applyCatalogWatermarkToSnapshot(snapshot, {
    authContext,
    signal,
    onProgress: (event) => void events.push(event),
  });
  return { marking, events };
};

beforeEach(async () => {
  cloud.files.clear();
  cloud.asked = 0;
  // The blob's content is the photo's address, so no real picture has to be decoded.
  render.mockReset().mockImplementation(async ({ source }) => new Blob([source], { type: "image/webp" }));
  // The device's memory outlives a test. Without this, copies remembered by an earlier test would
  // be used although the cloud is empty again.
  await forgetKnownCopies("s1");
});

const shared = "https://fotos.test/a.jpg";
const own = "https://fotos.test/b.jpg";
/**
 * This makes three photos to mark: two for p1, whose variant shares one with it, one for p2 and
 * none for p3. Photos are counted per product, so the shared one counts again for p2.
 */
const shop = build([
  {
    id: "p1",
    name: "Café",
    images: [shared, own],
    variants: [{ id: "v", name: "Grande", price: 1, stock: 1, image: shared }],
  },
  { id: "p2", name: "Té", images: [shared] },
  { id: "p3", name: "Agua" },
]);

test("each product gets its own copies, and names no photo without the mark", async () => {
  const { marking, events } = publish(shop);
  const { products, settings } = await marking;
  const [coffee, tea, water] = products;
  const [first = ""] = coffee?.images ?? [];
  expect(first).toMatch(
    /^https:\/\/files\.test\/inventoryMedia\/s1\/products\/p1\/product\/main\/catalog-[\da-f]{64}\.webp$/,
  );
  expect(coffee).toMatchObject({
    name: "Café",
    image: "",
    thumbnail: first,
    variants: [{ name: "Grande", image: first, images: [] }],
  });
  const published = JSON.stringify(products);
  // Lists the original addresses that still occur anywhere in the published products, so a leak in
  // a variant or in catalogOriginalImages would show up too.
  expect([shared, own].filter((photo) => published.includes(photo))).toEqual([]);
  // The two addresses differ in the product's folder alone, so the hash in the file name doesn't
  // depend on the product.
  expect(tea?.images).toEqual([first.replace("p1", "p2")]);
  expect(water).toMatchObject({
    image: "",
    images: [],
    variants: [],
    addons: [],
    thumbnail: "",
    catalogOriginalImages: [],
  });
  expect(settings.catalogWatermark).toMatchObject({ embedded: true, layers: [{ text: "El Faro" }] });
  // One of three photos gives 33.3, shown as 33, and two give 66.7, shown as 67. The closing
  // message repeats 100, because the count no longer changes.
  expect(events.map(({ percent, message }) => `${percent} ${message}`)).toEqual([
    "0 Preparando 0 de 3 fotos con marca de agua...",
    "33 Aplicando marca de agua: 1 de 3 fotos...",
    "67 Aplicando marca de agua: 2 de 3 fotos...",
    "100 Aplicando marca de agua: 3 de 3 fotos...",
    "100 Fotos preparadas. Publicando el catálogo...",
  ]);
  expect(cloud.metadata).toMatchObject({
    contentType: "image/webp",
    cacheControl: "public, max-age=31536000, immutable",
    customMetadata: { storeId: "s1", mediaRole: "catalog-watermark", ownerUid: "ana", profileInviteSessionId: "" },
  });
});

test("a store that sends Google its photos without the mark says which they are", async () => {
  const { products } = await publish(build(shop.products, { ...catalogWatermark, merchantEnabled: false })).marking;
  const [first, second] = products[0]?.images ?? [];
  // The pairs keep the order in which the photos were first marked. The variant adds none, because
  // its photo is already among them.
  expect(products[0]?.catalogOriginalImages).toEqual([
    { imageUrl: first, originalUrl: shared },
    { imageUrl: second, originalUrl: own },
  ]);
});

test("the same photos are published again without drawing, sending or asking anything", async () => {
  const before = await publish(shop).marking;
  cloud.asked = 0;
  render.mockClear();
  expect(await publish(shop).marking).toEqual(before);
  expect([render.mock.calls.length, cloud.asked]).toEqual([0, 0]);

  // Another device doesn't know the copies, but finds them in the cloud.
  await forgetKnownCopies("s1");
  expect(await publish(shop).marking).toEqual(before);
  // The three requests are one address lookup per photo. An upload would have raised the count
  // further.
  expect([render.mock.calls.length, cloud.asked]).toEqual([0, 3]);

  const { products } = await publish(build(shop.products, { ...catalogWatermark, layers: [{ text: "El Sol" }] }))
    .marking;
  // The device remembers copies for one description of the mark, so a new text makes all three
  // known addresses useless.
  expect(render).toHaveBeenCalledTimes(3);
  expect(products[1]?.images).not.toEqual(before.products[1]?.images);
});

test("a device that can't write WebP finds its copies too", async () => {
  render.mockImplementation(async () => new Blob(["x"], { type: "image/png" }));
  const before = await publish(build([{ id: "p1", image: own }])).marking;
  expect(before.products[0]?.image).toMatch(/\.png$/);
  await forgetKnownCopies("s1");
  expect(await publish(build([{ id: "p1", image: own }])).marking).toEqual(before);
  expect(cloud.files.size).toBe(1);
});

test.each([
  { what: "switched off", watermark: { ...catalogWatermark, enabled: false } },
  { what: "in the photos already", watermark: { ...catalogWatermark, embedded: true } },
])("with a mark that is $what the snapshot stays what it is", async ({ watermark }) => {
  const snapshot = build(shop.products, watermark);
  const { marking, events } = publish(snapshot);
  // toBe demands the very same object: the function returns before it reads the known copies or
  // reports progress.
  expect(await marking).toBe(snapshot);
  expect(events).toEqual([]);
});

test("a photo that can't be marked ends the run, and the next one goes on from there", async () => {
  const names = ["a", "b", "c", "d", "e", "f"];
  const snapshot = build(names.map((id) => ({ id, name: `Pan ${id}`, image: `https://fotos.test/${id}.jpg` })));
  // One byte more than 5 × 1,024 × 1,024 = 5,242,880. Only the first drawing is this large.
  render.mockImplementationOnce(async () => new Blob([new Uint8Array(5_242_881)], { type: "image/webp" }));
  await expect(publish(snapshot).marking).rejects.toThrow("Pan a: La copia con marca de agua supera 5 MB.");
  // Three workers start with a, b and c. The first fails, the other two still upload their copies,
  // and d, e and f aren't begun.
  expect(cloud.files.size).toBe(2);

  render.mockClear();
  await publish(snapshot).marking;
  // Of six photos, b and c are found again, which leaves a, d, e and f to draw.
  expect(render).toHaveBeenCalledTimes(4);
});

test("a publication that nobody waits for any longer ends before its next photo", async () => {
  const abandoned = new AbortController();
  render.mockImplementation(async () => {
    // The signal is aborted in the middle of the first photo. That copy is still completed, and
    // the check before the second photo then throws.
    abandoned.abort();
    return new Blob(["x"], { type: "image/webp" });
  });
  const { marking } = publish(build([{ id: "p1", images: [shared, own] }]), abandoned.signal);
  // The abort reason arrives as it is, without the product's name in front, unlike the error of a
  // photo that can't be marked.
  await expect(marking).rejects.toMatchObject({ name: "AbortError" });
  expect(render).toHaveBeenCalledOnce();
});
