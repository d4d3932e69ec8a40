/*
 * Checks where photos are placed in cloud storage, how uploads behave on a bad line, and how a
 * data URL becomes a file. The upload tests replace the cloud with scripted functions or a mocked
 * file service. Fake timers let pauses pass at once, so these tests go back to real timers at
 * their end.
 */
import { expect, test, vi } from "vitest";
import * as storeMedia from "../../core/backend/storeMedia";
import { buildInventoryMediaPath, uploadOrReuseStorageObject } from "./mediaFiles";
import { decodeInventoryDataUrl, uploadInventoryDataImage } from "./uploadPhoto";

// Characters that don't fit a path become hyphens, including the slash in "a b/c.png", which would
// otherwise open another folder. A product id of which nothing usable remains, such as "¿?",
// becomes "product".
test.each([
  [{ productId: "Camisa Niño 2", fileName: "a b/c.png" }, "s1/products/Camisa-Nino-2/component/Salsa-BBQ/a-b-c.png"],
  [{ productId: "¿?", fileName: "1.jpg" }, "s1/products/product/component/Salsa-BBQ/1.jpg"],
])("%j lies in %s", (file, path) => {
  const place = { storeId: "s1", scope: "component", ownerId: "Salsa BBQ" } as const;
  expect(buildInventoryMediaPath({ ...place, ...file })).toBe(`inventoryMedia/${path}`);
});

/**
 * The first code leads to another attempt, the second makes a lookup answer with an empty text,
 * and the third ends the upload at once.
 */
const lost = { code: "storage/retry-limit-exceeded" };
const missing = { code: "storage/object-not-found" };
const refused = { code: "storage/unauthorized" };
test.each([
  { what: "arrives at once", uploads: [null], lookups: [null], sent: 1 },
  { what: "arrived although its answer was lost", uploads: [lost], lookups: [null], sent: 1 },
  { what: "got lost", uploads: [new TypeError("Failed to fetch"), null], lookups: [missing, null], sent: 2 },
  { what: "is refused", uploads: [refused], lookups: [], sent: 1, error: refused },
  { what: "never gets through", uploads: [lost, lost, lost], lookups: [missing, missing], sent: 3, error: lost },
])("a photo that $what is sent $sent times", async ({ uploads, lookups, sent, error }) => {
  vi.useFakeTimers();
  // Builds an operation that uses up one outcome per call: null succeeds, anything else is thrown,
  // and an empty list succeeds too. In "got lost", the first upload fails, the lookup finds
  // nothing, the second upload passes and the last lookup gives the address.
  const follow = (outcomes: (object | null)[], result: string) =>
    vi.fn(async () => {
      const failure = outcomes.shift();
      if (failure) throw failure;
      return result;
    });
  const upload = follow([...uploads], "stored");
  const stored = uploadOrReuseStorageObject({ upload, findAddress: follow([...lookups], "https://photo") });
  // A failure is turned into a value before the timers run, or it would count as an unhandled
  // rejection until it is awaited.
  const outcome = stored.catch((failure) => failure);
  await vi.runAllTimersAsync();
  expect(await outcome).toEqual(error ?? "https://photo");
  expect(upload).toHaveBeenCalledTimes(sent);
  vi.useRealTimers();
});

test("a photo that takes minutes on a weak signal arrives, and isn't begun anew", async () => {
  vi.useFakeTimers();
  const uploadBytes = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 5 * 60_000)));
  // The storage object can be empty, since the fake ref ignores what it is given.
  const service = [{}, { ref: () => ({}), uploadBytes, getDownloadURL: async () => "https://photo" }];
  const loading = vi.spyOn(storeMedia, "loadFileService").mockResolvedValue(service as never);
  const place = { productId: "lapiz", scope: "product", ownerId: "main", index: 0 } as const;
  const owner = { storeId: "s1", accountOwnerUid: "ana", profileInviteSessionId: "" };
  const stored = uploadInventoryDataImage(`data:image/png;base64,${btoa("photo")}`, place, owner);
  const outcome = stored.catch((failure) => failure);
  await vi.runAllTimersAsync();
  expect(await outcome).toMatchObject({ url: "https://photo" });
  expect(uploadBytes).toHaveBeenCalledOnce();
  loading.mockRestore();
  vi.useRealTimers();
});

test("a photo is stored as it was chosen, or not at all where it can't be made light enough", async () => {
  // The type is expected in its standard form, though the data URL spells it "image/JPG".
  const photo = `data:image/JPG;base64,${btoa("x".repeat(4 * 1_048_576))}`;
  expect(await decodeInventoryDataUrl(photo)).toMatchObject({ size: 4 * 1_048_576, type: "image/jpeg" });
  await expect(decodeInventoryDataUrl(photo, 300_000)).rejects.toThrow("inventory-media-image-too-large");
  await expect(decodeInventoryDataUrl("data:image/png;base64,%%")).rejects.toThrow("inventory-media-invalid-data-url");
});
