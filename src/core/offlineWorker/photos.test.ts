/*
 * Checks which photos the worker keeps, in which cache, and what a catalog holds once the worker
 * was told to prepare it for use offline. Each test gets a new `device` with two windows, one
 * photo on its site and a started build, and then changes its site, network or storage. Requests
 * go in through `show` or `device.ask`, the order to prepare through `device.tell`. Results are
 * read from the answers and from `listStored`, which lists the addresses in caches whose names
 * begin as given.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { OfflineDevice } from "./testing/offlineDevice";

const SHOP = "quorvi-inventory-media-";
/**
 * The shorter beginning "quorvi-public-catalog-", used further down, takes in these photos as well
 * as the catalog's other files.
 */
const CATALOG = "quorvi-public-catalog-media-";
const PHOTO = "https://firebasestorage.googleapis.com/v0/b/quorvi/o/inventoryMedia%2Fbread.jpg?alt=media&token=1";
const duty = { runsShell: true, hearsPushes: true };
/**
 * There is no Content-Length, so the budget measures the body itself: `photo(100)` counts as 100
 * bytes.
 */
const photo = (size = 10) => new Response("x".repeat(size), { headers: { "Content-Type": "image/jpeg" } });

/** As from a site that lets nobody read its photos. */
const unreadable = () => Object.defineProperties(photo(), { type: { value: "opaque" }, ok: { value: false } });

let device: OfflineDevice;
beforeEach(async () => {
  device = new OfflineDevice();
  device.openWindowAt("/login", duty);
  device.openWindowAt("/catalogo/la-esquina");
  // A function, because the body of a response can be read only once and each request needs a new
  // one.
  device.site.set(PHOTO, () => photo());
  await device.start("aaaaaaaaaaaa");
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  // Tests define this property directly on `navigator`, which `unstubAllGlobals` doesn't undo. It
  // can be deleted because they define it as configurable.
  Reflect.deleteProperty(navigator, "storage");
});

/**
 * The referrer names the origin alone, so the worker can tell a catalog from the shop only by the
 * window behind `clientId`.
 */
const show = (address: string, clientId = "/login") =>
  device.ask(address, { destination: "image", clientId, referrer: location.origin });

test.each([
  { page: "/login", keeps: SHOP },
  { page: "/catalogo/la-esquina", keeps: CATALOG },
])("a photo that $page shows is kept in $keeps…, readable", async ({ page, keeps }) => {
  await show(PHOTO, page);
  expect(device.fetch).toHaveBeenCalledWith(PHOTO, expect.objectContaining({ mode: "cors", credentials: "omit" }));
  // The wide list equals the narrow one, so no other cache of that prefix got a copy. Two empty
  // lists would pass too; the offline request below rules that out.
  expect(device.listStored("quorvi-")).toEqual(device.listStored(keeps));
  device.isOnline = false;
  expect(await (await show(PHOTO, page))?.text()).toHaveLength(10);
});

// Each address breaks one condition of `isInventoryMediaStorageRequest`: the first the origin, the
// second the folder, the third `alt=media`. The worker then only passes the request on.
test.each([
  ["https://example.com/inventoryMedia/bread.jpg?alt=media"],
  ["https://firebasestorage.googleapis.com/v0/b/quorvi/o/logos%2Fa.png?alt=media"],
  // What the cloud says about a photo changes with the photo.
  ["https://firebasestorage.googleapis.com/v0/b/quorvi/o/inventoryMedia%2Fbread.jpg"],
])("%s isn't kept for the shop", async (address) => {
  device.site.set(address, () => photo());
  await show(address);
  expect(device.listStored("quorvi-")).toEqual([]);
});

test("a photo by which an owner proves who they are is asked for with the rights of who looks at it, and never kept", async () => {
  const folder = "https://firebasestorage.googleapis.com/v0/b/quorvi/o/storeMedia%2Fla-esquina%2F";
  // No destination is given, so the worker can recognise these requests by their address alone,
  // not as images.
  const ask = (path: string) => device.ask(`${folder}${path}?alt=media`, { mode: "cors" });
  device.site.set(`${folder}public%2Flogo%2Fmain%2Fimg.png?alt=media`, () => photo());
  expect(await ask("public%2Flogo%2Fmain%2Fimg.png")).toBeDefined();
  // Without the worker's answer it goes its way, with its header.
  expect(await ask("verification%2Fverification-front%2Fowner%2Fimg.png")).toBeUndefined();
  expect(device.listStored(SHOP)).toHaveLength(1);
});

