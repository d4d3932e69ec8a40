/*
 * Checks what buyers see while a public catalog loads, by running the hook in a small React page
 * against a local backend. Stores are created and published through the program's own publication
 * steps, then visited by address, and each render is recorded as a frame to compare the first view
 * with later ones. The backend and its data last for the whole file, while the page, the device's
 * storage and the mocks are reset after each test. The DOM and the backend's address must be in
 * place before the modules that use them load, hence the imports further down.
 */
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { JSDOM } from "jsdom";
import { createElement } from "react";
import type { Root } from "react-dom/client";
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import type { Fields } from "../../core/rules/cloudValues";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readFastPublicCatalogCache } from "../publicCatalogCache";
import type { CatalogView } from "./loadPublicCatalog";

const { document, DOMParser } = new JSDOM("", { url: "http://localhost" }).window;
// React looks for a DOM while its module loads, so these globals come before the import of
// react-dom.
Object.assign(globalThis, { document, DOMParser });
const { flushSync } = await import("react-dom");
const { createRoot } = await import("react-dom/client");
/**
 * Port 0 lets the system pick a free port, so that test files running side by side don't collide.
 */
const backend = await startBackend({ port: 0 });
// Set before the imports below. Static imports would run ahead of this line, and the modules would
// load without the address.
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
afterAll(() => backend.close());

const { backendAuth } = await import("../../core/backend/backendAuth");
const { readHeardPublications } = await import("../publish/publicationOrder");
const { createPublicationSteps } = await import("../publish/publicationSteps");
const { runCatalogPublication } = await import("../publish/publicationRun");
const { beginPublicCatalog } = await import("./beginCatalog");
const { loadPublicCatalog } = await import("./loadPublicCatalog");
const { useCatalog } = await import("./useCatalog");
/**
 * The local backend takes this plain JSON where Google's signed token would be. The resulting user
 * owns all stores in these tests.
 */
const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { uid } = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user;

let page: Root | undefined;
// Unmounting comes first, so that a page still listening or loading isn't carried into the next
// test. The backend keeps its stores.
afterEach(() => {
  page?.unmount();
  localStorage.clear();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Makes ids and names unique, because the stores of earlier tests are still in the backend.
 */
let storeCount = 0;

/** Creates a store that publishes its products, all at one price. */
async function openStore(fields: Fields = {}) {
  const id = `s${++storeCount}`;
  const store = { id, name: `Tienda ${storeCount}`, catalogEnabled: true, ...fields };
  await withStore(backend, uid, (account) => account.set("stores", id, store));
  // May be called repeatedly for one store. It returns the catalog's full id, which changes with
  // the store's name.
  const publish = async (price: number, { name = store.name, images = [] as string[], count = 2 } = {}) => {
    const inventoryItems = Array.from({ length: count }, (_, place) => {
      return {
        id: `p${place}`,
        storeId: id,
        name: `Pan ${place}`,
        price,
        stock: 3,
        images,
      } as unknown as InventoryProduct;
    });
    const input = { uid, store: { ...store, name }, inventoryItems, sales: [] };
    const uploadAuthContext = { accountOwnerUid: uid, profileInviteSessionId: "", storeId: id };
    const heard = await readHeardPublications(input);
    const run = { input, heard, uploadAuthContext, steps: createPublicationSteps() };
    const { payload } = await runCatalogPublication(run);
    return payload.id;
  };
  // The slug is what the name becomes in an address: store 3 is "Tienda 3" and is found at
  // "tienda-3". The legacy id joins the owner and the store.
  return { id, slug: `tienda-${storeCount}`, legacyId: `${uid}_${id}`, publish };
}

/**
 * Changes the catalog's document without publishing, so its files stay as they were. That
 * separates what the page takes from the document from what it takes from the files.
 */
const changeIndexDoc = (id: string, fields: Fields) =>
  backend.database.change((draft) => new PlainDocuments(draft, "").merge("public_catalogs", id, fields));

type Frame = ReturnType<typeof useCatalog>;

/**
 * Adds one frame per render, so the list keeps states that are soon replaced.
 */
function Page({ routeId, frames }: { routeId: string; frames: Frame[] }) {
  frames.push(useCatalog(routeId));
  return null;
}

/** Opens the page at this address. Returns what it shows in its first frame, and afterwards. */
function visit(routeId: string) {
  const frames: Frame[] = [];
  page?.unmount();
  page = createRoot(document.createElement("div"));
  // Renders before the next line runs, so the first frame exists when it is read below.
  flushSync(() => page?.render(createElement(Page, { routeId, frames })));
  // Reduces a view to one value: the first product's price if there is one, otherwise "loading",
  // the failure, or the catalog's status such as "blocked".
  const read = ({ catalog, isLoading, failure }: CatalogView) =>
    catalog?.items[0]?.price ?? (isLoading ? "loading" : failure || catalog?.status);
  const last = () => frames.at(-1) as Frame;
  // The first frame is read once, here. The functions look at the newest frame whenever they are
  // called.
  return {
    /** Lists the numbers of products that were shown, one after the other. */
    listCounts: () => [...new Set(frames.map(({ catalog }) => catalog?.items.length ?? 0))],
    first: read(frames[0] as Frame),
    last,
    /** Resolves with what is shown once the page has the current catalog. */
    settle: async () => {
      // A copy from the device can be on show while the current catalog is still loading, so both
      // conditions are needed.
      await vi.waitFor(() => expect(last().isCurrent && !last().isLoading).toBe(true));
      return read(last());
    },
    seesNext: (expected: unknown) => vi.waitFor(() => expect(read(last())).toBe(expected)),
  };
}

/**
 * The copy is written some time after the catalog is shown. A test that needs it for the next
 * visit has to wait, or that visit may start with nothing.
 */
const untilKept = (slug: string, price: number) =>
  vi.waitFor(() =>
    expect(String(localStorage.getItem(`quorvi-public-catalog-fast:${slug}`))).toContain(`"price":${price}`),
  );

/** Makes requests to these addresses fail until the returned function is called. */
function cutLine(addresses = /./) {
  // Taken before the spy is set, so that addresses which don't match still reach the real network
  // function. The default pattern matches every address.
  const { fetch } = globalThis;
  const cut = vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init) => {
    if (addresses.test(String(address))) throw new TypeError("Failed to fetch");
    return fetch(address, init);
  });
  return () => cut.mockRestore();
}

