import { expect, test, vi } from "vitest";
import { probeCachedAddresses, probeOfflineWorker, toSameOriginPath } from "./offlineProbes";

test("tells which addresses open without a network, each once", async () => {
  vi.stubGlobal("caches", {
    match: async (address: string) => {
      // A lookup that rejects counts as missing and doesn't end the loop: `/beta`, which comes
      // after it, is still checked.
      if (address === "/broken") throw new Error("refused");
      return address === "/login" ? new Response() : undefined;
    },
  });
  expect(await probeCachedAddresses(["/login", "", "/login", "/broken", "/beta"])).toEqual({
    supported: true,
    checked: ["/login", "/broken", "/beta"],
    cached: ["/login"],
    missing: ["/broken", "/beta"],
    cachedCount: 1,
    missingCount: 2,
  });
  vi.unstubAllGlobals();
});

test("a browser without offline workers is told apart from one where none is there yet", async () => {
  // This has to run before the property is defined below, while `navigator` has no container.
  expect(await probeOfflineWorker()).toEqual({ supported: false, ready: false, controller: false });
  const getRegistration = vi.fn().mockResolvedValue(undefined);
  const container = { controller: null, getRegistration };
  // `configurable` is what allows the property to be deleted at the end.
  Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: container });
  expect(await probeOfflineWorker()).toEqual({ supported: true, ready: false, controller: false, scope: "" });
  getRegistration.mockResolvedValue({ active: null, installing: {}, scope: "/" });
  expect(await probeOfflineWorker()).toMatchObject({ ready: false });
  getRegistration.mockResolvedValue({ active: {}, scope: "/" });
  expect(await probeOfflineWorker()).toMatchObject({ ready: true });
  Reflect.deleteProperty(navigator, "serviceWorker");
});

test.each([
  { address: "/catalogo/la-esquina?mesa=4", path: "/catalogo/la-esquina?mesa=4" },
  { address: `${location.origin}/login#top`, path: "/login" },
  { address: "https://elsewhere.test/login", path: "" },
  { address: "https://", path: "" },
])("$address is kept as '$path'", ({ address, path }) => {
  expect(toSameOriginPath(address)).toBe(path);
});
