/*
 * Hands queued product changes directly to the outbox handlers of a test shop, then reads the
 * cloud record and the stored files back. Photos are data URLs made from short texts, so opening
 * an uploaded address shows which photo it holds. The tests share one session and one cloud, and
 * stay apart by using different product ids. Within a test the order of sending matters, since
 * later edits build on an earlier cloud state.
 */
import "fake-indexeddb/auto";
import { listAll, ref } from "firebase/storage";
import { expect, test } from "vitest";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
await cloud((account) => account.set("stores", "s1", { name: "El Faro" }));
/**
 * Imported dynamically because static imports would be evaluated before `openTestShop` has run.
 */
const { firebaseStorage } = await import("../../core/backend/firebaseStorage");
const { inventoryOutboxHandlers } = await import("./inventoryOutboxHandlers");

/**
 * Times at which edits were made. They are independent of the order in which the tests send them.
 */
const T0 = "2026-03-01T08:00:00.000Z";
const T1 = "2026-03-01T09:00:00.000Z";
const T2 = "2026-03-01T10:00:00.000Z";
/**
 * `btoa` accepts only Latin-1 characters, so the contents must stay within them.
 */
const takePhoto = (content: string) => `data:image/jpeg;base64,${btoa(content)}`;

function queue(clientMutationId: string, payload: object) {
  const change = { clientMutationId, storeId: "s1", entityType: "product", operationType: "update" } as const;
  return createOutboxOperation({ ...change, entityId: "coffee", payload: { ...payload } });
}
/**
 * Creations also travel under the operation type "update"; `mode` in the payload tells them apart.
 */
const create = (id: string, product: InventoryProduct) =>
  queue(id, { kind: "inventory-product-sync", mode: "create", product });
/**
 * `patch` holds only the edited fields, while `product` is the whole product as the device would
 * have saved it.
 */
const edit = (id: string, baseline: InventoryProduct, patch: ProductPatch) =>
  queue(id, { kind: "inventory-product-sync", mode: "edit", baseline, patch, product: { ...baseline, ...patch } });
const send = (operation: ReturnType<typeof queue>) => inventoryOutboxHandlers["product:update"]?.(operation, session);
/**
 * Fails the test when the record is missing. Checks for absence therefore have to read the cloud
 * directly.
 */
const readCloud = async (id = "coffee") =>
  (await cloud((store) => store.get("inventory", id) as InventoryProduct | undefined)) ?? expect.fail();
const open = async (address = "") => (await fetch(address)).text();

const coffee: InventoryProduct = { id: "coffee", storeId: "s1", name: "Café", updatedAt: T0 };

test("photos that were chosen without a network follow the product into the cloud, the latest choice last", async () => {
  const small = { id: "s", name: "Pequeño", images: [takePhoto("small")] };
  await send(create("new", { ...coffee, images: [takePhoto("bag"), takePhoto("beans")], variants: [small] }));
  const created = await readCloud();
  expect(await Promise.all(created.images?.map(open) ?? [])).toEqual(["bag", "beans"]);
  expect(await open(created.variants?.[0]?.image)).toBe("small");
  expect(created.image).toBe(created.images?.[0]);
  // References list the product's photos first, then those of the variants. The size of 5 is the
  // five bytes of "small".
  expect(created.inventoryMediaStorage).toMatchObject({
    updatedAt: T0,
    refs: [{ scope: "product", index: 0 }, { index: 1 }, { scope: "variant", ownerId: "s", size: 5 }],
  });
  expect(created.imageStoragePaths?.[0]).toMatch(
    /^inventoryMedia\/s1\/products\/coffee\/product\/main\/img-0-.*\.jpg$/,
  );

  // Nothing new is uploaded here, but paths and references must follow the photos into their
  // reversed order.
  await send(edit("turned", created, { images: created.images?.toReversed(), updatedAt: T1 }));
  const turned = await readCloud();
  expect(turned.imageStoragePaths).toEqual(created.imageStoragePaths?.toReversed());
  expect(turned.inventoryMediaStorage?.refs?.map(({ url }) => url)).toEqual([
    ...(turned.images ?? []),
    created.variants?.[0]?.image,
  ]);

  await send(edit("other", created, { images: [takePhoto("cup")], updatedAt: T2 }));
  const photographed = await readCloud();
  expect(await open(photographed.image)).toBe("cup");
  // Both edits were made earlier, and only reach the cloud now.
  await send(edit("late", created, { images: [takePhoto("late")], name: "Café molido", updatedAt: T1 }));
  // This form returns the photos it was opened with. They equal its baseline, so they count as
  // unedited and don't replace the newer cup.
  await send(edit("name", created, { images: created.images, description: "De Huila", updatedAt: T2 }));
  const { images } = photographed;
  // Fields are merged one by one: the photo from T1 loses to the one from T2, yet the name from
  // the same edit arrives.
  expect(await readCloud()).toMatchObject({ images, name: "Café molido", description: "De Huila" });
});