test("who comes again has the catalog at the first frame, also without a network, and news as soon as there is one", async () => {
  const { slug, publish } = await openStore();
  await publish(1_000);
  const firstVisit = visit(slug);
  expect([firstVisit.first, await firstVisit.settle()]).toEqual(["loading", 1_000]);
  await untilKept(slug, 1_000);

  // Published before the line is cut, because publishing needs the network too.
  await publish(2_000);
  const reconnect = cutLine();
  const offline = visit(slug);
  expect(offline.first).toBe(1_000);
  // Waits until the page has tried in vain. The new price then has to come from the return of the
  // network.
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled());
  reconnect();
  window.dispatchEvent(new Event("online"));
  await offline.seesNext(2_000);
  await untilKept(slug, 2_000);

  // This spy lets requests through and just records them.
  const fetched = vi.spyOn(globalThis, "fetch");
  const lastVisit = visit(slug);
  const { catalog } = lastVisit.last();
  expect(await lastVisit.settle()).toBe(2_000);
  // The same object, not merely an equal one: confirming that the copy is current must not replace
  // the catalog.
  expect(lastVisit.last().catalog).toBe(catalog);
  // The copy is the newest one, so no file may be loaded over the buyer's line.
  expect(fetched.mock.calls.filter(([address]) => String(address).includes("catalog-snapshots"))).toEqual([]);
});

test("of a large catalog the first products are to be seen before the others, unless something above them needs all", async () => {
  const { slug, publish } = await openStore();
  await publish(1_000, { count: 400 });
  const buyer = visit(slug);
  await buyer.settle();
  // Nothing, then the first 40 products, then all 400. Repeated counts are dropped from the list.
  expect(buyer.listCounts()).toEqual([0, 40, 400]);
  localStorage.clear();

  // With categories first, the top of the page depends on all products, so no partial list may
  // appear.
  const other = await openStore({ catalogShowCategoriesFirst: true });
  await other.publish(1_000, { count: 400 });
  const otherBuyer = visit(other.slug);
  await otherBuyer.settle();
  expect(otherBuyer.listCounts()).toEqual([0, 400]);
});

test("the first products stay while the line is gone, and the others follow", async () => {
  const { slug, publish } = await openStore();
  // Addresses of 15,000 characters make 72 products weigh over a million characters, so they are
  // split over several files.
  await publish(1_000, { count: 72, images: [`https://fotos.co/${"a".repeat(15_000)}.jpg`] });
  // Cuts off a later file of products only, so the first ones can still arrive.
  const reconnect = cutLine(/products-001/);
  const buyer = visit(slug);
  // The page also tries the files under the catalog's own name, so that two requests fail.
  const countFailures = () => vi.mocked(fetch).mock.settledResults.filter(({ type }) => type === "rejected").length;
  await vi.waitFor(() => expect(countFailures()).toBe(2));
  await buyer.seesNext(1_000);
  reconnect();
  window.dispatchEvent(new Event("online"));
  await buyer.settle();
  // Skips the 0 of the empty first frame. After it there must be one partial list and then the
  // full one, with no step back between them.
  const [, firstCount, ...counts] = buyer.listCounts();
  expect([firstCount && firstCount < 72, counts]).toEqual([true, [72]]);
});

