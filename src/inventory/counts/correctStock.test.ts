/*
 * Checks that a count corrects the stock by a difference, first on the device and then in the
 * cloud. The tests arrange the two copies of a product, apply a correction with correctStock, and
 * hand the waiting outbox operation to the sync handler themselves, so no queue runs in between.
 * They share one shop, so each uses countIds of its own; a repeated one would be taken for a
 * correction that was already applied.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { isRecoverableInventoryOutboxOperation } from "../../local-first/recoverableInventoryEdit";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded dynamically, because static imports would be evaluated before openTestShop has finished.
 */
const { createStockCorrector } = await import("./correctStock");
const { inventoryOutboxHandlers } = await import("../sync/inventoryOutboxHandlers");

const correctStock = createStockCorrector({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show: vi.fn() }),
  sendNow: vi.fn(),
});

const rice: InventoryProduct = { id: "rice", storeId: "s1", name: "Arroz", stock: 10 };
const lostOne = { countId: "count:rice:1", product: rice, componentId: "", correction: -1, countedAt: "2026-03-01" };

const putCloud = (product: InventoryProduct) => cloud((store) => store.set("inventory", product.id, { ...product }));
const readCloud = () => cloud((store) => store.get("inventory", "rice"));
const readDevice = () => getLocalDbRecord<InventoryProduct>("inventory", "rice");

async function send(countId: string) {
  const operation = (await getLocalDbRecord<OutboxOperation>("outbox", countId)) ?? expect.fail();
  return inventoryOutboxHandlers["product:update"]?.(operation, session);
}

beforeEach(() => putLocalDbRecord("inventory", rice));

test("what a count misses leaves the stock once, on the device and in the cloud, whatever was sold since", async () => {
  await putLocalDbRecord("inventory", { ...rice, stock: 8 });
  await putCloud({ ...rice, stock: 6 });
  // The correction is a difference, not a new total: the device goes from 8 to 7 here, and the
  // cloud from 6 to 5 below.
  expect(await correctStock(lostOne)).toEqual({ before: 8, after: 7, correction: -1 });
  expect(await correctStock(lostOne)).toBeUndefined();
  expect(await readDevice()).toMatchObject({ stock: 7, localFirst: { status: "pending" } });
  const waiting = await getLocalDbRecord<OutboxOperation>("outbox", lostOne.countId);
  expect(isRecoverableInventoryOutboxOperation(waiting ?? expect.fail())).toBe(true);

  // Both sendings get the same answer, but the cloud loses the unit only once: 5, not 4.
  for (const _attempt of [1, 2]) expect(await send(lostOne.countId)).toMatchObject({ summary: { productId: "rice" } });
  expect(await readCloud()).toMatchObject({ stock: 5 });
  expect(await readDevice()).toMatchObject({ stock: 5, localFirst: { status: "synced" } });
});

test("a product that has variants by now isn't corrected, and the device shows it as it is", async () => {
  const variants = [{ id: "kilo", name: "Kilo", stock: 10 }];
  await putCloud({ ...rice, variants });
  await correctStock({ ...lostOne, countId: "count:rice:2" });
  expect(await send("count:rice:2")).toMatchObject({ conflict: true, error: "inventory-product-outdated" });
  expect(await readCloud()).toMatchObject({ stock: 10 });
  // The device had gone down to 9. It shows the cloud's 10 and the variants, as the handler takes
  // over the cloud's product before it refuses.
  expect(await readDevice()).toMatchObject({ stock: 10, variants });

  await expect(correctStock({ ...lostOne, countId: "count:rice:3" })).rejects.toThrow("adjust-unsupported");
  // The error is thrown inside the transaction, so no operation stays behind to be sent.
  expect(await getLocalDbRecord("outbox", "count:rice:3")).toBeNull();
});

test("a deleted product ends with a person", async () => {
  await cloud((store) => store.delete("inventory", "rice"));
  await correctStock({ ...lostOne, countId: "count:rice:4" });
  expect(await send("count:rice:4")).toMatchObject({ conflict: true, error: "inventory-product-sync-conflict" });
});
