// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  pruneCatalogOrderTrackingRefs,
  readCatalogOrderTrackingRefs,
  rememberCatalogOrderTrackingRef,
} from "./orderReferences";

const CATALOG = "sol-ana_sol";
/**
 * The key holds only the ending of the catalog's id, without the leading "sol-".
 */
const KEY = "quorvi:catalog-order-tracking:ana_sol";
const DAY_MS = 24 * 60 * 60_000;
/**
 * Its 64 characters lie within the accepted 32 to 240.
 */
const accessToken = "a".repeat(64);

const remember = (sessionId: string) => rememberCatalogOrderTrackingRef(CATALOG, { sessionId, accessToken });
const listIds = () => readCatalogOrderTrackingRefs(CATALOG).map(({ sessionId }) => sessionId);

beforeEach(() => localStorage.clear());
afterEach(() => vi.useRealTimers());

test("a device knows its last eight orders of each catalog, each once, for half a year", () => {
  // Only Date is faked, and it stands still, so all the orders get the same savedAt. Their
  // sequence then rests on new ones being stored in front and on the sort being stable.
  vi.useFakeTimers({ toFake: ["Date"] });
  for (const order of ["1", "2", "3", "4", "5", "6", "7", "8", "9", "3"]) expect(remember(order)).toBe(true);
  // Saving "9" pushes out "1" as the ninth. Saving "3" again moves it to the front without pushing
  // out another.
  expect(listIds()).toEqual(["3", "9", "8", "7", "6", "5", "4", "2"]);
  expect(readCatalogOrderTrackingRefs("otra")).toEqual([]);
  // One day past the limit of 180.
  vi.setSystemTime(Date.now() + 181 * DAY_MS);
  expect(listIds()).toEqual([]);
  remember("10");
  // Saving also clears the outdated references from storage, not just from what is read.
  expect(JSON.parse(localStorage.getItem(KEY) ?? "").references).toHaveLength(1);
});

test("what the cloud no longer knows is forgotten", () => {
  for (const order of ["1", "2", "3"]) remember(order);
  pruneCatalogOrderTrackingRefs(CATALOG, ["3", "1", "4"]);
  // The stored sequence counts, not that of the given ids, and the unknown "4" isn't added.
  expect(listIds()).toEqual(["3", "1"]);
  pruneCatalogOrderTrackingRefs(CATALOG, []);
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("a renamed store's buyers still have their orders, also those from before its memory outlived its name", () => {
  // Writes straight to storage under the full name, as rememberCatalogOrderTrackingRef would not.
  const keepUnderName = (name: string, sessionId: string, savedAt: number) => {
    const references = [{ sessionId, accessToken, savedAt }];
    localStorage.setItem(`quorvi:catalog-order-tracking:${name}`, JSON.stringify({ version: 1, references }));
  };
  keepUnderName("sol-ana_sol", "1", Date.now() - 2 * DAY_MS);
  keepUnderName("sol-y-luna-ana_sol", "2", Date.now() - DAY_MS);
  // The newest of the three, but its id has another ending, so it must not show up.
  keepUnderName("sol-ana_luna", "foreign", Date.now());
  expect(listIds()).toEqual(["2", "1"]);
  remember("3");
  const listRenamed = () => readCatalogOrderTrackingRefs("luna-ana_sol").map(({ sessionId }) => sessionId);
  expect(listRenamed()).toEqual(["3", "2", "1"]);
  pruneCatalogOrderTrackingRefs("luna-ana_sol", ["3"]);
  // Entries under the old names must go as well, or "2" and "1" would come back.
  expect(listRenamed()).toEqual(["3"]);
});

test("neither a foreign entry nor a refusing device breaks anything", () => {
  localStorage.setItem(KEY, JSON.stringify({ version: 2, references: [{ sessionId: "1", accessToken }] }));
  expect(listIds()).toEqual([]);
  localStorage.setItem(KEY, "{");
  expect(listIds()).toEqual([]);
  expect(rememberCatalogOrderTrackingRef(CATALOG, { sessionId: "1", accessToken: "short" })).toBe(false);
  // No character of this id survives sanitizing, so there is no key to store under.
  expect(rememberCatalogOrderTrackingRef("¡!", { sessionId: "1", accessToken })).toBe(false);
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  // A failed write is reported as false and doesn't throw.
  expect(remember("1")).toBe(false);
});
