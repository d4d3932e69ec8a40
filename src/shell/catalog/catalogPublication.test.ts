/*
 * Runs the publication of catalogs from the shell's entry points down to a test backend, and
 * checks the result through `visit`, which returns what a catalog name shows. Each test opens its
 * own store with `openStore`, then changes records, publishes, and looks at the notice, the
 * catalog or the store's record. The backend and the shell's state modules are shared by the
 * tests, so checks of documents look for one store or compare before and after.
 * `publishStoreCatalog` reports through notices, while `republishStoreCatalog` returns its outcome
 * or rejects.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { ServiceError } from "../../../backend/errors";
import { readCatalogDocuments, readCatalogFiles } from "../../../backend/testing/publicCatalogs";
import { buildPublicCatalogSnapshot } from "../../catalog/snapshot/buildSnapshot";
import { computeSnapshotSignature } from "../../catalog/snapshot/snapshotSignature";
import { buildPublicCatalogId } from "../../core/rules/codes";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { deleteLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { markRestored } from "../../local-first/recordStamps";
import { isUnpublishedChange } from "../../local-first/sync/moduleMarkers";
import { openPublishingShop } from "./testing/openPublishingShop";

/**
 * The shop is opened before the shell's modules load. Static imports would run ahead of this line,
 * so those modules are imported dynamically below it.
 */
const { backend, openStore, visit, getNotice } = await openPublishingShop();
const { useCatalogState } = await import("../state/catalog");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { readInTurn } = await import("../loading/refreshCollections");
const { touchLocalSyncMarkers } = await import("../services/localSyncMarkers");
const { settleOutbox } = await import("../sync/outboxSync");
const { openStaffDevice } = await import("./testing/openStaffDevice");
const { publishStoreCatalog, republishStoreCatalog } = await import("./catalogPublication");

test("a first publication opens the catalog under all its names, and the store's record says what buyers see", async () => {
  const { catalogId, uid, store, read } = await openStore("ana", { name: "Café Luna", publicSlug: "el-de-antes" });
  await publishStoreCatalog();
  expect(getNotice()).toBe("Catalogo actualizado: 1 productos publicados.");
  for (const name of [catalogId, `${uid}_${store.id}`, "cafe-luna"]) {
    expect(await visit(name)).toMatchObject({ indexDoc: { isPublished: true, status: "published" }, price: 9_000 });
  }
  // Publishing saves the signature and slug with the store's settings, and the outbox is emptied
  // before the record is read back.
  await settleOutbox(store.id);
  const { catalogPublishedSignature, catalogSlugTaken, publicSlug } = await read("stores", store.id);
  expect(catalogPublishedSignature).toMatch(/^catalog-v4:/);
  expect({ catalogSlugTaken, publicSlug }).toEqual({ catalogSlugTaken: false, publicSlug: "cafe-luna" });
});

test("a product that came back from a backup is offered to buyers once the cloud has it, and not before", async () => {
  const { store, catalogId } = await openStore("ana", { name: "La Copia" });
  const old = markRestored({ id: "old", storeId: store.id, name: "Mermelada", price: 7_000, stock: 3 });
  await putLocalDbRecord("inventory", old);
  // The restored product is put in the local database and in the state, so the device holds two
  // products. The notice still counts 1, since this one isn't yet in the cloud, and publishing
  // must not drop it from the device.
  useCollections.setState(({ inventory }) => ({ inventory: [...inventory, old] }));
  await publishStoreCatalog();
  expect(getNotice()).toBe("Catalogo actualizado: 1 productos publicados.");
  expect(useCollections.getState().inventory).toContainEqual(expect.objectContaining({ id: "old" }));
  expect((await visit(catalogId)).price).toBe(9_000);
});

/** The cloud refuses those of the next writes that are named by their number, until it is told to take all again. */
function refuseWrites(isRefused: (write: number) => boolean): () => void {
  // The real method is kept before the spy replaces it. It is called with `backend.database` as
  // its `this`, which a detached method would lose.
  const { change } = backend.database;
  let write = 0;
  const refusal = vi.spyOn(backend.database, "change").mockImplementation((decide) => {
    // Refused writes are counted too, from zero. With `write >= 2`, writes 0 and 1 pass and the
    // rest are refused; with `write === 2`, write 3 passes again.
    if (isRefused(write++)) return Promise.reject(new ServiceError("PERMISSION_DENIED", "Not now."));
    return change.call(backend.database, decide) as never;
  });
  return () => refusal.mockRestore();
}

