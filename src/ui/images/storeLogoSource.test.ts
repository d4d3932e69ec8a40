/*
 * Checks where a store's logo is looked for and which place supplies it. Storage, fetch, image
 * loading and object URLs are all replaced, so a test sets when each place answers and then reads
 * from the recorded calls what was requested and what was released.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadStoreMediaObjectUrl } from "../../core/backend/storeMedia";
import { listStoreLogoSources, resolveStoreLogoSource } from "./storeLogoSource";

vi.mock("../../core/backend/storeMedia", () => ({ loadStoreMediaObjectUrl: vi.fn() }));

const revokeObjectURL = vi.fn();
const fetchImage = vi.fn<(address: string) => Promise<Response>>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", fetchImage);
  vi.stubGlobal("Image", FakeImage);
  Object.assign(URL, { createObjectURL: () => "blob:remote", revokeObjectURL });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // The mocks are shared by the tests here; without this, calls and answers from one would show up
  // in the next.
  vi.resetAllMocks();
});

/** Shows every picture, except a broken one. */
class FakeImage {
  naturalWidth = 8;
  naturalHeight = 8;
  onload = () => {};
  onerror = () => {};
  set src(address: string) {
    // The answer comes after the assignment has returned, so handlers that are set later than the
    // address are still called.
    setTimeout(() => (address.includes("broken") ? this.onerror() : this.onload()), 1);
  }
}

const WEB = "https://quorvi.test/logo.png";
const INLINE = "data:image/png;base64,AAAA";
const after = <Value>(delayMs: number, value: Value) =>
  new Promise<Value>((resolve) => setTimeout(() => resolve(value), delayMs));

// The same address in both fields is listed once. An older web logo drops to priority 2 when the
// asset has a web address of its own, and the capital letters in its scheme don't matter.
test.each([
  { store: {}, sources: [] },
  { store: { customLogo: ` ${INLINE} ` }, sources: [["direct", INLINE, 0]] },
  { store: { customLogo: WEB }, sources: [["remote", WEB, 1]] },
  { store: { customLogo: WEB, customLogoAsset: { url: WEB } }, sources: [["remote", WEB, 1]] },
  {
    store: { customLogo: "HTTP://quorvi.test/old.png", customLogoAsset: { path: "storeMedia/a", url: WEB } },
    sources: [
      ["storage", "storeMedia/a", 1],
      ["remote", WEB, 1],
      ["remote", "HTTP://quorvi.test/old.png", 2],
    ],
  },
])("the logo of $store is looked for in $sources", ({ store, sources }) => {
  expect(listStoreLogoSources(store).map(({ type, value, priority }) => [type, value, priority])).toEqual(sources);
});

test("a logo in the record itself needs no network, and a broken one there gives way to the next", async () => {
  const stored = { customLogo: INLINE, customLogoAsset: { path: "storeMedia/a" } };
  expect(await settle(resolveStoreLogoSource(stored))).toEqual({ src: INLINE, revokeOnClose: false });
  expect(loadStoreMediaObjectUrl).not.toHaveBeenCalled();

  vi.mocked(loadStoreMediaObjectUrl).mockResolvedValue("blob:stored");
  // It still counts as direct by its beginning, but fails to load, so the stored file is tried
  // next.
  const broken = { ...stored, customLogo: "data:image/png,broken" };
  expect(await settle(resolveStoreLogoSource(broken))).toEqual({ src: "blob:stored", revokeOnClose: true });
});

test("the first place that answers gives the logo, and what comes later is released", async () => {
  vi.mocked(loadStoreMediaObjectUrl).mockImplementation(() => after(400, "blob:stored"));
  fetchImage.mockImplementation(() => after(100, new Response("x")));
  // The two asset places share priority 1 and start together, while the old address waits 250 ms.
  // The fetched picture is there shortly after 100 ms, which cancels that wait: the old address is
  // never fetched. The stored one arrives after 400 ms and is released.
  const store = { customLogo: "https://quorvi.test/old.png", customLogoAsset: { path: "storeMedia/a", url: WEB } };
  expect(await settle(resolveStoreLogoSource(store))).toEqual({ src: "blob:remote", revokeOnClose: true });
  expect(fetchImage.mock.calls.map(([address]) => address)).toEqual([WEB]);
  expect(revokeObjectURL.mock.calls).toEqual([["blob:stored"]]);
});

// The first answer misses the limit of 6,000 ms and is released on arrival, the second is released
// once it fails to load, and the third leaves nothing to release.
test.each([
  ["answers too late", () => after(6_100, "blob:stored"), [["blob:stored"]]],
  ["holds no picture", () => after(1, "blob:broken"), [["blob:broken"]]],
  ["is unreachable", () => after(1, ""), []],
])("a store has no logo to show when its only place %s", async (_, load, released) => {
  vi.mocked(loadStoreMediaObjectUrl).mockImplementation(load);
  expect(await settle(resolveStoreLogoSource({ customLogoAsset: { path: "storeMedia/a" } }))).toBeNull();
  expect(revokeObjectURL.mock.calls).toEqual(released);
});

async function settle<Result>(result: Promise<Result>): Promise<Result> {
  // The timers have to run before the result is awaited, since it depends on them.
  await vi.runAllTimersAsync();
  return result;
}