test("new prices that a bad line keeps back come as soon as it is better", async () => {
  const { slug, publish } = await openStore();
  await publish(1_000);
  await visit(slug).settle();
  await untilKept(slug, 1_000);
  await publish(2_000);
  // The documents can still be read, so the page can learn of the new publication but can't get
  // its files.
  const reconnect = cutLine(/catalog-snapshots/);
  const buyer = visit(slug);
  const countFailures = () => vi.mocked(fetch).mock.settledResults.filter(({ type }) => type === "rejected").length;
  // Both attempts must have failed before the line returns, or the first attempt itself could
  // bring the new price.
  await vi.waitFor(() => expect(countFailures()).toBe(2));
  reconnect();
  window.dispatchEvent(new Event("online"));
  await buyer.seesNext(2_000);
});

// Here "files" counts the requests made before the page is rendered, and "others" those that the
// page adds.
test.each([
  { size: "small", products: {}, files: 2, others: 0 },
  // This catalog's manifest names three files. The page asks for those with later products after it has shown the
  // first.
  {
    size: "large",
    products: { count: 72, images: [`https://fotos.co/${"a".repeat(15_000)}.jpg`] },
    files: 3,
    others: 2,
  },
])("the page finds the files of a $size catalog on their way, and its first photo", async (catalog) => {
  const { products, files, others } = catalog;
  const { slug, publish } = await openStore();
  await publish(1_000, { images: ["https://fotos.co/pan.jpg"], ...products });
  const requests = vi.spyOn(globalThis, "fetch");
  const countFiles = () =>
    requests.mock.calls.filter(([address]) => String(address).includes("catalog-snapshots")).length;
  // The early start gets no route as an argument. It finds the catalog through the page's address.
  vi.stubGlobal("location", new URL(`http://localhost/catalogo/${slug}`));
  beginPublicCatalog([], () => {});
  // Read without waiting: three requests leave at once, and two of them are for files.
  expect([requests.mock.calls.length, countFiles()]).toEqual([3, 2]);
  await vi.waitFor(() => expect(document.head.querySelectorAll("link[rel=preload]")).toHaveLength(1));
  expect(countFiles()).toBe(files);
  expect(await visit(slug).settle()).toBe(1_000);
  // The page takes over the files already requested. The small catalog stays at 2, and the large
  // one goes from 3 to 5.
  expect(countFiles()).toBe(files + others);
  // The document is shared by both cases, so a preload link left behind would be counted in the
  // next one.
  document.head.replaceChildren();
  // The second catalog is too large to be kept on the device.
  if (others > 0) return;
  await untilKept(slug, 1_000);
  // With a copy on the device, a second start must not request a file, so the count stays at 2.
  beginPublicCatalog([], () => {});
  expect(countFiles()).toBe(files);
});

test("a blocked store closes, whatever the device has and the files say, and stays closed without a network", async () => {
  const { slug, publish } = await openStore();
  const catalogId = await publish(1_000);
  await visit(slug).settle();
  await untilKept(slug, 1_000);
  // The document under the short name doesn't say yet that the store is blocked.
  await changeIndexDoc(catalogId, { status: "blocked" });
  const returning = visit(slug);
  // The device's copy is shown first, since the block isn't known before the document has been
  // read.
  expect(returning.first).toBe(1_000);
  await returning.seesNext("blocked");
  expect(returning.last()).toMatchObject({ catalogId, catalog: { catalogAccessBlocked: true, items: [] } });
  expect(await visit(catalogId).settle()).toBe("blocked");

  // The browser may still have the files of the blocked catalog.
  const reconnect = cutLine(/:(batchGet|runQuery)/);
  // The block has replaced the products in the copy, which is why the store stays closed offline.
  const copy = readFastPublicCatalogCache(slug);
  expect(copy?.catalog.status).toBe("blocked");
  for await (const change of loadPublicCatalog(slug, copy)) expect(change.catalog).toBeUndefined();
  reconnect();
  await changeIndexDoc(catalogId, { status: "ready" });
  const later = visit(slug);
  // The block is now what the device remembers, and it holds until the document says otherwise.
  expect(later.first).toBe("blocked");
  await later.seesNext(1_000);
});

test("a page that a phone kept for a while learns what has changed", async () => {
  const { slug, publish } = await openStore();
  await publish(1_000);
  const buyer = visit(slug);
  await buyer.settle();
  await publish(2_000);
  // An hour has passed for the page. The sum is worked out before the fixed value takes hold, so
  // it starts from the real time.
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 3_600_000);
  vi.spyOn(document, "visibilityState", "get").mockReturnValue("visible");
  // The event is made by the window that owns this document, because jsdom refuses events of a
  // foreign class.
  document.dispatchEvent(new (document.defaultView ?? window).Event("visibilitychange"));
  await buyer.seesNext(2_000);
});

