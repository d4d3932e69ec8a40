/*
 * Runs restored products through the whole path from device to cloud: actions and helpers put
 * operations in a fake local outbox, and `send` passes them to the real handlers, which write to a
 * test cloud. Each test then compares the stock in the cloud with the units sold, returned,
 * counted or received. Database, cloud and outbox are shared and aren't cleared between tests, so
 * order matters: the first test ends with "coffee" gone from the cloud, and the last one brings it
 * back again. The fake IndexedDB is imported first so that it is in place before any other module
 * loads.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { planComponentStockIntake } from "../../goods/stock/componentStockIntake";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { runOutboxSync } from "../../local-first/outboxRunner";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import { markRestored } from "../../local-first/recordStamps";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { buildFieldEdit } from "./productChange";
import { createInventoryActions } from "./queueProductSync";

const { session, cloud } = await openTestShop();
/**
 * Static imports would be evaluated before `openTestShop` is called, so these modules are imported
 * once it has finished.
 */
const { inventoryOutboxHandlers } = await import("./inventoryOutboxHandlers");
const { createStockCorrector } = await import("../counts/correctStock");
const { posOutboxHandlers } = await import("../../pos/sync/posOutboxHandlers");
const { reversalOutboxHandlers } = await import("../../pos/sync/reversalSync");
/**
 * `sendNow` does nothing here, so changes pile up in the outbox until a test calls `send`. That
 * lets several of them go in one pass.
 */
const shell = { beginLocalChange: () => ({ storeId: "s1", author: {}, show: vi.fn() }), sendNow: vi.fn() };
const { queueInventoryProductSync, queueComponentStockIntake } = createInventoryActions(shell);
const correctStock = createStockCorrector(shell);

const readDevice = (id: string) => getLocalDbRecord<InventoryProduct>("inventory", id);
const readCloud = (id: string) => cloud((store) => store.get("inventory", id));

/** Brings back a product from an old backup, after the cloud has lost it. */
async function bringBack(id: string, fields: ProductPatch = {}): Promise<InventoryProduct> {
  const product = { id, storeId: "s1", name: "Café", stock: 10, price: 1_000, ...fields };
  const synced = { ...product, localFirst: { pendingSync: false, status: "synced", clientMutationId: "old" } };
  // The product carries both marks of a restored record, and `fields` can replace any default, as
  // the flour's stock of 5 does.
  return putLocalDbRecord("inventory", { ...markRestored(synced), restoredFromBackupId: "copia" } as InventoryProduct);
}

async function edit(product: InventoryProduct | null, patch: ProductPatch): Promise<void> {
  if (!product) throw new Error("The device doesn't have it.");
  // The product that is passed in becomes the baseline of the edit, so a caller who has sold units
  // since must read it again first.
  await queueInventoryProductSync(buildFieldEdit(product, { ...patch, updatedAt: new Date().toISOString() }));
}

/**
 * Queues the sale and stores the reduced stock in one call, as the till would. The product has to
 * be on the device, since otherwise the record would have no id.
 */
async function sell(id: string, saleId: string, quantity: number): Promise<void> {
  const product = await readDevice(id);
  const left = { ...product, stock: (product?.stock ?? 0) - quantity };
  const change = { storeId: "s1", entityType: "sale", operationType: "create", entityId: saleId } as const;
  const sale = { id: saleId, storeId: "s1", items: [{ id, productId: id, quantity }] };
  const payload = { sale, itemsToSell: sale.items, inventoryPlan: [{ productId: id }] };
  await enqueueOutboxOperation({ ...change, payload }, [{ storeName: "inventory", record: left }]);
}

async function voidSale(id: string): Promise<void> {
  const canceledPatch = { status: "canceled" };
  // The plan is empty and no quantity is given, so the units that come back are found through the
  // sale's id.
  const payload = {
    canceledPatch,
    canceledRecord: { id, storeId: "s1" },
    inventoryPlan: [],
    audit: { action: "void" },
  };
  await enqueueOutboxOperation({ storeId: "s1", entityType: "sale", operationType: "cancel", entityId: id, payload });
}

async function send(): Promise<object> {
  // Read again for each pass, because the handlers get this list as the device's records. A test
  // that sends another product has to add its id here.
  const products = await Promise.all(["coffee", "tea", "flour"].map(readDevice));
  const pass = { ...session, listRecords: () => products.filter((product) => product !== null) as never[] };
  const handlers = joinOutboxHandlers([inventoryOutboxHandlers, posOutboxHandlers, reversalOutboxHandlers], pass);
  return runOutboxSync({ storeId: "s1", handlers });
}