/**
 * Also ends the loop of the next test, which goes on until a publication reports exactly this.
 */
const SUCCESS = "Catalogo actualizado: 1 productos publicados.";

test("a publication that fails at any of its writes leaves buyers a whole catalog: the old one, or the new one", async () => {
  const { catalogId, store, setPrice } = await openStore("ana", { name: "El Grano" });
  await publishStoreCatalog();
  const seen = [9_000];
  // Each round lets one more write through than the last. The first publication has already left
  // the success notice, so `passing === 0` is what makes the loop start at all.
  for (let passing = 0; passing === 0 || getNotice() !== SUCCESS; passing++) {
    // Every round has its own price, such as 10_002 when two writes pass, so the price that buyers
    // see tells which publication it came from.
    await setPrice(10_000 + passing);
    const takeAll = refuseWrites((write) => write >= passing);
    await publishStoreCatalog();
    takeAll();
    for (const name of [catalogId, "el-grano"]) {
      expect((await visit(name)).indexDoc).toMatchObject({ isPublished: true, status: "published" });
    }
    const { price = 0 } = await visit(catalogId);
    // Buyers may see what they saw after the previous round or this round's price, but no third
    // value.
    expect([seen.at(-1), 10_000 + passing]).toContain(price);
    seen.push(price);
    await settleOutbox(store.id);
  }
  // In the first round no write passes, so the old price has to stand.
  expect(seen[1]).toBe(9_000);
  // The starting price and the last round's make at most two values. A third proves that a round
  // that was reported as failed had already switched buyers to its new catalog, so both outcomes
  // were really met.
  expect(new Set(seen).size).toBeGreaterThan(2);
});

test("whatever fails while a renamed catalog is published, each of its old links shows a whole catalog", async () => {
  const { catalogId, uid, store } = await openStore("ana", { name: "La Brisa 0" });
  await publishStoreCatalog();
  // These names date from the first publication. The later renames must keep all three working,
  // whichever write is lost.
  const names = [catalogId, "la-brisa-0", `${uid}_${store.id}`];
  // So many writes take the catalog's documents and files.
  for (let refused = 0; refused < 16; refused++) {
    // Just one write fails here and the following ones pass, so a publication that carried on
    // after a failure would show its gaps.
    const takeAll = refuseWrites((write) => write === refused);
    // `republishStoreCatalog` rejects when a publication fails, which is expected here. What
    // counts is what buyers find afterwards.
    await republishStoreCatalog({ name: `La Brisa ${refused + 1}` }).catch(() => {});
    takeAll();
    for (const name of names) {
      const { indexDoc, price } = await visit(name);
      // `refused` and `name` aren't compared; they are in the object so that a failing check tells
      // the round and the link.
      expect({ refused, name, price, isPublished: indexDoc.isPublished }).toMatchObject({
        price: 9_000,
        isPublished: true,
      });
    }
    await settleOutbox(store.id);
  }
});

test("of two accounts with a store of the same name, each has its own catalog, again and again", async () => {
  const first = await openStore("ana", { name: "Tienda Sol" });
  await publishStoreCatalog();
  // Opening the second store makes it the open one, so the publications from here on concern Eva's
  // store.
  const second = await openStore("eva", { name: "Tienda Sol" });
  await second.setPrice(4_000);
  await publishStoreCatalog();
  await second.setPrice(5_000);
  // A taken slug doesn't stop the publication: it is reported in the patch, and the catalog is
  // still reached by its own id. The price of 5_000 instead of 4_000 shows that a repeated
  // publication gets through as well.
  expect(await republishStoreCatalog()).toMatchObject({
    published: true,
    catalogPublishPatch: { catalogSlugTaken: true },
  });
  expect((await visit(second.catalogId)).price).toBe(5_000);
  expect(await visit("tienda-sol")).toMatchObject({ indexDoc: { storeId: first.store.id }, price: 9_000 });
});

