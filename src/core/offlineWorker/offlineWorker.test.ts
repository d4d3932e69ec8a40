/*
 * Runs the offline worker on a simulated device and checks what it answers and what it leaves in
 * the caches. A test publishes files in `device.site`, sends requests through `ask`, `open` or
 * `tell`, and then reads the answer, the stored addresses or the fetches made. Going offline, or
 * changing the published file, shows whether an answer came from the device or the network. Each
 * test gets a new device with a started worker, and tests for a store's host start it again after
 * changing the location.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { OfflineDevice } from "./testing/offlineDevice";

/**
 * Only the beginnings of cache names. The rest carries a build or a version, so a new one doesn't
 * break these tests.
 */
const SHELL = "quorvi-shell-";
const CATALOG = "quorvi-public-catalog-data-";
const PHOTOS = "quorvi-public-catalog-media-";
const file = (text: string, type = "text/javascript") => new Response(text, { headers: { "Content-Type": type } });
/**
 * `IS_STOREFRONT_ORIGIN` is worked out once, when its module loads. Call this before
 * `device.start`, or the worker still takes itself for the application's host.
 */
const atStore = () => vi.stubGlobal("location", new URL("https://la-esquina.quorvi.localhost/"));

let device: OfflineDevice;
beforeEach(async () => {
  device = new OfflineDevice();
  // Starting stores nothing by itself: tests below expect empty caches until something is asked
  // for.
  await device.start("aaaaaaaaaaaa");
});
afterEach(() => {
  vi.useRealTimers();
  // A stubbed location would otherwise make the next test run on the store's host.
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

const page = { mode: "navigate" };
/**
 * The address of a photo doesn't tell that it belongs to a catalog, so the request also names the
 * page it comes from.
 */
const image = { destination: "image", referrer: "/catalogo/la-esquina" };

// `as` is the address a file is stored under where that differs from the one asked for.
// `/tienda/la-esquina?mesa=4` is kept as `/tienda/la-esquina`, so every view of a catalog shares
// one copy.
test.each([
  { address: "/assets/Sale-1.js", keeps: SHELL },
  { address: "/assets/reader-1.wasm", keeps: SHELL },
  { address: "/icons/whatsapp-round.png", keeps: SHELL },
  {
    address: "/quorvi-public-startup.js?v=other",
    asked: { referrer: "/catalogo/la-esquina" },
    keeps: SHELL,
    as: "/quorvi-public-startup.js?v=2026-09-03-stable-v1",
  },
  { address: "/ocr/tesseract/v7.0.0/worker.min.js", keeps: "quorvi-invoice-ocr-" },
  { address: "/photo.png", asked: image, keeps: PHOTOS },
  { address: "/tienda/la-esquina?mesa=4", asked: page, keeps: CATALOG, as: "/tienda/la-esquina" },
  { address: "/__quorvi/catalog-snapshots/la-esquina/catalog.json", isStore: true, keeps: CATALOG },
  { address: "/manifest.catalog.webmanifest", isStore: true, keeps: CATALOG },
  { address: "/assets/Catalog-1.js", isStore: true, keeps: CATALOG },
  { address: "/?producto=pan", asked: page, isStore: true, keeps: CATALOG, as: "/" },
  { address: "/favicon.ico", asked: { destination: "image" }, isStore: true, keeps: PHOTOS },
])("$address is kept in $keeps…", async ({ address, asked, isStore, keeps, as = address }) => {
  if (isStore) atStore();
  await device.start("aaaaaaaaaaaa");
  device.site.set(address, () => file("first"));
  expect(await (await device.ask(address, asked))?.text()).toBe("first");
  // Compares the whole list, so a second copy under the full address would fail too.
  expect(device.listStored(keeps)).toEqual([as]);
  device.isOnline = false;
  expect(await (await device.ask(address, asked))?.text()).toBe("first");
});

test.each([
  { address: "/api", asked: { method: "POST" }, goes: "by itself" },
  { address: "https://example.com/script.js", goes: "by itself" },
  { address: "/live-updates/latest.json", goes: "by itself" },
  { address: "/downloads/android-apk.json", goes: "by itself" },
  { address: "/login-version.json?check=1", goes: "past every cache" },
  { address: "/__/auth/handler", asked: page, goes: "past every cache" },
])("$address goes to the network $goes, and leaves nothing", async ({ address, asked, goes }) => {
  device.site.set(address, () => file("live"));
  const answer = await device.ask(address, asked);
  // No answer means that the worker left the request to the browser. Then it must not have fetched
  // anything either, which the next check covers with an empty list.
  expect(answer === undefined).toBe(goes === "by itself");
  expect(device.fetch.mock.calls.map(([, options]) => options?.cache)).toEqual(answer ? ["no-store"] : []);
  expect(device.listStored("quorvi-")).toEqual([]);
});

test("where a file is missing, the site's page never takes its place", async () => {
  const manifest = "/manifest.webmanifest";
  device.site.set(manifest, () => file("{}", "application/json"));
  await device.ask(manifest);
  device.site.clear();
  await device.ask("/assets/Sale-1.js");
  // The manifest is stored by now, so what the emptied site answers must neither replace nor
  // remove it.
  await device.ask(manifest);
  expect(device.listStored("quorvi-")).toEqual([manifest]);
  expect(await (await device.ask(manifest))?.text()).toBe("{}");
});

test("a file that the browser remembers as missing is fetched once the site has it again", async () => {
  const address = "/assets/Sale-1.js";
  device.site.set(address, () => file("back"));
  // Only the first fetch gets this 404; the next one reaches the published file.
  device.fetch.mockResolvedValueOnce(new Response("", { status: 404 }));
  expect(await (await device.ask(address))?.text()).toBe("back");
  // "reload" passes over the browser's own HTTP cache and renews it, so a remembered 404 can't
  // come back.
  expect(device.fetch.mock.calls.at(-1)?.[1]).toEqual({ cache: "reload" });
});

test("a stored asset is never asked for again, another file is renewed for the next time", async () => {
  const [asset, icon] = ["/assets/Sale-1.js", "/favicon.ico"];
  const read = async () => [await (await device.ask(asset))?.text(), await (await device.ask(icon))?.text()];
  for (const address of [asset, icon]) device.site.set(address, () => file("first"));
  await read();
  for (const address of [asset, icon]) device.site.set(address, () => file("second"));
  // The icon's renewal happens behind this second round, so "second" shows only in the third.
  expect(await read()).toEqual(["first", "first"]);
  expect(await read()).toEqual(["first", "second"]);
  expect(device.fetched.filter((address) => address === asset)).toHaveLength(1);
});

test.each([
  { network: "answers", answer: async () => file("fresh", "text/html"), opens: "fresh" },
  { network: "has a broken server", answer: async () => new Response("", { status: 503 }), opens: "stored" },
  { network: "doesn't answer in time", answer: () => new Promise<Response>(() => {}), opens: "stored" },
])("where the network $network, the $opens catalog opens", async ({ answer, opens }) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const address = "/catalogo/la-esquina";
  device.site.set(address, () => file("stored", "text/html"));
  await device.open(address);
  device.site.set(address, answer);
  // A fetch that never answers ends only through its abort signal, as a real one does. Without
  // this the third case would hang.
  device.fetch.mockImplementationOnce((_, options) => {
    const aborted = new Promise<Response>((_, reject) => {
      options?.signal?.addEventListener("abort", () => reject(new Error("aborted")));
    });
    return Promise.race([answer(), aborted]);
  });
  // The query isn't part of the stored key, so this view finds the page stored without it.
  const opened = device.open(`${address}?carrito=1`);
  await vi.advanceTimersByTimeAsync(8_000);
  expect(await opened).toBe(opens);
});

// The time limit lies between the two delays. A "no-cache" request skips it and gets the stored
// products only if the fetch fails.
test.each([
  { news: "in time", delayMs: 1_000, shown: "new", next: "new" },
  { news: "too late", delayMs: 2_000, shown: "old", next: "new" },
  {
    news: "late to a page that knows of them",
    delayMs: 2_000,
    asked: { cache: "no-cache" },
    shown: "new",
    next: "new",
  },
])("a catalog's products that come $news are shown $shown, and stay", async ({ delayMs, asked, shown, next }) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  atStore();
  await device.start("aaaaaaaaaaaa");
  const address = "/__quorvi/catalog-snapshots/la-esquina/catalog.json";
  device.site.set(address, () => file("old"));
  await device.ask(address);
  device.site.set(address, () => new Promise((resolve) => setTimeout(() => resolve(file("new")), delayMs)));
  const answer = device.ask(address, asked);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await (await answer)?.text()).toBe(shown);
  // Offline, the answer can only be the stored copy. It is "new" even after a late arrival,
  // because the fetch goes on and is stored after the old products were shown.
  device.isOnline = false;
  expect(await (await device.ask(address))?.text()).toBe(next);
});

