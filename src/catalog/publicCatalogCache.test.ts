/*
 * Checks the device's copy of a catalog by saving it, moving the clock or damaging the stored
 * text, and reading it again. A failed read must also delete the entry, so several tests look into
 * localStorage directly. The tests share that storage, which is emptied after each one together
 * with the fake clock.
 */
import { afterEach, expect, test, vi } from "vitest";
import { readFastPublicCatalogCache, saveFastPublicCatalogCache } from "./publicCatalogCache";
import { toStorefrontCatalog } from "./snapshot/storefrontCatalog";

const catalog = toStorefrontCatalog({ catalogId: "luz-ana_s1", snapshotVersion: "v1" });
const KEY = "quorvi-public-catalog-fast:luz";
const HOUR_MS = 3_600_000;

afterEach(() => {
  localStorage.clear();
  vi.useRealTimers();
});

// Fresh lasts to 24 hours and usable to 7 days, which is 168 hours: 30 is stale, 8 * 24 = 192 is
// gone. At -1 the clock was set back, and a copy from the future is refused too. An undefined
// isStale stands for no result.
test.each([
  { hours: 23, isStale: false },
  { hours: 30, isStale: true },
  { hours: 8 * 24, isStale: undefined },
  { hours: -1, isStale: undefined },
])("a copy that is $hours hours old", ({ hours, isStale }) => {
  vi.useFakeTimers({ now: 100 * 24 * HOUR_MS });
  saveFastPublicCatalogCache(["luz", catalog.id], catalog);
  vi.setSystemTime(Date.now() + hours * HOUR_MS);
  for (const name of ["luz", catalog.id]) {
    expect(readFastPublicCatalogCache(name)).toEqual(
      isStale === undefined ? null : { catalog: { ...catalog, fastCache: true }, isStale },
    );
  }
  // The reads above delete an expired entry, so the key must be gone by now, while a stale one
  // stays.
  expect(localStorage.getItem(KEY) !== null).toBe(isStale !== undefined);
});

test("only a published catalog of a reasonable size is kept", () => {
  saveFastPublicCatalogCache(["luz"], { ...catalog, snapshotSource: "" });
  expect(localStorage.getItem(KEY)).toBeNull();
  saveFastPublicCatalogCache(["luz"], catalog);
  // The name alone has as many characters as the limit, so the JSON around it exceeds it. The copy
  // saved just before must go as well, or buyers would keep seeing the older state.
  saveFastPublicCatalogCache(["luz"], { ...catalog, storeName: "a".repeat(1_500_000) });
  expect(localStorage.getItem(KEY)).toBeNull();
  // The first text can't be parsed, the second has no schema version, and the third has the right
  // version but a catalog that is neither published nor blocked.
  for (const text of ["{", "{}", JSON.stringify({ schemaVersion: 2, cachedAt: Date.now(), catalog: {} })]) {
    localStorage.setItem(KEY, text);
    expect(readFastPublicCatalogCache("luz")).toBeNull();
    expect(localStorage.getItem(KEY)).toBeNull();
  }
});

test("a device that large catalogs have filled keeps the one that is looked at now", () => {
  saveFastPublicCatalogCache(["sol"], catalog);
  // Only the first write fails. The second attempt, after the other catalogs were deleted, reaches
  // the real storage.
  const write = vi.spyOn(Storage.prototype, "setItem").mockImplementationOnce(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  saveFastPublicCatalogCache(["luz"], catalog);
  write.mockRestore();
  expect([readFastPublicCatalogCache("sol"), readFastPublicCatalogCache("luz")?.catalog.id]).toEqual([
    null,
    catalog.id,
  ]);
});