test("after a rename the old links lead to the new catalog, and none of the old files can be found", async () => {
  const { catalogId, uid, store } = await openStore("ana", { name: "El Sol" });
  await publishStoreCatalog();
  await republishStoreCatalog({ name: "La Luna" });
  // The id is built from the name too, so a rename gives the catalog a new one and the former id
  // becomes an old link.
  const newId = buildPublicCatalogId(uid, store.id, "La Luna");
  for (const name of [newId, "la-luna", catalogId, "el-sol", `${uid}_${store.id}`]) {
    const { indexDoc, catalog } = await visit(name);
    // All five names point to the new id, but only that id is eligible for the sitemap, so one
    // catalog isn't listed several times.
    expect(indexDoc).toMatchObject({ canonicalCatalogId: newId, sitemapEligible: name === newId });
    expect(catalog?.store.name).toBe("La Luna");
  }
  const files = Object.keys(await readCatalogFiles(backend));
  // Paths under `/versions/` are left out; the check covers just the `catalog.json` and
  // `manifest.json` files outside them.
  const current = files.filter((path) => /\/(catalog|manifest)\.json$/.test(path) && !path.includes("/versions/"));
  expect(current.filter((path) => /el-sol/.test(path))).toEqual([]);
});

test("a till that was off publishes today's prices, and leaves a paused catalog closed", async () => {
  const { catalogId, store, setPrice, change } = await openStore("ana");
  await publishStoreCatalog();
  await republishStoreCatalog({ catalogPaused: true });
  expect((await visit(catalogId)).indexDoc).toMatchObject({ catalogPaused: true, sitemapEligible: false });

  // Makes only the device's state believe that the catalog is open. Publishing reads the store
  // anew, so the pause survives while the new price goes out.
  useCollections.setState(({ stores }) => ({ stores: stores.map((known) => ({ ...known, catalogPaused: false })) }));
  await setPrice(12_000);
  await publishStoreCatalog();
  expect(await visit(catalogId)).toMatchObject({ indexDoc: { catalogPaused: true }, price: 12_000 });

  await change("stores", store.id, { catalogStatus: "blocked", catalogAccessBlocked: true });
  // Comparing all documents before and after shows that neither attempt wrote any, whether it
  // ended in a notice or in a `skipped` result.
  const before = await readCatalogDocuments(backend);
  await publishStoreCatalog();
  expect(getNotice()).toMatch(/^Catalogo bloqueado/);
  expect(await republishStoreCatalog({ catalogPaused: false })).toEqual({ skipped: true, reason: "catalog_blocked" });
  expect(await readCatalogDocuments(backend)).toEqual(before);
});

test("a pause changes nothing else, and its end brings today's goods; neither waits for a photo that is lost", async () => {
  const { catalogId, store, coffeeId, setPrice, change, read } = await openStore("ana", { name: "La Pausa" });
  await publishStoreCatalog();
  await settleOutbox(store.id);
  const { catalogPublishedAt } = await read("stores", store.id);
  const { catalog: open } = await visit(catalogId);
  // The price, stock and pictures change before the pause, so a pause that published more than
  // itself would show it. A single base64 character can't be decoded, so these pictures can't be
  // sent.
  await setPrice(12_000);
  await change("inventory", coffeeId, { stock: 0, image: "data:image/png;base64,a" });
  await change("stores", store.id, { customLogo: "data:image/png;base64,a" });

  expect(await republishStoreCatalog({ catalogPaused: true })).toMatchObject({ published: true, lacksPhotos: false });
  const { indexDoc, catalog } = await visit(catalogId);
  expect(indexDoc.catalogPaused).toBe(true);
  const { snapshotVersion, generatedAt } = catalog ?? {};
  const settings = { ...open?.settings, catalogPaused: true };
  // The version and the time of generation are taken from the new catalog, which exempts them from
  // the comparison. Everything else must equal the open catalog, apart from the pause.
  expect(catalog).toEqual({ ...open, snapshotVersion, generatedAt, settings });
  await settleOutbox(store.id);
  // `catalogPublishedAt` keeps its earlier value, because a pause brings buyers no newer goods.
  expect(await read("stores", store.id)).toMatchObject({ catalogPaused: true, catalogPublishedAt });

  // Opening is a full publication: it carries the price of 12_000 and the stock of 0, and
  // `lacksPhotos` reports the pictures it had to leave out.
  expect(await republishStoreCatalog({ catalogPaused: false })).toMatchObject({ published: true, lacksPhotos: true });
  const opened = await visit(catalogId);
  expect(opened.indexDoc.catalogPaused).toBe(false);
  expect(opened.catalog?.products).toMatchObject([{ price: 12_000, stock: 0 }]);
  // The picture that couldn't be sent stays in the record, so publishing loses nothing.
  expect(await read("inventory", coffeeId)).toMatchObject({ image: "data:image/png;base64,a" });
});

