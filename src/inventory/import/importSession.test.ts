/*
 * Checks the memory of an import that goes on batch by batch: which address is read, what the
 * browser stores, how far the reading has come and which products were offered before. Saving
 * cleans a session's ids, address and numbers; loading refuses one that belongs to another store
 * or owner or has grown old. A finished batch moves the session on and adds to the keys of seen
 * products, by which later batches are filtered.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeImportUrl, sanitizeSessionUrl } from "./importAddress";
import type { CatalogImportReviewItem } from "./importResult";
import {
  type CatalogImportSession,
  catalogImportSessionKey,
  createCatalogImportSession,
  findNextBatchUrl,
  loadCatalogImportSession,
  markImportBatchProcessed,
  sanitizeImportId,
  saveCatalogImportSession,
  snapImportBatchSize,
  summarizeImportSession,
} from "./importSession";
import { filterUnseenProducts, importSeenKey } from "./seenProducts";

beforeEach(() => localStorage.clear());

const product = (fields: Partial<CatalogImportReviewItem>) => fields as CatalogImportReviewItem;
const create = (fields: Partial<CatalogImportSession> = {}): CatalogImportSession => ({
  ...createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url: "https://mitienda.co/menu" }),
  ...fields,
});

test.each([
  { typed: " mitienda.co/menu#platos ", url: "https://mitienda.co/menu" },
  { typed: "//mitienda.co", url: "https://mitienda.co/" },
  { typed: "HTTP://mitienda.co", url: "http://mitienda.co/" },
  { typed: "mitienda.co:8443/menu", url: "https://mitienda.co:8443/menu" },
  { typed: "mitienda.co:8443", url: "https://mitienda.co:8443/" },
  { typed: "mitienda.co:8443@otra.co", url: "" },
  { typed: "ftp://mitienda.co", url: "" },
  { typed: "https://ana@mitienda.co", url: "" },
  { typed: "javascript:alert(1)", url: "" },
  { typed: "mi tienda", url: "" },
  { typed: "", url: "" },
])("'$typed' leads to '$url'", ({ typed, url }) => {
  expect(normalizeImportUrl(typed)).toBe(url);
});

test("a stored address holds nothing that could be a credential", () => {
  // `postcode` is harmless but goes too, so an address can lose a part that it needs.
  const address = "https://mitienda.co/?page=2&access_token=x&postcode=7&API-Key=y&authUser=z#a";
  expect(sanitizeSessionUrl(address)).toBe("https://mitienda.co/?page=2");
  expect(sanitizeSessionUrl("mitienda")).toBe("");
});

test("an address that lost something on the way is asked for again", () => {
  const whole = saveCatalogImportSession(create());
  expect(whole && findNextBatchUrl(whole, "")).toBe("https://mitienda.co/menu");

  const url = "https://mitienda.co/?shopcode=7";
  const cut = saveCatalogImportSession(createCatalogImportSession({ storeId: "s1", ownerUid: "ana", url }));
  // The second call gets the address that the first one has left.
  const stored = cut && saveCatalogImportSession(cut);
  if (!stored) throw new Error("Nothing was stored.");
  // The second save finds nothing more to cut, yet the loss has to stay on record, or the
  // shortened address would pass for the whole one.
  expect(stored.url).toBe("https://mitienda.co/");
  expect(["", "mitienda.co", "otra.co/?shopcode=7"].map((typed) => findNextBatchUrl(stored, typed))).toEqual([
    "",
    "",
    "",
  ]);
  expect(findNextBatchUrl(stored, "mitienda.co?shopcode=7")).toBe(url);
});

// 150 and 250 lie halfway between two sizes, and both go to 200, which also stands in for what is
// no number.
test.each([
  [100, 100],
  [120, 100],
  [150, 200],
  [250, 200],
  [260, 300],
  [9_999, 300],
  [undefined, 200],
  ["many", 200],
])("a batch of %s becomes one of %s", (size, snapped) => {
  expect(snapImportBatchSize(size)).toBe(snapped);
});

// A reference comes before a barcode. The source key keeps its case, while the other keys are
// lowered, and a negative price counts as 0.
test.each([
  { fields: { sourceKey: " a  B " }, key: "source:a B" },
  { fields: { reference: "REF-1", barcode: "7" }, key: "sku:ref-1" },
  { fields: { barcode: "7A" }, key: "barcode:7a" },
  { fields: { url: "https://a.co/X" }, key: "url:https://a.co/x" },
  { fields: { name: "Café  Especial", price: -5 }, key: "product:cafe especial:0" },
])("a product is known again by $key", ({ fields, key }) => {
  expect(importSeenKey(product(fields))).toBe(key);
});

test("no product is offered twice, neither in a batch nor in the next", () => {
  const products = ["a", "A", "b", "a"].map((sourceKey) => product({ sourceKey }));
  // The last "a" repeats the first, and "b" was seen before, under a key that matches once
  // trimmed. "A" stays, since case counts in source keys.
  expect(filterUnseenProducts(products, [" source:b ", ""]).map(({ sourceKey }) => sourceKey)).toEqual(["a", "A"]);
});

test.each([
  { change: { version: 2 }, isKept: false },
  { change: { storeId: "s2" }, isKept: false },
  { change: { ownerUid: "eva" }, isKept: false },
  { change: { updatedAt: "yesterday" }, isKept: false },
  { change: { updatedAt: new Date(Date.now() - 8 * 86_400_000).toISOString() }, isKept: false },
  { change: { updatedAt: new Date(Date.now() - 6 * 86_400_000).toISOString() }, isKept: true },
])("a stored session with $change is there: $isKept", ({ change, isKept }) => {
  const key = catalogImportSessionKey("s1");
  localStorage.setItem(key, JSON.stringify({ ...create(), ...change }));
  expect(loadCatalogImportSession("s1", "ana") !== null).toBe(isKept);
  // Loading also deletes what it refuses, so the storage has to be looked at after the load.
  expect(localStorage.getItem(key) !== null).toBe(isKept);
});

test("a session comes back as it was saved, under an id that leads nowhere else", () => {
  const saved = saveCatalogImportSession(create({ storeId: "s/1 ñ", batchSize: 260 as 300, cursorOffset: -4 }));
  expect(saved).toMatchObject({ storeId: "s1", batchSize: 300, cursorOffset: 0 });
  // The id is cleaned before it names the storage key, so a load under `s1` finds the session.
  expect(loadCatalogImportSession("s1", "ana")).toEqual(saved);
  expect(sanitizeImportId("x".repeat(200))).toHaveLength(90);
  expect(saveCatalogImportSession(create({ storeId: "" }))).toBeNull();
  localStorage.setItem(catalogImportSessionKey("s1"), "{");
  expect(loadCatalogImportSession("s1")).toBeNull();
});

test("where there is no room for all that was seen, the oldest go", () => {
  const store = vi.spyOn(Object.getPrototypeOf(localStorage), "setItem").mockImplementation(function (
    this: Storage,
    ...[, value]: unknown[]
  ) {
    if (String(value).length > 2_000) throw new DOMException("", "QuotaExceededError");
  });
  // As JSON, these keys alone take about 5,000 characters, well over the 2,000 that fit.
  const seenKeys = Array.from({ length: 400 }, (_, index) => `source:${index}`);
  const saved = saveCatalogImportSession(create({ seenKeys }));
  expect(saved?.seenKeys.length).toBeGreaterThan(50);
  // The newest keys stand at the end, so the list has to be cut from the front.
  expect(saved?.seenKeys.at(-1)).toBe("source:399");
  store.mockImplementation(() => {
    throw new DOMException("", "SecurityError");
  });
  expect(saveCatalogImportSession(create())).toBeNull();
  store.mockRestore();
});

// An offset of 0 counts as given, so `processed` does not replace it, and the totals keep their 50
// and 80. Without an offset, `processed` moves the cursor to 100 and lifts the found count from 80
// to 100.
test.each([
  { pagination: { nextOffset: 0, processed: 100 }, after: { cursorOffset: 0, processedCount: 50, foundCount: 80 } },
  { pagination: { processed: 100 }, after: { cursorOffset: 100, processedCount: 100, foundCount: 100 } },
  { pagination: undefined, after: { cursorOffset: 50, hasMore: false, status: "completed" } },
  {
    pagination: { nextOffset: 100, totalFound: 900, foundCountExact: true, hasMore: true },
    after: { foundCount: 900, foundCountExact: true, hasMore: true, status: "ready" },
  },
])("after a batch of $pagination the session is at $after", ({ pagination, after }) => {
  const before = create({ cursorOffset: 50, processedCount: 50, foundCount: 80, activeJobId: "a", resultJobId: "b" });
  const marked = markImportBatchProcessed(before, [product({ sourceKey: "x" })], pagination, "job/1");
  expect(marked).toMatchObject({
    ...after,
    seenKeys: ["source:x"],
    activeJobId: "",
    resultJobId: "",
    lastJobId: "job1",
  });
});

test("people read how far they are", () => {
  // 1,250 - 200 leaves 1,050. Where the found count is a lower bound, so is the rest.
  const session = create({ foundCount: 1_250, processedCount: 200, foundCountExact: true });
  expect(summarizeImportSession(session)).toMatchObject({ remaining: 1_050, exact: true, hasMore: true });
  expect(summarizeImportSession(session).text).toBe("1.250 encontrados, 200 procesados, 1.050 por procesar.");
  expect(summarizeImportSession({ ...session, foundCountExact: false }).text).toBe(
    "Al menos 1.250 encontrados, 200 procesados, al menos 1.050 por procesar.",
  );
});
