// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { beginSnapshotFile } from "./fetchSnapshotJson";
import { getSnapshotSourceType, loadPublicCatalogSnapshot, type SnapshotLoadOptions } from "./loadSnapshot";
import { buildCatalogSnapshotLoadRecord } from "./snapshotLoadRecord";

const VERSION = "2026-03-01T08:00:00.000Z";
const content = { schemaVersion: 1, snapshotVersion: VERSION, generatedAt: VERSION, catalogId: "sol" };
const catalog = { ...content, store: { name: "Sol" }, products: [] };
/**
 * The chunks have only an index, so their addresses are built from it, and the version that they
 * must have is the manifest's.
 */
const manifest = { ...content, store: { name: "Sol" }, counts: {}, chunks: [{ index: 0 }, { index: 1 }] };
const chunk = { ...content, products: [{ id: "p1", name: "Pan" }] };

/**
 * The files by their addresses. A number is the status of a failed answer, and "never" means that no answer comes.
 * Files that aren't listed don't exist.
 */
type Files = Record<string, object | string | number>;

/**
 * Serves both as the limit that load passes on and as the time by which serve moves the fake
 * clock, so one step is enough to end a silent request.
 */
const SILENCE_LIMIT_MS = 4_500;
const BASE = "/__quorvi/catalog-snapshots/sol/";

function serve(files: Files) {
  return vi.fn<typeof fetch>(async (url, init) => {
    const file = files[String(url).replace(BASE, "")] ?? 404;
    if (file === "never") {
      return new Promise((_, reject) => {
        init?.signal?.addEventListener("abort", () => reject(new Error("aborted")));
        // The listener must be there before the clock moves, or the abort would go unheard and the
        // promise would stay open. This needs fake timers, so a test with a "never" file has to
        // turn them on first.
        void vi.advanceTimersByTimeAsync(SILENCE_LIMIT_MS);
      });
    }
    if (typeof file === "number") return new Response("", { status: file });
    // A string is sent as it is, which allows text that isn't JSON, such as "<html>". The text
    // "null" does parse, so it gets past the JSON check and fails later.
    return new Response(typeof file === "string" ? file : JSON.stringify(file));
  });
}

/**
 * The options come last, so a test can replace the fetch made from the files. Then the first
 * argument has no effect.
 */
const load = (files: Files, options: SnapshotLoadOptions = {}) =>
  loadPublicCatalogSnapshot("sol", {
    basePath: "/__quorvi/catalog-snapshots",
    silenceLimitMs: SILENCE_LIMIT_MS,
    fetch: serve(files),
    ...options,
  });

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// Each load tries both forms. In the rows with only catalog.json, the manifest gets a 404 and the
// result of catalog.json is reported. In the rows with a manifest it is the other way round: its
// own failure is more telling than the 404 of catalog.json.
test.each<[string, Files, object]>([
  ["was never published", {}, { status: "missing", url: `${BASE}catalog.json`, httpStatus: 404 }],
  ["is a page instead of data", { "catalog.json": "<html>" }, { status: "invalid-json" }],
  ["meets a broken server", { "catalog.json": 500 }, { status: "http-error", httpStatus: 500 }],
  [
    "holds what nobody should read",
    { "catalog.json": { ...catalog, supplier: "Luis" } },
    { status: "invalid-snapshot" },
  ],
  ["holds nothing", { "catalog.json": "null" }, { status: "invalid-snapshot" }],
  [
    "holds a product that is none",
    { "catalog.json": { ...catalog, products: [null] } },
    { status: "invalid-snapshot" },
  ],
  ["doesn't come", { "catalog.json": "never" }, { status: "timeout" }],
  ["has a list of files that is none", { "manifest.json": catalog }, { status: "invalid-manifest" }],
  [
    "lacks some products",
    { "manifest.json": manifest, "chunks/products-000.json": chunk },
    { status: "chunk-missing", url: `${BASE}chunks/products-001.json`, manifestUrl: `${BASE}manifest.json` },
  ],
  [
    "waits for some products",
    { "manifest.json": manifest, "chunks/products-000.json": chunk, "chunks/products-001.json": "never" },
    { status: "timeout", url: `${BASE}chunks/products-001.json` },
  ],
])("a catalog that %s isn't shown, and says why", async (_, files, failure) => {
  vi.useFakeTimers();
  // With this callback the first chunk is read alone, before the second. Its false means that
  // nothing was shown, so the load doesn't wait for an idle page while the clock is fake.
  const onFirstProducts = () => false;
  expect(await load(files, { onFirstProducts })).toMatchObject({ ok: false, loadedFrom: "legacy", ...failure });
});

test("the other form is tried where the first is missing", async () => {
  // Both chunks carry the manifest's version, so no versioned file is requested. They hold the
  // same product, and finding it twice proves that both were read.
  const chunks = { "chunks/products-000.json": chunk, "chunks/products-001.json": { ...chunk, index: 1 } };
  expect(await load({ "manifest.json": manifest, ...chunks })).toMatchObject({
    ok: true,
    source: "snapshot",
    sourceType: "manifest",
    catalogJsonFallbackReason: "missing",
    catalog: { items: [{ name: "Pan" }, { name: "Pan" }] },
  });
  // An unknown schema version is reported as an issue, but doesn't block the catalog.
  const newer = { ...catalog, schemaVersion: 2 };
  expect(await load({ "catalog.json": newer }, { preferredSource: "manifest" })).toMatchObject({
    ok: true,
    sourceType: "catalog-json",
    manifestFallbackReason: "manifest-missing",
    issues: [{ path: "schemaVersion", severity: "medium" }],
  });
});