test("a product that came back is in the cloud with its first edit, and each unit is sold once", async () => {
  await bringBack("coffee");
  await sell("coffee", "before", 2);
  await edit(await readDevice("coffee"), { price: 1_200 });
  await sell("coffee", "after", 1);
  await edit(await readDevice("coffee"), { name: "Café molido" });
  // Two sales and two edits make four. The fifth is the product itself, which the first edit
  // queues as well; the second edit adds nothing more.
  expect(await send()).toMatchObject({ synced: 5, failed: 0, conflicts: 0 });
  // 10 - 2 - 1 = 7. If the sale from before the edit were taken off again in the cloud, 5 would be
  // left.
  const expected = { name: "Café molido", price: 1_200, stock: 7, localFirst: { status: "synced" } };
  expect(await readCloud("coffee")).toMatchObject(expected);
  expect(await readDevice("coffee")).toMatchObject(expected);
  expect(await readCloud("coffee")).not.toHaveProperty("restoredFromBackupId");
  expect((await readCloud("coffee"))?.localFirst).not.toHaveProperty("restored");
  // This sale was made before the product was in the cloud again. It had reduced the stock that was sent, so voiding it
  // returns its units.
  await voidSale("before");
  await send();
  // The 7 units that were left and the 2 from the voided sale.
  expect(await readCloud("coffee")).toMatchObject({ stock: 9 });

  // The product was deleted on another device meanwhile, and an edit doesn't bring it back.
  await cloud((store) => store.delete("inventory", "coffee"));
  // Only the cloud has lost the product, so the device can still edit it.
  await edit(await readDevice("coffee"), { price: 1_300 });
  expect(await send()).toMatchObject({ conflicts: 1 });
  expect(await readCloud("coffee")).toBeUndefined();
});

test("where another device has sent it first, the edit changes what is there", async () => {
  const product = await bringBack("tea");
  // The stock of 4 and the description exist only in the cloud, which shows whether the device's
  // copy with 10 units overwrites them.
  await cloud((store) => store.set("inventory", "tea", { ...product, stock: 4, description: "De Huila" }));
  await edit(product, { name: "Té verde" });
  expect(await send()).toMatchObject({ synced: 2, conflicts: 0 });
  const expected = { name: "Té verde", description: "De Huila", stock: 4 };
  expect(await readCloud("tea")).toMatchObject(expected);
  expect(await readDevice("tea")).toMatchObject(expected);
});

test("counts and components that come in bring it there too, also after an older version's edit was refused", async () => {
  const change = { storeId: "s1", entityType: "product", operationType: "update", entityId: "coffee" } as const;
  const { operation } = await enqueueOutboxOperation({ ...change, payload: { product: { id: "coffee" } } });
  await setOutboxOperationStatus(operation.clientMutationId, "conflict");
  const refused = { restored: true, pendingSync: true, status: "conflict" } as const;
  // `bringBack` stores the product first, and this replaces its stamp with one that is still
  // restored but whose change was refused.
  const coffee = await putLocalDbRecord("inventory", { ...(await bringBack("coffee")), localFirst: refused });
  await sell("coffee", "since", 1);
  // `coffee` was read before the sale and still says 10. The correction is a difference, so the
  // unit sold since isn't lost.
  await correctStock({
    countId: "count",
    product: coffee,
    componentId: "",
    correction: -3,
    countedAt: new Date().toISOString(),
  });
  const componentItems = [{ id: "kg", name: "Kilo", stock: 5 }];
  const flour = await bringBack("flour", { componentGroup: true, stock: 5, componentItems });
  // One loaf takes 2 of "kg", so an intake of one loaf adds 2 to the group.
  const requirements = { componentGroupId: "flour", componentRequirements: [{ componentId: "kg", quantity: 2 }] };
  const bread = { id: "bread", storeId: "s1", name: "Pan", componentStockEnabled: true, ...requirements };
  const updates = planComponentStockIntake({ product: bread, quantity: 1, inventoryItems: [flour] });
  await queueComponentStockIntake({ product: bread, variantId: "", quantity: 1, updates });
  await send();
  // The refused edit has the status "conflict", so it doesn't appear in this list.
  expect(await listOutboxOperations({ status: "failed" })).toEqual([]);
  // 10 - 1 sold - 3 corrected = 6.
  expect(await readCloud("coffee")).toMatchObject({ stock: 6 });
  // 5 + 2 = 7, for the component and for the group, whose stock is the sum of its components.
  expect(await readCloud("flour")).toMatchObject({ stock: 7, componentItems: [{ stock: 7 }] });
});
