/*
 * Takes counts through the correction of stock and through the cloud's history of counts, in an
 * opened test shop. A helper records one count with the same session and row builders that the app
 * uses, and another hands the resulting row to the service, whose stock corrector is a mock. The
 * tests share that mock, the movement log of store s1 and one cloud collection, so they depend on
 * their order: the last test fills the collection with records of other stores.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { closeVerification, type StockAdjustment } from "./closeCount";
import { listCountedItems } from "./countedItems";
import { buildVerificationRows } from "./countRows";
import { createVerificationSession, recordVerificationCount } from "./countSession";

const { cloud, session } = await openTestShop();
/**
 * Static imports are evaluated before the first statement here, so these modules are loaded
 * dynamically to come after openTestShop. The services and the movement log also wait until the
 * owner is set.
 */
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
setAccountDataOwner(session.ownerUid);
const services = await import("./stockCountServices");
const { readInventoryMovementLog } = await import("../movements/movementLog");

const inventory: InventoryProduct[] = [
  { id: "soup", name: "Sopa", stock: 5, restaurantSoldOut: true },
  { id: "rice", name: "Arroz", stock: 10 },
  { id: "shirt", name: "Camisa", variants: [{ id: "m", name: "M", stock: 2 }] },
  { id: "parts", name: "Partes", componentGroup: true, componentItems: [{ id: "screw", name: "Tornillo", stock: 20 }] },
];
/**
 * The same list stands for the products and for the inventory items. A component gets an id made
 * of its group and its own id, such as "component:parts:screw".
 */
const items = listCountedItems({ products: inventory, inventoryItems: inventory });

/**
 * Answers with the same units whatever it is asked. The figures match none of the stocks above,
 * which shows whether a movement is written from this answer or from the counted row.
 */
const correctStock = vi.fn(async () => ({ before: 6, after: 5, correction: -1 }));
const store = { storeId: "s1", inventory, canEdit: true, isMatrixAdmin: true, correctStock };
const owner = { ...store, selectedProfile: { id: "ana", name: "Ana" } };

/**
 * Counts one item in a new session and returns the rows of all items, of which the others stay
 * uncounted. expect.fail throws, so an unknown id stops the test here.
 */
function countOne(itemId: string, physicalStock: number) {
  const { product } = items.find(({ productId }) => productId === itemId) ?? expect.fail();
  const draft = createVerificationSession({ storeId: "s1" });
  const counted = recordVerificationCount({ draft, product, inventoryItems: inventory, physicalStock });
  const rows = buildVerificationRows(items, counted, new Map());
  return { session: counted, rows, row: rows.find(({ productId }) => productId === itemId) ?? expect.fail() };
}

const adjust = (itemId: string, physicalStock: number, by = owner) => {
  const { row, session } = countOne(itemId, physicalStock);
  const adjustment: StockAdjustment = { row, note: "Rotura", sessionId: session.sessionId };
  return services.adjustCountedStock(by, adjustment);
};

// The correction is the counted number less the registered stock: 9 - 10 = -1 for rice and 22 - 20
// = 2 for the screw. The soup is marked as sold out but has 5 in stock, so counting 4 must give
// -1. With a stock taken as 0 it would give 4.
test.each([
  { what: "a product", itemId: "rice", counted: 9, corrected: { componentId: "", correction: -1 } },
  {
    what: "a component",
    itemId: "component:parts:screw",
    counted: 22,
    corrected: { componentId: "screw", correction: 2 },
  },
  {
    what: "a dish that is sold out, of which the stock is still there",
    itemId: "soup",
    counted: 4,
    corrected: { correction: -1 },
  },
])("the stock of $what is corrected by what its record lacks", async ({ itemId, counted, corrected }) => {
  await adjust(itemId, counted);
  expect(correctStock).toHaveBeenLastCalledWith(expect.objectContaining(corrected));
});

test("the movements tell the stock as it was when it was corrected", async () => {
  // The count itself says 19 instead of 20, yet the movement must tell 6 and 5, the units that the
  // corrector reports. Earlier cases have logged to s1 too, so the latest movement is expected
  // first.
  await adjust("component:parts:screw", 19);
  expect(readInventoryMovementLog("s1")[0]).toMatchObject({
    type: "inventory_verification_adjustment",
    itemType: "component",
    productId: "parts",
    componentId: "screw",
    productNameSnapshot: "Tornillo",
    groupNameSnapshot: "Partes",
    virtualStock: 6,
    physicalStock: 5,
    difference: -1,
    motivo: "Rotura",
    profileName: "Ana",
  });
  await expect(adjust("rice", 9, { ...owner, canEdit: false })).rejects.toThrow("edit-permission");
});

test("the cloud keeps the twelve newest counts, which administrators alone delete", async () => {
  const { session: counted, rows } = countOne("rice", 10);
  // Closes the same count again under an id and a time of its own, so that the order of age is
  // known: day 1 becomes inv-ver-101. Rice is counted at its registered 10, which leaves no
  // difference to resolve.
  const close = async (day: number) => {
    const closing = { session: counted, rows, resolutions: new Map(), storeName: "La Esquina", profile: null };
    const history = await closeVerification({
      ...closing,
      canEditInventory: true,
      onAdjustStock: async () => undefined,
    });
    return { ...history, id: `inv-ver-${100 + day}`, completedAt: new Date(2026, 0, day).toISOString() };
  };
  for (let day = 1; day <= 13; day++) {
    await services.saveCloudHistory({ ...owner, isMatrixAdmin: false }, await close(day));
  }
  // Lists the ids of the whole collection, whatever their store.
  const listStored = () => cloud((account) => account.list("inventory_verifications").map(([id]) => id));
  expect(await listStored()).toHaveLength(13);
  // The thirteen saves before this one came from somebody who isn't an administrator and deleted
  // nothing. This save makes fourteen, and the two oldest go.
  const saved = await services.saveCloudHistory(owner, await close(14));
  expect(saved).toMatchObject({ storeId: "s1", createdByUid: session.ownerUid, itemsTruncated: false });
  expect(await listStored()).toHaveLength(12);

  const newest = await services.loadCloudHistories("s1");
  // Runs from inv-ver-114 down to inv-ver-103, the newest first.
  expect(newest.map(({ id }) => id)).toEqual(Array.from({ length: 12 }, (_, place) => `inv-ver-${114 - place}`));
  await expect(services.deleteCloudHistory({ ...owner, isMatrixAdmin: false }, saved.id)).rejects.toThrow("owner-only");
  await services.deleteCloudHistory(owner, saved.id);
  expect(await listStored()).not.toContain(saved.id);
});

// Store s2 has more records than the first query reads, 60 against 40, so its newest twelve depend
// on the second query. The record of s3 has no completedAt, and Firestore leaves such records out
// when it orders by that field. It is found by the first query alone.
test("the newest counts come also where nobody has deleted any for long, and old ones that lack their time", async () => {
  const toId = (day: number) => `inv-ver-${100 + day}`;
  await cloud((account) => {
    account.set("inventory_verifications", "early", { storeId: "s3", createdAt: "2020-01-01T08:00:00.000Z" });
    for (let day = 1; day <= 60; day++) {
      const completedAt = new Date(2026, 0, day).toISOString();
      account.set("inventory_verifications", toId(day), { storeId: "s2", completedAt });
    }
  });
  const newest = await services.loadCloudHistories("s2");
  expect(newest.map(({ id }) => id)).toEqual(Array.from({ length: 12 }, (_, place) => toId(60 - place)));
  expect(await services.loadCloudHistories("s3")).toMatchObject([{ id: "early" }]);
});
