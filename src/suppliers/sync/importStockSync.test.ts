/*
 * Sends planned stock changes of imports through the real handler to the cloud of a test shop,
 * then checks the answer and the product stored there. `plan` builds the operation, `send` passes
 * it to the handler and `readCloud` fetches the result. The tests share one cloud, so those that
 * store products use ids of their own.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { planImportStockOperations } from "../imports/importStockChange";

const { session, cloud } = await openTestShop();
/**
 * Loaded only once the shop is open. A static import would run before `openTestShop`.
 */
const { syncImportInventoryProduct } = await import("./importStockSync");

const importSource = { importId: "may", importItemId: "item", receiptId: "r1", quantity: 10, unitCost: 70 };
const product: InventoryProduct = { id: "lamp", storeId: "s1", name: "Lámpara", stock: 10, cost: 70, importSource };

/**
 * `fields` changes the product, `known` the line around it, such as the ordered quantity. The
 * product's `importSource` can thus name another receipt than the line's `r1`.
 */
function plan(fields: object, mode: "apply" | "reversal" = "apply", known: object = {}) {
  const receiptEntry = { itemId: "item", stockToEnter: 10 };
  const line = { mode, product: { ...product, ...fields }, importId: "may", receiptId: "r1", receiptEntry, ...known };
  const [operation] = planImportStockOperations({ storeId: "s1", profileId: "ana" }, [line]);
  return operation ?? expect.fail("nothing to send");
}
const send = (...planned: Parameters<typeof plan>) => syncImportInventoryProduct(plan(...planned), session);
const readCloud = (id: string) => cloud((store) => store.get("inventory", id));

test("a product that another device has made from the same import gets its units too", async () => {
  expect(plan({}).idempotencyKey).toBe("s1:product:apply:lamp:may:item:r1");
  expect(await send({})).toEqual({ summary: { productId: "lamp", sourceKey: "may:item:r1" } });
  // The other receipt makes the key `may:item:r2`, so these units aren't taken for the first ones:
  // 10 + 10 = 20.
  await send({ importSource: { ...importSource, receiptId: "r2" } });
  expect(await readCloud("lamp")).toMatchObject({ stock: 20, importSources: [{ receiptId: "r2" }] });
});

test("goods that another till has put into another product come in once", async () => {
  const entered = { ...importSource, importId: "june" };
  const inventoryTransfer = { importedItemIds: ["item"], inventoryProductIds: ["lantern"] };
  // The other till's work: all ten ordered units of the item already lie in `lantern`.
  await cloud((store) => {
    store.set("imports", "june", { storeId: "s1", items: [{ id: "item", quantity: 10 }], inventoryTransfer });
    store.set("inventory", "lantern", { storeId: "s1", stock: 16, importSources: [entered] });
    store.set("inventory", "old lamp", { storeId: "s1", stock: 3 });
  });
  const source = { ...entered, receiptId: "r2" };
  const enter = async (id: string, isFirstEntry: boolean) => {
    // Each call gets its own receipt, so the last one isn't mistaken for a repeat of the one
    // before.
    const receiptId = `${id} ${isFirstEntry}`;
    await send({ id, importSource: { ...source, receiptId } }, "apply", { orderedQuantity: 10, isFirstEntry });
    return (await readCloud(id))?.stock;
  };
  // The product is still created, but its prepared 10 units are taken out again, as they are in
  // `lantern`.
  expect(await enter("new lamp", true)).toBe(0);
  expect(await enter("old lamp", true)).toBe(3);
  // A till that knows of the first ten units did receive more than were ordered, so they are added.
  expect(await enter("old lamp", false)).toBe(13);
});

test("goods whose product somebody has deleted since don't bring it back, and the person is told", async () => {
  const entry = plan({ id: "deleted" });
  await syncImportInventoryProduct(entry, session);
  await cloud((store) => store.delete("inventory", "deleted"));
  const refusal = { conflict: true, error: "inventory-product-sync-conflict" };
  // The same operation goes out a second time. With no product in the cloud, the answer comes from
  // `refuseProduct` instead of being the id conflict.
  expect(await syncImportInventoryProduct(entry, session)).toMatchObject(refusal);
  expect(await syncImportInventoryProduct(plan({ id: "deleted" }, "reversal"), session)).toMatchObject(refusal);
  expect(await readCloud("deleted")).toBeUndefined();
});

test.each<[why: string, cloudProduct: object | undefined, ...sent: Parameters<typeof plan>]>([
  ["it is another store's", { storeId: "s2", stock: 1 }, {}],
  ["its stock lies in variants by now", { storeId: "s1", variants: [{ id: "m", name: "M", stock: 1 }] }, {}],
])("the cloud refuses units where %s", async (_, cloudProduct, fields, mode) => {
  // A fresh id keeps each case away from products of the other tests.
  const id = crypto.randomUUID();
  if (cloudProduct) await cloud((store) => store.set("inventory", id, { ...cloudProduct }));
  const conflict = { conflict: true, error: "import-inventory-product-id-conflict" };
  expect(await send({ ...fields, id }, mode)).toMatchObject(conflict);
  expect(await readCloud(id)).toEqual(cloudProduct);
});

// Here the sent product itself names another store than its operation, so the handler refuses
// before it writes anything.
test("another store's product isn't sent", async () => {
  expect(await send({ storeId: "s2" })).toMatchObject({ error: "import-inventory-product-invalid" });
});
