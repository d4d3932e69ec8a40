import { expect, onTestFinished, test, vi } from "vitest";
import { CanonicalWriter, stringifyCanonicalJson } from "./canonicalJson";

test("a store's settings are one piece for the browser, and its long lists a few, each written once", async () => {
  let pieces = 0;
  const { Blob } = globalThis;
  vi.stubGlobal("Blob", function make(parts: BlobPart[], options?: BlobPropertyBag) {
    pieces++;
    return new Blob(parts, options);
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const settings = Object.fromEntries(Array.from({ length: 500 }, (_, place) => [`field${place}`, { isOn: true }]));
  const writer = new CanonicalWriter();
  expect(await (await writer.write({ settings })).text()).toBe(stringifyCanonicalJson({ settings }));
  expect(pieces).toBe(1);

  const sales = Array.from({ length: 3_000 }, (_, place) => ({ id: `sale-${place}`, note: "á".repeat(100) }));
  const store = { settings, sales, again: { sales } };
  expect(await (await writer.write(store)).text()).toBe(stringifyCanonicalJson(store));
  expect(pieces).toBeLessThan(15);
});