test("best sellers are ranked by all sales, and stay in their places where a device hasn't read them", async () => {
  const { catalogId, store, coffeeId, setPrice, change } = await openStore("ana", { name: "La Nueva" });
  await change("inventory", "tea", { name: "Té", price: 5_000, stock: 5 });
  const items = [{ productId: "tea", name: "Té", quantity: 9, price: 5_000 }];
  await change("sales", "sale", { items, createdAt: "2026-01-05T15:00:00.000Z", status: "completed" });
  await publishStoreCatalog();
  const readBest = async () =>
    (await visit(catalogId)).catalog?.products.find(({ metaCatalogRank }) => metaCatalogRank === 1)?.name;
  expect(await readBest()).toBe("Té");

  // Sold at another till.
  const updatedAt = new Date().toISOString();
  // Twenty coffees against nine teas turn the ranking round.
  const sold = [{ productId: coffeeId, name: "Café", quantity: 20, price: 9_000 }];
  await change("sales", "later", {
    items: sold,
    createdAt: "2026-01-06T15:00:00.000Z",
    updatedAt,
    status: "completed",
  });
  await publishStoreCatalog();
  expect(await readBest()).toBe("Café");

  // The device now lacks the only sale of coffee and is marked as not having read all sales. A
  // ranking from what it holds couldn't put coffee first, so the place must come from elsewhere.
  await saveCollectionSyncState(store.id, "sales", { baselineComplete: false });
  await deleteLocalDbRecord("sales", "later");
  useCollections.setState({ sales: [] });
  await setPrice(10_000);
  await publishStoreCatalog();
  expect(await readBest()).toBe("Café");
  // The new price proves that a new catalog went out, and that the ranking didn't stay merely
  // because nothing was published.
  expect((await visit(catalogId)).catalog?.products.map(({ price }) => price)).toContain(10_000);
});

test("a catalog that is switched off is closed for buyers, and as it was when it is switched on again", async () => {
  const { catalogId, store, read } = await openStore("ana");
  await publishStoreCatalog();
  for (const catalogEnabled of [false, true]) {
    expect(await republishStoreCatalog({ catalogEnabled })).toMatchObject({ published: true });
    const { indexDoc, catalog } = await visit(catalogId);
    const isClosed = !catalogEnabled;
    // The index document and the catalog file must agree, and for buyers a catalog that is
    // switched off looks paused.
    expect([indexDoc.catalogPaused, catalog?.settings.catalogPaused]).toEqual([isClosed, isClosed]);
    await settleOutbox(store.id);
    expect(await read("stores", store.id)).toMatchObject({ catalogEnabled });
    // The pause is derived for buyers and isn't saved. Otherwise switching the catalog on again
    // would leave it paused.
    expect(await read("stores", store.id)).not.toHaveProperty("catalogPaused");
  }
});

test("only a person who asks for it shows a catalog to buyers for the first time", async () => {
  const { store } = await openStore("ana", { name: "La Reserva" });
  // `republishStoreCatalog` passes `isAsked: false`, so a catalog that buyers have never seen is
  // skipped, even with a new name.
  expect(await republishStoreCatalog({ name: "La Calma" })).toEqual({ skipped: true, reason: "catalog_disabled" });
  expect(await readCatalogDocuments(backend)).not.toContainEqual(expect.objectContaining({ storeId: store.id }));
});