test("two people who photograph the same size at the same time both find their photos in the cloud, once", async () => {
  // The stock stays at 2 in both edits. A guarded field that equals its baseline counts as
  // untouched and raises no conflict.
  const photograph = (photos: string[]) => [{ id: "s", name: "Pequeño", stock: 2, images: photos }];
  const shirt = { ...coffee, id: "shirt", images: [takePhoto("shirt")] };
  await send(create("shirt", { ...shirt, variants: photograph([takePhoto("front")]) }));
  const opened = await readCloud("shirt");
  const [front = ""] = opened.variants?.[0]?.images ?? [];
  const add = (id: string, photo: string, updatedAt: string) => ({
    ...edit(id, opened, { variants: photograph([front, takePhoto(photo)]), updatedAt }),
    entityId: "shirt",
  });
  const [back, sleeve] = [add("back", "back", T2), add("sleeve", "sleeve", T1)];
  // The first edit is sent again, as after a lost answer, and must not add its photo twice.
  for (const operation of [back, sleeve, back]) await send(operation);
  const { image, variants = [], inventoryMediaStorage } = await readCloud("shirt");
  expect(await Promise.all(variants[0]?.images?.map(open) ?? [])).toEqual(["front", "back", "sleeve"]);
  expect(variants).toMatchObject([{ image: front, stock: 2 }]);
  expect(inventoryMediaStorage?.refs?.map(({ url }) => url)).toEqual([image, ...(variants[0]?.images ?? [])]);
});

test("a photo that doesn't arrive holds back its product, and the others aren't sent again", async () => {
  // The second photo has no bytes, so its upload fails while the first one can succeed.
  const product = { ...coffee, id: "tea", images: [takePhoto("leaves"), "data:image/jpeg;base64,"] };
  const operation = create("tea", product);
  await expect(send(operation)).rejects.toThrow("inventory-media-empty-image");
  expect(await cloud((store) => store.get("inventory", "tea"))).toBeUndefined();

  const [leaves = ""] = product.images;
  // The spread keeps the `clientMutationId`, under which finished uploads are remembered by turn.
  // The leaves have turn 0 in both attempts, so their first upload is reused.
  await send({ ...operation, payload: { ...operation.payload, product: { ...product, images: [leaves] } } });
  expect(await open((await readCloud("tea")).image)).toBe("leaves");
  // Counts the files themselves, since the product record wouldn't reveal a second upload of the
  // same photo.
  const { items } = await listAll(ref(firebaseStorage, "inventoryMedia/s1/products/tea/product/main"));
  expect(items).toHaveLength(1);
});

test("extras whose names lead to the same folder keep their own photos", async () => {
  // Without ids both extras share a place, so only their turns keep the uploads apart.
  const addons = ["Salsa 1", "Salsa #1"].map((name) => ({ name, image: takePhoto(name) }));
  await send(create("soup", { ...coffee, id: "soup", addons }));
  const stored = await readCloud("soup");
  expect(await Promise.all(stored.addons?.map(({ image }) => open(image)) ?? [])).toEqual(["Salsa 1", "Salsa #1"]);
});

test("photos that were queued by themselves join their product, or wait for a person without it", async () => {
  const media = { kind: "inventory-media-sync" };
  await cloud((store) => store.set("inventory", "milk", { storeId: "s1", name: "Leche" }));
  // The payload has no name, so the one in the cloud must survive the merge.
  const milk = { id: "milk", storeId: "s1", updatedAt: T1, images: [takePhoto("milk")] };
  expect(await send(queue("milk", { ...media, product: milk }))).toEqual({
    summary: { productId: "milk", uploadedMedia: 1 },
  });
  const stored = await readCloud("milk");
  expect(stored.name).toBe("Leche");
  expect(await open(stored.image)).toBe("milk");
  const refusal = (error: string) => ({ conflict: true, error });
  const gone = queue("gone", { ...media, product: { ...milk, id: "gone" } });
  expect(await send(gone)).toMatchObject(refusal("inventory-media-product-removed"));
  // The product names another store than its operation, so it is refused before any upload starts.
  const foreign = queue("foreign", { ...media, product: { ...milk, storeId: "s2" } });
  expect(await send(foreign)).toMatchObject(refusal("inventory-media-sync-payload-invalid"));
});