test("a photo that nobody may read is shown, and never given to who wants to read it", async () => {
  // The readable attempt passes an address as a string and fails here. `fetchPhoto` then repeats
  // the page's own request, which brings the opaque response.
  device.fetch.mockImplementation(async (asked) => {
    if (typeof asked === "string") throw new TypeError("Failed to fetch");
    return unreadable();
  });
  expect((await show(PHOTO))?.type).toBe("opaque");
  expect(device.listStored(SHOP)).toHaveLength(1);
  // The site becomes readable while the opaque copy is still stored. A "default" answer therefore
  // proves that the copy was passed over and the photo fetched again.
  device.fetch.mockImplementation(async () => photo());
  expect((await device.ask(PHOTO, { mode: "cors" }))?.type).toBe("default");
});

test("of more than 160 photos of the shop the first stored go, also when they were just seen", async () => {
  const address = (index: number) => PHOTO.replace("bread", `bread-${index}`);
  for (let index = 0; index <= 160; index++) {
    device.site.set(address(index), () => photo());
    // A photo found in the cache is returned without being stored again, so it keeps its place in
    // the order. Photo 0 stays the oldest and goes when photo 160 makes 161.
    await show(address(0));
    await show(address(index));
  }
  const stored = device.listStored(SHOP);
  expect([stored.length, stored.includes(address(0)), stored.includes(address(160))]).toEqual([160, false, true]);
});

/** What lies in the catalogs' caches counts, besides what was there before. */
function limitStorage({ usedBytes = 0, quotaBytes = 0 }): void {
  // Computed anew at each call, so the budget sees usage grow with each stored photo. The clone
  // leaves the stored body readable. A quota of 0 counts as unknown and sets no limit.
  const estimate = async () => {
    const photos = [...device.caches].flatMap(([name, files]) => (name.startsWith(CATALOG) ? [...files.values()] : []));
    const sizes = await Promise.all(photos.map(async (response) => (await response.clone().text()).length));
    return { usage: usedBytes + sizes.reduce((sum, size) => sum + size, 0), quota: quotaBytes };
  };
  Object.defineProperty(navigator, "storage", { configurable: true, value: { estimate } });
}