test("publications follow one another, and the last one counts", async () => {
  const { catalogId } = await openStore("ana");
  await publishStoreCatalog();
  // The three calls start without waiting for one another and are queued by `publishInTurn`:
  // paused, open, paused. The last leaves it paused.
  const changes = [true, false, true].map((catalogPaused) => republishStoreCatalog({ catalogPaused }));
  await Promise.all(changes);
  const { indexDoc, catalog } = await visit(catalogId);
  expect(indexDoc.catalogPaused).toBe(true);
  expect(catalog?.settings.catalogPaused).toBe(true);
  // The count of running publications rises to three, and the flag and progress are cleared when
  // it is back at zero.
  expect(useCatalogState.getState()).toMatchObject({ isPublishing: false, progress: null });
});

test("photos that still lie in the records are sent first, and bring back nothing that was sold meanwhile", async () => {
  const { catalogId, uid, store, coffeeId, change, read } = await openStore("ana");
  const photo = `data:image/png;base64,${btoa("photo")}`;
  const variants = [{ id: "molido", name: "Molido", stock: 7, image: photo }];
  // The same picture lies in the product twice, in its variant and in the store's logo, so each of
  // these places must end up with an address.
  await change("inventory", coffeeId, { image: photo, images: [photo], variants });
  await change("stores", store.id, { customLogo: photo });
  await readInTurn("inventory", store.id);
  // The stock falls from 7 to 6 after the device's read. Writing back the record as it was read
  // would return the unit that was sold.
  await change("inventory", coffeeId, { variants: [{ id: "molido", name: "Molido", stock: 6, image: photo }] });
  await publishStoreCatalog();

  const isAddress = expect.stringMatching(/^http.*inventoryMedia/);
  const { catalog } = await visit(catalogId);
  // `toMatchObject` compares the length of arrays, so the picture that was in both `image` and
  // `images` is shown once.
  expect(catalog?.products[0]).toMatchObject({ images: [isAddress], variants: [{ images: [isAddress] }] });
  expect(catalog?.store.logoUrl).toMatch(/^http.*storeMedia/);
  expect(await read("inventory", coffeeId)).toMatchObject({ image: isAddress, variants: [{ stock: 6 }] });

  // What the device holds now is what buyers see.
  const { stores, inventory } = useCollections.getState();
  const [held = store] = stores;
  const present = buildPublicCatalogSnapshot({ uid, store: held, inventoryItems: inventory });
  // The saved signature must be that of the records with their new addresses. One computed before
  // the upload would differ from what the device holds.
  expect(held.catalogPublishedSignature).toBe(computeSnapshotSignature(present));
});

test("a device of the staff publishes for the store that let it in, for as long as that store wants it", async () => {
  const { catalogId, store, setPrice } = await openStore("ana");
  const laura: Parameters<typeof openStaffDevice>[1] = {
    id: "laura",
    storeId: store.id,
    name: "Laura",
    role: "sales",
    permissions: ["catalog_manage"],
  };
  const putOut = await openStaffDevice(backend, laura);
  await publishStoreCatalog();
  expect(getNotice()).toBe("Catalogo actualizado: 1 productos publicados.");
  expect((await visit(catalogId)).price).toBe(9_000);

  await setPrice(10_000);
  // The permission is taken from the profile in the session, and the refusal comes before the
  // price of 10_000 is published.
  useSession.setState({ selectedProfile: { ...laura, permissions: [] } });
  await publishStoreCatalog();
  expect(getNotice()).toBe("Este perfil no tiene permiso para publicar o actualizar el catálogo.");
  // What it sells is shown to buyers by the store's other devices.
  const told = await touchLocalSyncMarkers(["inventory"], { reason: "outbox-pos" });
  expect(isUnpublishedChange(told?.inventory)).toBe(true);
  // The permission is given back first, so that the next refusal can come only from the withdrawn
  // authorization.
  useSession.setState({ selectedProfile: laura });
  await putOut();
  await publishStoreCatalog();
  expect(getNotice()).toMatch(/La autorización de este dispositivo fue revocada/);
  // Buyers still see 9_000, so neither refused attempt let the price of 10_000 out.
  expect((await visit(catalogId)).price).toBe(9_000);
});