test("a page has drawn a large catalog's first products before it reads the others", async () => {
  // This mock only records the callback and doesn't run it, so the load stands still after the
  // first products until the test releases it.
  const pause = vi.fn<typeof requestIdleCallback>();
  vi.stubGlobal("requestIdleCallback", pause);
  const chunks = { "chunks/products-000.json": chunk, "chunks/products-001.json": { ...chunk, index: 1 } };
  const request = serve({ "manifest.json": manifest, ...chunks });
  const listRead = () => request.mock.calls.map(([address]) => String(address).split("/").at(-1));
  const onFirstProducts = vi.fn(() => true);
  const loading = load({}, { fetch: request, onFirstProducts });
  await vi.waitFor(() => expect(pause).toHaveBeenCalledOnce());
  expect([onFirstProducts.mock.calls.length, listRead()]).toEqual([
    1,
    ["catalog.json", "manifest.json", "products-000.json"],
  ]);
  // Later requests for idle time must run by themselves from here on. If this came after the
  // release, one of them could be held as well, and the load would never end.
  pause.mockImplementation((rest) => Number(setTimeout(rest)));
  pause.mock.lastCall?.[0]({ didTimeout: false, timeRemaining: () => 50 });
  expect(await loading).toMatchObject({ catalog: { items: [{ name: "Pan" }, { name: "Pan" }] } });
});

test("a large file on a slow line takes as long as it takes, and only silence ends it", async () => {
  vi.useFakeTimers();
  // The "é" takes two bytes, which arrive in separate parts. The name is only right if the decoder
  // keeps the first byte until the second one comes.
  const text = new TextEncoder().encode(JSON.stringify({ ...catalog, store: { name: "Café" } }));
  const sendSlowly =
    (silenceMs: number): typeof fetch =>
    async (_, init) => {
      // Each pull sends one byte, because slice reads the old value before it is raised: 0 to 1,
      // then 1 to 2.
      let sent = 0;
      const body = new ReadableStream<Uint8Array>({
        async pull(line) {
          // The silence comes before each byte. At 900 ms, two bytes already take 1,800 ms, more
          // than the limit of 1,000, yet no single silence reaches it. At 1,100 ms the first one
          // does.
          await vi.advanceTimersByTimeAsync(silenceMs);
          if (init?.signal?.aborted) line.error(new Error("aborted"));
          else if (sent === text.length) line.close();
          else line.enqueue(text.slice(sent, ++sent));
        },
      });
      return new Response(body);
    };
  const options = { silenceLimitMs: 1_000 };
  expect(await load({}, { ...options, fetch: sendSlowly(900) })).toMatchObject({ catalog: { storeName: "Café" } });
  expect(await load({}, { ...options, fetch: sendSlowly(1_100) })).toMatchObject({ status: "timeout" });
});

test("a file that was asked for early is taken over, but not by a page that knows of a newer one", async () => {
  const listProducts = async (options?: SnapshotLoadOptions) => {
    // The early request uses the global fetch, whose catalog is empty, while load has its own
    // fetch with one product. So the count tells which answer was used: 0 for the early one, 1 for
    // a new one.
    vi.stubGlobal("fetch", serve({ "catalog.json": catalog }));
    // The address must equal the one that load builds, since begun requests are found by their
    // address.
    beginSnapshotFile(`${BASE}catalog.json`);
    const found = await load({ "catalog.json": { ...catalog, products: chunk.products } }, options);
    return found.ok && found.catalog.items.length;
  };
  expect([await listProducts(), await listProducts({ cacheMode: "no-cache" })]).toEqual([0, 1]);
});

test("a store's own page asks its own address, and nothing without a catalog", async () => {
  vi.stubGlobal("location", new URL("https://sol.quorvi.localhost/pan"));
  const request = serve({ "catalog.json": catalog });
  // A blank id is turned down before anything is fetched. The single call that is expected at the
  // end covers this load too.
  expect(await loadPublicCatalogSnapshot(" ", { fetch: request })).toMatchObject({
    fallbackReason: "snapshots-disabled",
  });
  // "force" isn't a known cache mode, so the request falls back to "default".
  await loadPublicCatalogSnapshot("sol", { fetch: request, cacheMode: "force" });
  expect(request.mock.calls).toEqual([[`${BASE}catalog.json`, expect.objectContaining({ cache: "default" })]]);
});

// A form that is named wins over the chunk count. Without a name, a positive count or a manifest
// address means a manifest, and a count of 0 doesn't.
test.each([
  [{ snapshotSourceType: "catalog-json", chunkCount: 3 }, "catalog-json"],
  [{ chunkCount: 3 }, "manifest"],
  [{ manifestUrl: "https://a.co/manifest.json" }, "manifest"],
  [{ chunkCount: 0 }, "catalog-json"],
  [null, "catalog-json"],
])("the form of %j is %s", (record, type) => expect(getSnapshotSourceType(record)).toBe(type));

test.each([
  [{ loadedFrom: "snapshot", fallbackReason: "" }, ["snapshot", "Snapshot JSON", "Sin detalle"]],
  [{ fallbackReason: "missing" }, ["legacy", "Fallback Firestore legacy", "Snapshot no publicado"]],
  [{ loadedFrom: "fast-cache", fallbackReason: " chunk-missing " }, ["legacy", "Desconocido", "chunk-missing"]],
])("support reads of %j", (source, [loadedFrom, sourceLabel, fallbackReasonLabel]) => {
  // The query must not get into the record, since it can hold a pin, and a negative duration
  // becomes 0.
  const record = buildCatalogSnapshotLoadRecord({ ...source, route: "/catalogo/sol?pin=1234", durationMs: -3.2 });
  expect(record).toMatchObject({ loadedFrom, sourceLabel, fallbackReasonLabel, route: "/catalogo/sol", durationMs: 0 });
});