describe("a page", () => {
  test("learns which worker is in charge", async () => {
    expect(await device.tell({ type: "GET_VERSION" })).toEqual([
      {
        type: "QUORVI_SW_VERSION",
        version: "quorvi-sw-build-aaaaaaaaaaaa",
        cacheName: "quorvi-shell-quorvi-sw-build-aaaaaaaaaaaa",
      },
    ]);
  });

  test("learns which files for reading invoices the site really has", async () => {
    const prepare = async () => (await device.tell({ type: "PREPARE_INVOICE_OCR_OFFLINE" }))[0];
    const type = "QUORVI_INVOICE_OCR_OFFLINE_READY";
    // Each file is fetched on its own and failures are only counted, so an empty site gives 0 of 5
    // instead of an error.
    expect(await prepare()).toEqual({ type, ready: false, cachedCount: 0, totalCount: 5 });
    const cores = ["", "-simd", "-relaxedsimd"].map((kind) => `tesseract-core${kind}-lstm.wasm.js`);
    for (const name of ["worker.min.js", "spa.traineddata.gz", ...cores]) {
      device.site.set(`/ocr/tesseract/v7.0.0/${name}`, () => file(name));
    }
    expect(await prepare()).toEqual({ type, ready: true, cachedCount: 5, totalCount: 5 });
    device.isOnline = false;
    // Stored files count without being fetched again, so the device stays ready offline.
    expect(await prepare()).toMatchObject({ ready: true });
  });
});
