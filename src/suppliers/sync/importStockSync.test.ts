import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { createImportStockActions, syncImportInventoryProduct } = await import("./importStockSync");

const show = vi.fn();
const { applyImportInventoryProducts } = createImportStockActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show }),
  sendNow: vi.fn(),
});

const source = { importId: "i1", importItemId: "lamp-item", receiptId: "r1", quantity: 10, unitCost: 70 };
const lot = { id: "r1:lamp-item:import-lot", quantity: 10, remaining: 10, cost: 70, price: 150 };
const lamp: InventoryProduct = { id: "lamp", storeId: "s1", name: "Lámpara", stock: 5, cost: 60, price: 150 };
const received: InventoryProduct = { ...lamp, stock: 15, cost: 70, importSources: [source], stockLots: [lot] };
const entries = [{ inventoryProductId: "lamp", itemId: "lamp-item", receiptId: "r1", stockToEnter: 10 }];
const receipt = { id: "r1", importId: "i1" };

const readDevice = () => getLocalDbRecord<InventoryProduct>("inventory", "lamp");
const readCloud = () => cloud((store) => store.get("inventory", "lamp"));
const listWaiting = () => listOutboxOperations({ status: "pending" });
async function sendTwice() {
  const [operation] = await listWaiting();
  if (!operation) return expect.fail("nothing waits");
  await syncImportInventoryProduct(operation, session);
  const result = await syncImportInventoryProduct(operation, session);
  await setOutboxOperationStatus(operation.clientMutationId, "synced");
  return result;
}

test("an import's units join what other tills have left, and go again, once each", async () => {
  await putLocalDbRecord("inventory", lamp);
  await cloud((store) => store.set("inventory", "lamp", { ...lamp, stock: 3 }));
  for (const _press of [1, 2]) await applyImportInventoryProducts([received], { plan: { entries }, receipt });
  expect(await listWaiting()).toMatchObject([{ idempotencyKey: "s1:product:apply:lamp:i1:lamp-item:r1" }]);
  expect(await readDevice()).toMatchObject({ stock: 15, localFirst: { status: "pending" } });
  expect(await sendTwice()).toEqual({ summary: { productId: "lamp", sourceKey: "i1:lamp-item:r1" } });
  expect(await readCloud()).toMatchObject({ stock: 13, cost: 70, importSources: [source], stockLots: [lot] });
  expect(await readDevice()).toMatchObject({ stock: 13, localFirst: { status: "synced" } });

  await applyImportInventoryProducts([lamp], { plan: { entries }, receipt, mode: "reversal" });
  expect(await readDevice()).toMatchObject({ stock: 3, stockLots: [] });
  await sendTwice();
  const reversal = { key: "i1:lamp-item:r1", quantity: 10 };
  expect(await readCloud()).toMatchObject({ stock: 3, importSources: [], importReceiptReversals: [reversal] });
});

test("units that the device can't keep aren't shown", async () => {
  show.mockClear();
  const unstorable = { inventoryProductId: "fan", itemId: "fan-item", note: () => {} };
  const receiving = applyImportInventoryProducts([{ ...received, id: "fan" }], {
    plan: { entries: [unstorable] },
    receipt,
  });
  await expect(receiving).rejects.toThrow();
  expect(show).not.toHaveBeenCalled();
});

test("a product that came with the import is made in the cloud, and another store's is left alone", async () => {
  const send = (product: InventoryProduct, payload = {}) => {
    const record = { storeId: "s1", entityType: "product", operationType: "upsert", entityId: product.id } as const;
    return syncImportInventoryProduct(createOutboxOperation({ ...record, payload: { product, ...payload } }), session);
  };
  expect(await send({ ...received, id: "new" })).toMatchObject({ summary: { productId: "new" } });
  expect(await cloud((store) => store.get("inventory", "new"))).toMatchObject({ stock: 15, storeId: "s1" });
  await cloud((store) => store.set("inventory", "theirs", { ...lamp, storeId: "s2" }));
  const conflict = { conflict: true, error: "import-inventory-product-id-conflict" };
  expect(await send({ ...received, id: "theirs" })).toMatchObject(conflict);
  expect(await send({ ...lamp, id: "new" })).toMatchObject(conflict);
  expect(await send(lamp, { mode: "reversal", receiptEntry: null })).toMatchObject(conflict);
  expect(await send({ ...lamp, storeId: "s2" })).toMatchObject({ error: "import-inventory-product-invalid" });
});