describe("a catalog that is kept for when there is no network", () => {
  const SNAPSHOTS = "/__quorvi/catalog-snapshots/la-esquina";
  const json = (content: object) => () => Response.json(content);
  const photos = ["/1.jpg", "/2.jpg", "/3.jpg", "/4.jpg"];
  // The worker's first reply. A preparation that throws is answered with counts of 0, so a failure
  // shows up in the numbers compared below.
  const prepare = async (request: object) =>
    (await device.tell({ type: "PREPARE_PUBLIC_CATALOG_OFFLINE", ...request }))[0];

  beforeEach(() => {
    for (const address of photos) device.site.set(address, () => photo(100));
  });

  test("is also kept by an iPhone with iOS 16, which doesn't tell how much it stores, and shows its photos", async () => {
    // Without `estimate` usage is reported as 0, and the budget never counts a device with usage 0
    // as full. All four photos fit.
    Object.defineProperty(navigator, "storage", { configurable: true, value: {} });
    vi.stubGlobal("URL", class extends URL {});
    // Set on a subclass, so the real `URL` keeps its `canParse`. The own property hides the
    // inherited one.
    Object.defineProperty(URL, "canParse", { value: undefined });
    expect(await (await show(PHOTO, "/catalogo/la-esquina"))?.text()).toHaveLength(10);
    expect(await prepare({ cacheProfile: "installed", mediaUrls: photos })).toMatchObject({ cachedMediaCount: 4 });
  });

  test("has its pages, its scripts and all pieces of its products, and nothing of another catalog", async () => {
    const files = ["/catalogo/la-esquina", "/assets/Catalog-1.js", `${SNAPSHOTS}/manifest.json`];
    // A piece without an index takes its position in the list, here 2. Numbers are padded to three
    // digits, and longer ones stay whole.
    const chunks = [{ index: 0 }, { index: 7 }, {}, { index: 1234 }];
    device.site.set("/assets/Catalog-1.js", json({}));
    device.site.set(`${SNAPSHOTS}/manifest.json`, json({ chunks }));
    const pieces = ["000", "007", "002", "1234"].map((number) => `${SNAPSHOTS}/chunks/products-${number}.json`);
    for (const piece of pieces) device.site.set(piece, json({}));
    // Opened before the preparation, so that the exact list below would show anything left of this
    // catalog.
    await device.open("/catalogo/el-faro");

    const [routeUrls, shellUrls, snapshotUrls] = files.map((address) => [address]);
    const elsewhere = "https://example.com/script.js";
    const request = { routeUrls, shellUrls: [...(shellUrls ?? []), elsewhere], snapshotUrls, mediaUrls: photos };
    // Three files and four pieces make 7; the script from another site counts only in the total.
    // The photos don't count, as the request lacks the profile "installed".
    expect(await prepare(request)).toMatchObject({ cachedCount: 7, totalCount: 8, totalMediaCount: 0, limited: false });
    const stored = device.listStored("quorvi-public-catalog-").sort();
    expect(stored).toEqual([...files, ...pieces].sort());

    // The site answers with its page where the list is missing. The old one stays, and with it the products.
    device.site.clear();
    expect(await prepare(request)).toMatchObject({ cachedCount: 7 });
    expect(device.listStored("quorvi-public-catalog-").sort()).toEqual(stored);
  });

  test("changes to the site's newer page when that one's files are there", async () => {
    vi.stubGlobal("location", new URL("https://la-esquina.quorvi.localhost/"));
    // Started again, because the worker must run at the storefront's address and the one from
    // `beforeEach` didn't.
    await device.start("aaaaaaaaaaaa");
    const openOffline = async () => {
      device.isOnline = false;
      const page = await device.open("/");
      device.isOnline = true;
      return page;
    };
    const openings = [];
    for (const page of ["old", "new"]) {
      device.page = page;
      openings.push(await device.open("/"), await openOffline());
    }
    await prepare({ routeUrls: ["/"] });
    // Opening the new page online doesn't replace the stored one: the fourth opening, offline,
    // still shows "old". Only after the preparation does it show "new".
    expect([...openings, await openOffline()]).toEqual(["old", "old", "new", "old", "new"]);
  });

  test("has its products also where the store's short name leads to it", async () => {
    const manifests = [SNAPSHOTS, `${SNAPSHOTS}-uid_1`].map((folder) => `${folder}/manifest.json`);
    // The pieces lie in the folder named by `catalogId`, also when the list was read under the
    // short name. Both lists lead to the same piece, which counts once: 2 + 1 = 3.
    const list = json({ catalogId: "la-esquina-uid_1", chunks: [{ index: 0 }] });
    const piece = `${SNAPSHOTS}-uid_1/chunks/products-000.json`;
    for (const [address, file] of [...manifests.map((one) => [one, list] as const), [piece, json({})] as const]) {
      device.site.set(address, file);
    }
    expect(await prepare({ snapshotUrls: manifests })).toMatchObject({ cachedCount: 3, totalCount: 3 });
    expect(device.listStored("quorvi-public-catalog-").sort()).toEqual([piece, ...manifests].sort());
  });

  test("has at most 1,000 pieces of its products", async () => {
    device.site.set(`${SNAPSHOTS}/manifest.json`, json({ chunks: Array(1_500).fill({}) }));
    // The list itself and 1,000 of the 1,500 pieces.
    expect(await prepare({ snapshotUrls: [`${SNAPSHOTS}/manifest.json`] })).toMatchObject({ totalCount: 1_001 });
  });

  // With 100 bytes used and photos of 100, a limit of 350 admits two: the third would make 300 +
  // 100 = 400. A required photo skips that check. A limit of 0 isn't valid and becomes the
  // default, while a quota of 250 lowers the default and leaves room for one photo, as the second
  // would make 300.
  test.each([
    { limit: "room for two", settings: { offlineMediaLimitBytes: 350 }, kept: ["/1.jpg", "/2.jpg"], limited: true },
    {
      limit: "room for two, of which the last product's must be there",
      settings: { offlineMediaLimitBytes: 350, requiredMediaUrls: ["/4.jpg"] },
      kept: ["/1.jpg", "/2.jpg", "/4.jpg"],
      limited: true,
    },
    {
      limit: "no limit",
      settings: { offlineMediaLimitBytes: 1, offlineMediaUnlimited: true },
      kept: photos,
      limited: false,
    },
    { limit: "the limit of 5 GB", settings: { offlineMediaLimitBytes: 0 }, kept: photos, limited: false },
    { limit: "a small device", settings: {}, quotaBytes: 250, kept: ["/1.jpg"], limited: true },
  ])("has photos on a device with $limit", async ({ settings, quotaBytes, kept, limited }) => {
    // Usage must start above 0, since the budget doesn't check for room at a usage of 0.
    limitStorage({ usedBytes: 100, quotaBytes });
    const request = { cacheProfile: "installed", mediaUrls: photos, ...settings };
    expect(await prepare(request)).toMatchObject({
      cachedMediaCount: kept.length,
      totalMediaCount: 4,
      skippedMediaCount: 4 - kept.length,
      limited,
    });
    expect(device.listStored(CATALOG)).toEqual(kept);
  });

  test("gives up its optional photos when the device has become full, and leaves them to who only looks in", async () => {
    const request = { cacheProfile: "installed", mediaUrls: photos, requiredMediaUrls: ["/3.jpg"] };
    await prepare(request);
    // The profile "browser" neither adds photos nor removes those kept earlier.
    await prepare({ ...request, cacheProfile: "browser" });
    expect(device.listStored(CATALOG)).toEqual(photos);
    // These 1,000 bytes reach the limit by themselves, so dropping the optional photos makes no
    // room to store them again.
    limitStorage({ usedBytes: 1_000 });
    expect(await prepare({ ...request, offlineMediaLimitBytes: 1_000 })).toMatchObject({ limited: true });
    expect(device.listStored(CATALOG)).toEqual(["/3.jpg"]);
  });
});