test("a restaurant's guests see what has run out since its menu was published", async () => {
  const { id, slug, publish } = await openStore({ businessType: "restaurant", restaurant: { enabled: true } });
  await withStore(backend, uid, (account) => {
    // The ids match those that publish gives its products. The published items don't mention that
    // p0 has run out, so the page must learn it from the inventory.
    account.set("inventory", "p0", { id: "p0", storeId: id, name: "Pan 0", price: 1_000, restaurantSoldOut: true });
    account.set("inventory", "p1", { id: "p1", storeId: id, name: "Pan 1", price: 1_000 });
  });
  await publish(1_000);
  const guest = visit(slug);
  const readMenu = () => guest.last().catalog?.items.map((dish) => dish.restaurantSoldOut);
  await vi.waitFor(() => expect(readMenu()).toEqual([true, false]));
  expect(guest.last().catalog?.items[1]?.restaurantMenu).toBeUndefined();

  // The menu stays open while a dish runs out.
  await withStore(backend, uid, (account) => account.update("inventory", "p1", { restaurantSoldOut: true }));
  vi.spyOn(document, "visibilityState", "get").mockReturnValue("visible");
  document.dispatchEvent(new (document.defaultView ?? window).Event("visibilitychange"));
  await vi.waitFor(() => expect(readMenu()).toEqual([true, true]));
});

test("all names that a catalog had lead to the present one", async () => {
  const { slug, legacyId, publish } = await openStore();
  const earlierId = await publish(1_000);
  await visit(slug).settle();
  await untilKept(slug, 1_000);
  // A new name gives a new id and a new slug. The device still has the copy under the old slug,
  // which must not hold the buyer back.
  const catalogId = await publish(2_000, { name: `Nueva ${slug}` });
  expect(catalogId).not.toBe(earlierId);
  // The short name, the earlier id, the legacy id and the new short name.
  for (const name of [slug, earlierId, legacyId, `nueva-${slug}`]) {
    const buyer = visit(name);
    expect(await buyer.settle()).toBe(2_000);
    expect(buyer.last()).toMatchObject({ catalogId, catalog: { id: catalogId } });
  }
});

test("a catalog that outgrew its one file comes in the form that the document names", async () => {
  const { slug, publish } = await openStore();
  await publish(1_000);
  await visit(slug).settle();
  await untilKept(slug, 1_000);
  // The first publication fitted in one file, and this one is split. The copy on the device still
  // stems from the older form.
  await publish(2_000, { count: 72, images: [`https://fotos.co/${"a".repeat(15_000)}.jpg`] });
  const requests = vi.spyOn(globalThis, "fetch");
  const buyer = visit(slug);
  await buyer.seesNext(2_000);
  expect(buyer.last().catalog?.items).toHaveLength(72);
  // Asking for the single file out of habit would risk the outdated catalog, so no request may
  // name it.
  expect(requests.mock.calls.filter(([address]) => String(address).includes("catalog.json"))).toEqual([]);
});

test("a document without files is no catalog: the buyer can try again, and reads of an address that nobody has", async () => {
  const { slug, publish } = await openStore();
  // With no line the page can't know whether the catalog exists, so it reports "unreachable" and
  // not "missing".
  const reconnect = cutLine();
  const buyer = visit(slug);
  await buyer.seesNext("unreachable");
  reconnect();
  buyer.last().retry();
  expect(await buyer.settle()).toBe("missing");
  // The document now names an owner and a store but no files. The address exists, so the buyer may
  // try again instead of reading that it doesn't.
  await changeIndexDoc(slug, { ownerUid: uid, storeId: `s${storeCount}`, storeName: "Tienda" });
  const early = visit(slug);
  expect(await early.settle()).toBe("unreachable");
  await publish(3_000);
  early.last().retry();
  await early.seesNext(3_000);
  // An empty address is known to lead nowhere in the first frame, without waiting for an answer.
  expect(visit("").first).toBe("missing");
});

test("how buyers can order follows the store at once", async () => {
  const { slug, publish } = await openStore();
  const catalogId = await publish(1_000);
  // Set in the document alone, without publishing, so the files can't be where the page finds
  // these settings.
  await changeIndexDoc(catalogId, { catalogCheckoutEnabled: true, catalogPickupEnabled: false });
  const buyer = visit(slug);
  await buyer.settle();
  // The settings may arrive after the catalog has settled, so this waits for them.
  await vi.waitFor(() =>
    expect(buyer.last().checkoutSettings).toEqual({
      paymentsEnabled: true,
      methods: [],
      whatsappEnabled: true,
      pickupEnabled: false,
    }),
  );
});
