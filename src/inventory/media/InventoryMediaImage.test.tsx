/*
 * Checks which picture InventoryMediaImage shows as copies on the device are found or missing,
 * pictures fail to load and the network returns. The cache module is mocked, so each test decides
 * what the device holds, and load errors are sent to the img by hand. The src of the first img in
 * the page is what the tests compare.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { InventoryMediaStorage } from "../../goods/model/productRecord";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { InventoryMediaImage } from "./InventoryMediaImage";
import { readCachedInventoryMedia, readMemoryCachedInventoryMedia } from "./mediaCache";

vi.mock("./mediaCache");
const show = prepareTestPage();

const address = "https://files.test/bread.jpg";
const bread = { id: "bread", storeId: "s1", images: [address], inventoryMediaStorage: { refs: [] } };
/**
 * Gives undefined when there is no img at all, which is how the tests recognise that no picture is
 * shown.
 */
const readPicture = () => document.querySelector("img")?.getAttribute("src");
/**
 * The asynchronous act lets React finish the updates and promises that the event sets off before
 * the test looks again.
 */
const happen = (event: "load" | "error") =>
  act(async () => void document.querySelector("img")?.dispatchEvent(new Event(event)));
const pass = (durationMs: number) => act(() => vi.advanceTimersByTimeAsync(durationMs));

test("a photo on the device is drawn at once, and the cloud's takes its place when it can't be read", async () => {
  vi.mocked(readMemoryCachedInventoryMedia).mockReturnValueOnce("data:image/webp;base64,AA");
  show(<InventoryMediaImage product={bread} />);
  expect(readPicture()).toBe("data:image/webp;base64,AA");
  await happen("error");
  expect(readPicture()).toBe(address);
});

test("a photo that fails is tried three times, and again when there is a network", async () => {
  vi.useFakeTimers();
  show(<InventoryMediaImage product={bread} />);
  // No time passes, but the pending read of the device's copy can settle before the address is
  // expected.
  await pass(0);
  // The first error is followed by a pause of 300 ms and the second by 600 ms. One millisecond
  // before the end there is still no picture. The third error, after the loop, brings no further
  // try, even after a minute.
  for (const pause of [300, 600]) {
    expect(readPicture()).toBe(address);
    await happen("error");
    await pass(pause - 1);
    expect(readPicture()).toBeUndefined();
    await pass(1);
  }
  await happen("error");
  await pass(60_000);
  expect(readPicture()).toBeUndefined();
  vi.mocked(readCachedInventoryMedia).mockResolvedValueOnce("data:image/webp;base64,BB");
  await act(async () => void window.dispatchEvent(new Event("online")));
  expect(readPicture()).toBe("data:image/webp;base64,BB");
  vi.useRealTimers();
});

test("a picture without a product gives way to the parcel until there is a network", async () => {
  // Without an id or a store, no copy on the device can be looked up, so the address is used
  // directly.
  show(<InventoryMediaImage product={{ image: address }} />);
  expect(readPicture()).toBe(address);
  await happen("error");
  expect(document.querySelector("svg")).not.toBeNull();
  expect(readPicture()).toBeUndefined();
  await act(async () => void window.dispatchEvent(new Event("online")));
  expect(readPicture()).toBe(address);
});

test("the small copy stands for a large photo that isn't there yet", () => {
  // The device holds just the small copy here, so the large photo has nothing to draw over it.
  vi.mocked(readMemoryCachedInventoryMedia).mockImplementation((_, type) =>
    type === "thumb" ? "data:image/webp;base64,AA" : "",
  );
  show(<InventoryMediaImage product={bread} mode="detail" />);
  expect(readPicture()).toBe("data:image/webp;base64,AA");
});

test("other photos of the same product are looked for anew", async () => {
  vi.mocked(readMemoryCachedInventoryMedia).mockImplementation(
    ({ updatedAt }) => `data:image/webp;base64,${updatedAt}`,
  );
  // Both records share id and address and differ in updatedAt alone, so the second picture shows
  // that this is enough to start a new lookup.
  const chosenAt = (updatedAt: string): InventoryMediaStorage => ({ updatedAt, refs: [] });
  show(<InventoryMediaImage product={{ ...bread, inventoryMediaStorage: chosenAt("1") }} />);
  expect(readPicture()).toBe("data:image/webp;base64,1");
  show(<InventoryMediaImage product={{ ...bread, inventoryMediaStorage: chosenAt("2") }} />);
  expect(readPicture()).toBe("data:image/webp;base64,2");
});
