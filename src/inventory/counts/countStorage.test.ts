// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { closeVerification } from "./closeCount";
import { listCountedItems } from "./countedItems";
import type { InventoryVerificationHistory } from "./countHistory";
import { buildVerificationRows } from "./countRows";
import { createVerificationSession, type InventoryVerificationSession, recordVerificationCount } from "./countSession";
import {
  loadVerificationHistories,
  loadVerificationSession,
  saveVerificationHistories,
  saveVerificationSession,
} from "./countStorage";

const inventory = Array.from({ length: 3_000 }, (_, place): InventoryProduct => {
  return { id: `product-${place}`, name: `Producto del estante ${place}`, barcode: `77000000${place}`, stock: place };
});
const inventoryItems = listCountedItems({ products: inventory, inventoryItems: inventory });

/**
 * Each item is recorded into the same empty draft and the results are joined at the end. Recording
 * copies the items counted so far, so a chain of 3,000 counts would copy millions of entries.
 */
function countAll(): InventoryVerificationSession {
  const draft = createVerificationSession({ storeId: "s1" });
  const items = inventoryItems.map(({ product }) => {
    const counted = { draft, product, inventoryItems: inventory, physicalStock: 5 };
    return Object.entries(recordVerificationCount(counted).items);
  });
  return { ...draft, items: Object.fromEntries(items.flat()) };
}

/** The storage that a browser gives to each site. */
const MOST_CHARACTERS = 5_200_000;

function limitStorage(): void {
  // The real method is taken before the spy replaces it, or the call below would end in the spy
  // again.
  const keep = Storage.prototype.setItem;
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(function (this: Storage, key, value) {
    // The old value under the same key is left out, because the new one replaces it.
    const held = Object.keys(this).filter((name) => name !== key);
    const size = held.reduce((sum, name) => sum + name.length + (this.getItem(name)?.length ?? 0), 0);
    if (size + key.length + value.length > MOST_CHARACTERS) throw new DOMException("", "QuotaExceededError");
    keep.call(this, key, value);
  });
}

beforeEach(() => {
  localStorage.clear();
  limitStorage();
  // Vitest runs the returned function after each test, so the next limit wraps the real method and
  // not an earlier spy.
  return () => vi.restoreAllMocks();
});

async function closeTwelve(cloudSavedAt: string): Promise<InventoryVerificationHistory[]> {
  const session = countAll();
  const history = await closeVerification({
    session,
    rows: buildVerificationRows(inventoryItems, session, new Map()),
    resolutions: new Map(),
    storeName: "La Esquina",
    profile: null,
    canEditInventory: true,
    // No resolution is chosen, so there is nothing to adjust.
    onAdjustStock: async () => undefined,
  });
  const items = history.items.slice(0, 900);
  // One closed count is copied under twelve ids, from December back to January, so count-0 is the
  // newest.
  return Array.from({ length: 12 }, (_, month) => {
    const completedAt = new Date(2026, 11 - month).toISOString();
    return { ...history, id: `count-${month}`, items, completedAt, cloudSavedAt };
  });
}

test("a count of 3.000 products finds room beside twelve closed ones, whose details the cloud has", async () => {
  // With a cloud date on each, older counts may lose their items on the device. All twelve stay
  // listed, the newest with its details and the oldest without.
  expect(saveVerificationHistories("s1", await closeTwelve("2026-12-01"))).toBe(true);
  // Carts, debts and the rest of the application need room too.
  expect(localStorage.getItem("inventoryVerificationHistory:s1")?.length).toBeLessThan(2_000_000);
  const session = countAll();
  expect(saveVerificationSession(session)).toBe(true);
  expect(loadVerificationSession("s1", null)).toEqual(session);
  const detailed = loadVerificationHistories("s1").map(({ items }) => items.length > 0);
  expect(detailed).toHaveLength(12);
  expect(detailed[0]).toBe(true);
  expect(detailed.at(-1)).toBe(false);
});

test("what only this device has of closed counts stays, and a count without room says so", async () => {
  // An empty cloud date means that the device has the only copy, so no details may be dropped. The
  // twelve then leave too little room for the session, and saving it returns false without
  // touching them.
  const histories = await closeTwelve("");
  expect(saveVerificationHistories("s1", histories)).toBe(true);
  expect(saveVerificationSession(countAll())).toBe(false);
  expect(loadVerificationHistories("s1")).toEqual(histories);
});

test("what can't be read on the device begins anew", () => {
  // The first text isn't JSON at all, while the second is valid JSON but no list. Neither may
  // throw.
  localStorage.setItem("inventoryVerificationDraft:s1", "{broken");
  localStorage.setItem("inventoryVerificationHistory:s1", "5");
  expect(loadVerificationSession("s1", { id: "ana", name: "Ana" })).toMatchObject({
    storeId: "s1",
    startedByProfileName: "Ana",
    items: {},
  });
  expect(loadVerificationHistories("s1")).toEqual([]);
});
