import { expect, test, vi } from "vitest";
import "./olderBrowsers";

// Before the import.
vi.hoisted(() => {
  Reflect.deleteProperty(URL, "canParse");
  Reflect.deleteProperty(AbortSignal, "timeout");
  Reflect.deleteProperty(Array.prototype, "toSorted");
});

test("an older browser gets what buyers' pages ask of it", async () => {
  expect([URL.canParse("/catalogo", "https://quorvi.co"), URL.canParse("/catalogo")]).toEqual([true, false]);
  expect([3, 1, 2].toSorted()).toEqual([1, 2, 3]);
  const limit = AbortSignal.timeout(1);
  await new Promise((resolve) => limit.addEventListener("abort", resolve));
  expect(limit.reason).toMatchObject({ name: "TimeoutError" });
});
