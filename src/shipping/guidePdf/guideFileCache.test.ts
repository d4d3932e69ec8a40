/*
 * Checks the store of guide files against a database held in memory by fake-indexeddb, with the
 * clock under the tests' control. The tests share that database and the module's memory map, so
 * each one ends by pruning to zero entries. Results are read back through the module's own
 * functions.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  buildGuideImageCacheKey,
  forgetGuideImages,
  pruneGuideImageCache,
  readGuideFile,
  writeGuideFile,
} from "./guideFileCache";

const WEEK_MS = 604_800_000;
const image = (bytes: number) => new Blob([new Uint8Array(bytes)], { type: "image/png" });

beforeEach(() => {
  // Only Date is faked, so timers and the database keep running.
  vi.useFakeTimers({ toFake: ["Date"], now: 1_000 });
});
afterEach(async () => {
  vi.useRealTimers();
  // The stub has to go before pruning, which needs the real database.
  vi.unstubAllGlobals();
  await pruneGuideImageCache({ maxEntries: 0 });
});

test("a picture is kept for a week", async () => {
  await writeGuideFile("a", "image/png", image(5));
  vi.setSystemTime(1_000 + WEEK_MS - 1);
  expect((await readGuideFile("a", "image/png"))?.size).toBe(5);
  vi.setSystemTime(1_000 + WEEK_MS);
  expect(await readGuideFile("a", "image/png")).toBeNull();
  // Turning the clock back shows that the expired read deleted the entry.
  vi.setSystemTime(1_000);
  expect(await readGuideFile("a", "image/png")).toBeNull();
});

test.each([
  { text: "an empty file", blob: image(0), type: "image/png" },
  { text: "a web page that calls itself a PDF", blob: new Blob(["<html>"], { type: "application/pdf" }) },
  { text: "a picture in place of a PDF", blob: image(5) },
])("$text isn't kept", async ({ blob, type = "application/pdf" }) => {
  const mimeType = type as "image/png";
  await writeGuideFile("a", mimeType, blob);
  expect(await readGuideFile("a", mimeType)).toBeNull();
});

test.each([
  { browser: "a browser", database: indexedDB },
  { browser: "a browser without databases", database: undefined },
])("$browser forgets the guides of one store, and keeps the others", async ({ database }) => {
  vi.stubGlobal("indexedDB", database);
  // Only the store differs, so the key's store part alone decides what is forgotten.
  const keys = ["s1", "s2"].map((storeId) => buildGuideImageCacheKey(storeId, { id: "o1", guideNumber: "777" }));
  for (const key of keys) await writeGuideFile(key, "image/png", image(5));
  // Without a database this rejects, but only after the memory was emptied.
  await forgetGuideImages("s1").catch(() => {});
  const kept = await Promise.all(keys.map((key) => readGuideFile(key, "image/png")));
  expect(kept.map((file) => file?.size)).toEqual([undefined, 5]);
});

test("the oldest go first, and smaller ones may stay for which there is room", async () => {
  for (const [index, bytes] of [2, 30, 10, 20].entries()) {
    vi.setSystemTime(1_000 + index);
    await writeGuideFile(`p${index}`, "image/png", image(bytes));
  }
  // From the newest: 20 + 10 fit, 30 more would make 60, and 2 still fit, making 32.
  expect(await pruneGuideImageCache({ maxBytes: 35 })).toEqual({ removed: 1, kept: 3, bytes: 32 });
  expect(await readGuideFile("p1", "image/png")).toBeNull();
  expect(await pruneGuideImageCache({ maxEntries: 2 })).toEqual({ removed: 1, kept: 2, bytes: 30 });
  expect(await readGuideFile("p0", "image/png")).toBeNull();
});
