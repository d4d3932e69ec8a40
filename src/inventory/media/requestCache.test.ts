/*
 * Checks that photos are kept in the browser's cache and that this cache stays within its limit. A
 * map takes the place of the cache and a mock that of the network, and both are reset before each
 * test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { loadPhoto, readCachedImageObjectUrl } from "./requestCache";

/** The part of a browser's cache that photos need. */
const stored = new Map<string, Response>();
const cache = {
  // A response's body can be read only once, so each reader gets a clone.
  match: async (address: string) => stored.get(address)?.clone(),
  put: async (address: string, response: Response) => void stored.set(address, response),
  keys: async () => [...stored.keys()],
  delete: async (address: string) => stored.delete(address),
};
const download = vi.fn<typeof fetch>();
beforeEach(() => {
  stored.clear();
  vi.stubGlobal("caches", { open: async () => cache });
  vi.stubGlobal(
    "fetch",
    download.mockReset().mockImplementation(async () => new Response("photo")),
  );
});

test("a photo is fetched once, and opens then without a network", async () => {
  const address = "https://files.test/bread.jpg";
  expect(await readCachedImageObjectUrl(address)).toBe("");
  // Both calls start before either ends, so they must share one download. Each photo has 5 bytes,
  // the length of the mocked body.
  const photos = await Promise.all([1, 2].map(() => loadPhoto(address)));
  expect(photos.map(({ size }) => size)).toEqual([5, 5]);
  expect(download).toHaveBeenCalledTimes(1);
  download.mockRejectedValue(new TypeError("Failed to fetch"));
  expect(await readCachedImageObjectUrl(address)).toMatch(/^blob:/);
  expect((await loadPhoto(address)).size).toBe(5);
  await expect(loadPhoto("https://files.test/milk.jpg")).rejects.toThrow("Failed to fetch");
});

test("of more than 160 photos the first ones go", async () => {
  for (let index = 0; index < 160; index++) stored.set(`https://files.test/${index}`, new Response("old"));
  await loadPhoto("https://files.test/new.jpg");
  // Old photos are removed without loadPhoto waiting for it, so the size is polled until it falls
  // from 161 to 160.
  await expect.poll(() => stored.size).toBe(160);
  expect([stored.has("https://files.test/0"), stored.has("https://files.test/new.jpg")]).toEqual([false, true]);
});
