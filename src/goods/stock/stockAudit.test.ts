/*
 * Exercises the history of manual stock and price edits, from comparing two versions of a product
 * to storing the result on the device. The comparison and the expiry date are tested as pure
 * functions. The last test then runs one sequence of saves against a fake clock and a fake
 * storage, so each step builds on the entries left by the earlier ones.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import {
  addThreeMonthsClamped,
  diffStockAudit,
  getStockAuditStorageKey,
  readStockAuditEntries,
  recordStockAudit,
} from "./stockAudit";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const lot = { id: "l1", quantity: 5, remaining: 5, cost: 600, price: 900 };
/**
 * The table below spreads its changes over this product. A case that leaves the revision at "r1"
 * is no stock edit, so a sale from 3 to 1 yields nothing, while "r2" lets the step from 3 to 8
 * count.
 */
const pan: InventoryProduct = {
  id: "pan",
  name: "Pan",
  stock: 3,
  cost: 500,
  price: 800,
  stockAuditRevision: "r1",
  stockPriceLotActiveId: "",
};

test.each<{ what: string; after: Partial<InventoryProduct>; changes: string[] }>([
  {
    what: "units that come in",
    after: { stock: 8, stockLots: [lot], stockAuditRevision: "r2" },
    changes: ["product stock 3 8", "lot:l1 quantity 0 5", "lot:l1 cost 0 600", "lot:l1 price 0 900"],
  },
  { what: "a new price", after: { price: 850 }, changes: ["product price 800 850"] },
  { what: "a sale", after: { stock: 1 }, changes: [] },
  { what: "the next lot's price", after: { cost: 600, price: 900, stockPriceLotActiveId: "l1" }, changes: [] },
  { what: "a new variant", after: { variants: [{ id: "v1", name: "Grande", price: 950, stock: 2 }] }, changes: [] },
])("of $what the history tells $changes", ({ after, changes }) => {
  const found = diffStockAudit(pan, { ...pan, ...after });
  expect(found.map((change) => Object.values(change).join(" "))).toEqual(changes);
});

// November 30 plus three months falls in February 2027, which has 28 days, so the day is cut to
// the 28th.
test.each([
  ["2026-01-31T10:00:00.000Z", "2026-04-30T10:00:00.000Z"],
  ["2026-11-30T23:59:00.000Z", "2027-02-28T23:59:00.000Z"],
  ["2026-08-31T00:00:00.000Z", "2026-11-30T00:00:00.000Z"],
])("what is noted at %s is kept until %s", (noted, expires) => {
  expect(addThreeMonthsClamped(new Date(noted)).toISOString()).toBe(expires);
});

test("the device keeps what its editor changed for three months, the newest first, and each store's apart", () => {
  const stored = new Map<string, string>();
  // Kept as a mock so that the end of the test can make the same storage refuse to write.
  const setItem = vi.fn((key: string, value: string) => void stored.set(key, value));
  vi.stubGlobal("localStorage", { getItem: (key: string) => stored.get(key) ?? null, setItem });
  // Months count from zero: 0 is January, 2 is March and 4 is May.
  const goTo = (month: number) => vi.useFakeTimers({ now: Date.UTC(2026, month, 5) });
  const save = (before: InventoryProduct | undefined, after: InventoryProduct, actor = "Ana") =>
    recordStockAudit("ana", "s1", { before, after, actor });
  goTo(0);
  // With no earlier version, the product is compared with an empty one. The empty actor is
  // replaced by "Perfil local".
  save(undefined, pan, "");
  goTo(2);
  save(pan, { ...pan, price: 850 });
  // Nothing differs here, so no entry is added.
  save(pan, pan);
  save({ ...pan, id: "tea" }, { ...pan, id: "tea", price: 700 });
  const read = (productId?: string) =>
    readStockAuditEntries("ana", "s1", productId).map((entry) => `${entry.productId} ${entry.actor}`);
  expect(read()).toEqual(["tea Ana", "pan Ana", "pan Perfil local"]);
  expect(read("pan")).toHaveLength(2);
  // By May 5 the January entry has passed its expiry of April 5, while those of March last until
  // June 5.
  goTo(4);
  expect(read("pan")).toEqual(["pan Ana"]);
  // Reading also rewrites the storage. The two that remain are tea and pan from March, so
  // filtering by product has not removed the other product's entry.
  expect(JSON.parse(stored.get(getStockAuditStorageKey("ana", "s1")) ?? "")).toHaveLength(2);
  expect(readStockAuditEntries("ana", "s2")).toEqual([]);

  setItem.mockImplementation(() => {
    throw new Error("QuotaExceeded");
  });
  expect(() => save(pan, { ...pan, price: 900 })).toThrow("stock-audit-not-kept");
});
