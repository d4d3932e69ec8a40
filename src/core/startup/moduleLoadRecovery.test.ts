/*
 * Checks which errors count as a failed load of a module, and when such an error leads to a
 * reload. The recovery runs through its real helpers; only the network, the caches, the address
 * and the clock are replaced. Its memory is a note in the tab's session storage, so the hooks
 * clear that along with the stubs and recorded calls, and each test starts as a fresh tab.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isDynamicModuleLoadError, recoverFromDynamicModuleError } from "./moduleLoadRecovery";

const missingModule = new TypeError("Failed to fetch dynamically imported module: https://quorvi.co/assets/Sale-1.js");

// A bare "Failed to fetch" is any failed request and must not reload the page. The pattern ignores
// case and reads the name only where there is no message, which is how ChunkLoadError is found.
test.each([
  { error: missingModule, isFailedLoad: true },
  { error: "error loading dynamically imported module", isFailedLoad: true },
  { error: { message: "Importing a module script failed." }, isFailedLoad: true },
  { error: new Error("Loading chunk vendors-1 failed."), isFailedLoad: true },
  { error: new Error("Loading CSS chunk 7 failed."), isFailedLoad: true },
  { error: new Error("Unable to preload CSS for /assets/Sale-1.css"), isFailedLoad: true },
  { error: { name: "ChunkLoadError" }, isFailedLoad: true },
  { error: new Error("Failed to fetch"), isFailedLoad: false },
  { error: "", isFailedLoad: false },
  { error: undefined, isFailedLoad: false },
])("$error is a failed load of a module: $isFailedLoad", ({ error, isFailedLoad }) => {
  expect(isDynamicModuleLoadError(error)).toBe(isFailedLoad);
});

const replace = vi.fn();
const deleteCache = vi.fn();

beforeEach(() => {
  sessionStorage.clear();
  // The clock stands at 1,000, which is where the reload=1000 in the expected address comes from.
  vi.useFakeTimers({ now: 1_000 });
  vi.stubGlobal("location", { href: "http://localhost/login?open=sales#today", replace });
  // The third cache is there to survive: only the first two may be deleted, whatever the case of
  // their letters.
  const names = ["quorvi-shell-1", "Quorvi-Public-Catalog-media-1", "quorvi-inventory-media-v1"];
  vi.stubGlobal("fetch", async () => new Response());
  vi.stubGlobal("caches", { keys: async () => names, delete: deleteCache });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // Both mocks live as long as the file. Without this, calls from one test would break the next
  // one's claim that nothing was called.
  vi.resetAllMocks();
  // Set by plain assignment rather than as a stub, so unstubbing doesn't undo it.
  window.__quorviPublicStartupRouteKind = undefined;
});

test("a missing module reloads the page where it is, once for each build", async () => {
  expect(await recoverFromDynamicModuleError(missingModule, { buildId: "a" })).toBe(true);
  expect(replace).toHaveBeenCalledExactlyOnceWith("http://localhost/login?open=sales&reload=1000#today");
  expect(deleteCache.mock.calls).toEqual([["quorvi-shell-1"], ["Quorvi-Public-Catalog-media-1"]]);
  expect(window.__quorviBypassBeforeUnload).toBe(true);

  // The note for build "a" is still in the session storage and stops a second reload. Build "b"
  // has a key of its own and gets its one attempt.
  expect(await recoverFromDynamicModuleError(missingModule, { buildId: "a" })).toBe(false);
  expect(await recoverFromDynamicModuleError(missingModule, { buildId: "b" })).toBe(true);
});

// Each row closes one gate on the way to the reload. The caches must stay untouched too: without a
// reachable site, they are all there is to open the application with.
test.each([
  { situation: "after another error", error: new Error("no stock"), arrange: () => {} },
  { situation: "offline", arrange: () => vi.spyOn(navigator, "onLine", "get").mockReturnValue(false) },
  {
    situation: "in a network that leads nowhere",
    arrange: () => vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch"))),
  },
  {
    situation: "while the site is out of order",
    arrange: () => vi.stubGlobal("fetch", async () => new Response("", { status: 503 })),
  },
  {
    situation: "on a buyers' page",
    arrange: () => Object.assign(window, { __quorviPublicStartupRouteKind: "catalog" }),
  },
  { situation: "when the tab can't remember it", arrange: () => vi.stubGlobal("sessionStorage", undefined) },
])("nothing is reloaded $situation", async ({ error = missingModule, arrange }) => {
  arrange();
  expect(await recoverFromDynamicModuleError(error)).toBe(false);
  expect(replace).not.toHaveBeenCalled();
  expect(deleteCache).not.toHaveBeenCalled();
});

// The refused deletion makes the recovery take its note back. If the note stayed, the second call,
// under the same key for an unknown build, would return false.
test("a reload that couldn't start may be tried again", async () => {
  deleteCache.mockRejectedValueOnce(new Error("refused"));
  expect(await recoverFromDynamicModuleError(missingModule)).toBe(false);
  expect(await recoverFromDynamicModuleError(missingModule)).toBe(true);
});
