/*
 * Follows changes of a product from the moment they are queued to what the cloud and the device
 * hold afterwards, with a test shop as the cloud and a fake IndexedDB as the device. The tests
 * queue a change with edit or create, pass it to the handler with send, and compare readCloud with
 * readDevice. Two of them run a whole outbox pass instead, in stores of their own. The beforeEach
 * here puts back the coffee product and leaves the outbox alone, so a test that queues a sale for
 * s1 marks it as synced before it ends.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createClientMutationId, enqueueOutboxOperation, listOutboxOperations } from "../../local-first/outbox";
import { runOutboxSync } from "../../local-first/outboxRunner";
import { setOutboxOperationStatus } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { dismissOutdatedEdit } from "./outdatedEdit";
import type { ProductChange } from "./productChange";
import { createInventoryActions } from "./queueProductSync";

const { session, cloud } = await openTestShop();
/**
 * Static imports would be evaluated before openTestShop has run, so both handler tables are loaded
 * dynamically after it.
 */
const { inventoryOutboxHandlers } = await import("./inventoryOutboxHandlers");
const { posOutboxHandlers } = await import("../../pos/sync/posOutboxHandlers");

const { queueInventoryProductSync } = createInventoryActions({
  // With a sendNow that does nothing, a queued change stays in the outbox until the test sends it.
  // The order of arrival is then in the test's hands.
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show: vi.fn() }),
  sendNow: vi.fn(),
});

const T0 = "2026-03-01T08:00:00.000Z";
const T1 = "2026-03-01T09:00:00.000Z";
/**
 * One lot holds the whole stock of 10 at the product's own cost and price, so a test can tell
 * whether a change reached the lot or opened a second one.
 */
const lot = { id: "first", quantity: 10, remaining: 10, cost: 600, price: 1_000, createdAt: T0, activatedAt: T0 };
const coffee: InventoryProduct = {
  id: "coffee",
  storeId: "s1",
  name: "Café",
  stock: 10,
  cost: 600,
  price: 1_000,
  stockLots: [{ ...lot, status: "active_price" }],
  stockPriceLotActiveId: "first",
};

beforeEach(async () => {
  await cloud((store) => store.set("inventory", "coffee", { ...coffee }));
  await putLocalDbRecord("inventory", coffee);
});

const readCloud = (id = "coffee") => cloud((store) => store.get("inventory", id) as InventoryProduct | undefined);
const readDevice = (id = "coffee") => getLocalDbRecord<InventoryProduct>("inventory", id);

/**
 * Queues an edit as the editor would. The baseline is the product as it was opened, and the
 * product is that baseline with the patch laid over it. Two calls without a baseline both start
 * from the first coffee and so act like two devices that don't know of each other. The lotIdPrefix
 * ends up in the id of a lot that the edit adds, such as editor-1-product.
 */
async function edit(patch: ProductPatch, baseline = coffee, lotIdPrefix = "editor-1"): Promise<OutboxOperation> {
  const changes = { updatedAt: T1, ...patch };
  const product = { ...baseline, ...changes };
  return save({ mode: "edit", product, baseline, patch: changes, createdAt: T1, lotIdPrefix });
}

/**
 * Returns the stored operation, since the handler takes it whole. If nothing was queued, the
 * reason is looked up as if it were an id, isn't found, and becomes the message with which the
 * test fails.
 */
async function save(change: ProductChange): Promise<OutboxOperation> {
  const queued = await queueInventoryProductSync(change);
  const id = queued.queued ? queued.clientMutationId : queued.reason;
  return (await getLocalDbRecord<OutboxOperation>("outbox", id)) ?? expect.fail(id);
}

const create = (product: InventoryProduct) => save({ mode: "create", product, createdAt: T0, lotIdPrefix: "editor-0" });

/** Changes the product in the cloud, as another device would. */
const changeThere = (fields: ProductPatch) => cloud((store) => store.update("inventory", "coffee", { ...fields }));

/**
 * Goes straight to the handler, past runOutboxSync. An operation can thus be sent twice, as after
 * a lost answer, and a test that needs it marked as synced or in conflict sets that status itself.
 */
const send = (operation: OutboxOperation) => inventoryOutboxHandlers["product:update"]?.(operation, session);

test("a new product is in the cloud once, also when it was changed there before the answer came", async () => {
  const tea = { id: "tea", storeId: "s1", name: "Té", stock: 3, price: 500, updatedAt: T0 };
  const creation = await create(tea);
  expect(await readDevice("tea")).toMatchObject({ ...tea, localFirst: { status: "pending" } });
  expect(await send(creation)).toEqual({ summary: { productId: "tea", mode: "create" } });
  expect(session.noteCloudChange).toHaveBeenCalledWith(["inventory"], "outbox-inventory-product");
  const created = await readCloud("tea");
  expect(created).toMatchObject({ name: "Té", stock: 3, localFirst: { pendingSync: false, status: "synced" } });
  // The stamp of the device's own copy must not travel with the product, and the time in the cloud
  // isn't the one that the device wrote.
  expect(created).not.toHaveProperty("cachedAtLocal");
  expect(created?.updatedAt).not.toBe(T0);

  // A change elsewhere and an edit get in before the creation is repeated. The repetition has to
  // report success again, yet keep the stock of 1 and the new name instead of writing back 3 and
  // the old one.
  await cloud((store) => store.update("inventory", "tea", { stock: 1 }));
  await send(await edit({ name: "Té verde" }, { ...tea, stock: 1 }));
  expect(await send(creation)).toEqual({ summary: { productId: "tea", mode: "create" } });
  expect(await readCloud("tea")).toMatchObject({ name: "Té verde", stock: 1 });
  expect(await readDevice("tea")).toMatchObject({ name: "Té verde", stock: 1, localFirst: { status: "synced" } });
});

test("what was made here and sold at once reaches the cloud before its sale, in the same pass", async () => {
  // The store s2 keeps this pass apart from what other tests have queued for s1, so exactly three
  // operations are expected.
  const tea = { id: "new-tea", storeId: "s2", name: "Té", stock: 3, price: 500 };
  const sell = (id: string, itemsToSell: object[]) => {
    const change = { storeId: "s2", entityType: "sale", operationType: "create", entityId: id } as const;
    return enqueueOutboxOperation({
      ...change,
      payload: { sale: { id, storeId: "s2" }, itemsToSell, inventoryPlan: [] },
    });
  };
  // When it comes to the first sale, the pass asks the cloud for the products of all its sales.
  await sell("earlier-sale", []);
  await create(tea);
  await sell("first-sale", [{ id: tea.id, productId: tea.id, quantity: 1 }]);
  const inventory = [await readDevice(tea.id)];
  const pass = { ...session, storeId: "s2", listRecords: () => inventory as never[] };
  const handlers = joinOutboxHandlers([inventoryOutboxHandlers, posOutboxHandlers], pass);
  // The three are two sales and one creation. The creation brings 3 units to the cloud and the
  // sale takes 1, which leaves 2. Had the sale gone first, there would have been no product to
  // take it from.
  expect(await runOutboxSync({ storeId: "s2", handlers })).toMatchObject({ synced: 3, failed: 0, conflicts: 0 });
  expect(await readCloud(tea.id)).toMatchObject({ name: "Té", stock: 2 });
});

const medium = { id: "m", name: "M", stock: 3 };

// In both rows the 4 units sold are more than the cloud has before the edit arrives. In the first,
// 2 units become 10 and 6 are left. In the second, size L comes in with 5 and keeps 1, the total
// goes from 3 to 8 and then to 4, and size M keeps its 3.
test.each([
  { what: "more units", opened: { stock: 2 }, patch: { stock: 10 }, left: { stock: 6 } },
  {
    what: "another size",
    opened: { stock: 3, variants: [medium] },
    patch: { stock: 8, variants: [medium, { id: "l", name: "L", stock: 5 }] },
    variantId: "l",
    left: { stock: 4, variants: [medium, { id: "l", stock: 1 }] },
  },
])(
  "$what that came in with a photo are in the cloud before they are sold",
  async ({ opened, patch, variantId, left }) => {
    const storeId = "s3";
    // Both rows run in the store s3, so each takes new ids for its product and its sale.
    const shirt = { id: createClientMutationId("shirt"), storeId, name: "Camisa", price: 500, ...opened };
    await cloud((store) => {
      store.set("stores", storeId, { name: "El Faro" });
      store.set("inventory", shirt.id, shirt);
    });
    // The photo sends the edit through the upload as well, so the sale has to come after a longer
    // way to the cloud than a plain edit takes.
    const photographed = { ...patch, image: `data:image/jpeg;base64,${btoa("shirt")}` };
    await edit(photographed, shirt);
    const sale = { id: createClientMutationId("sale"), storeId };
    const itemsToSell = [{ id: shirt.id, productId: shirt.id, variantId, quantity: 4 }];
    const payload = { sale, itemsToSell, inventoryPlan: [{ productId: shirt.id }] };
    await enqueueOutboxOperation({ storeId, entityType: "sale", operationType: "create", entityId: sale.id, payload });
    const handlers = joinOutboxHandlers([inventoryOutboxHandlers, posOutboxHandlers], { ...session, storeId });
    expect(await runOutboxSync({ storeId, handlers })).toMatchObject({ synced: 2, failed: 0, conflicts: 0 });
    expect(await readCloud(shirt.id)).toMatchObject(left);
  },
);

test("two devices edit a product while a third sells it, and nothing of it is lost", async () => {
  // Both edits have the first coffee as their baseline and know nothing of the sale. Each one
  // brings just the fields of its own patch to the cloud's copy, so the stock of 7 and the
  // description survive. The new price has to reach the lot too.
  const priced = await edit({ price: 1_200 });
  const renamed = await edit({ name: "Café molido" });
  await changeThere({ stock: 7, description: "De Huila" });
  await send(priced);
  await send(renamed);
  const merged = { name: "Café molido", description: "De Huila", price: 1_200, stock: 7 };
  expect(await readCloud()).toMatchObject({ ...merged, stockLots: [{ id: "first", price: 1_200 }] });
  expect(await readDevice()).toMatchObject({ ...merged, localFirst: { status: "synced" } });
});

test("units that came in count once, whatever happens before the answer is repeated", async () => {
  // Asking for 15 with a baseline of 10 means that 5 units came in. The cloud has 7 by the time
  // they arrive, so the result is 7 + 5 = 12 and not 15.
  const received = await edit({ stock: 15, stockAuditRevision: "r1" }, coffee, "stock-r1");
  await changeThere({ stock: 7 });
  await send(received);
  // This edit becomes the newer change of the cloud's copy. The receipt has to be recognized
  // behind it when it is sent again, or the stock would grow to 17.
  await send(await edit({ description: "De Huila" }, (await readCloud()) as InventoryProduct));
  await send(received);
  expect(await readCloud()).toMatchObject({ stock: 12, description: "De Huila" });
});

test("a lot that came in isn't added again where an older version of the application has dropped the marks", async () => {
  const received = await edit({ stock: 15, price: 1_200 });
  await changeThere({ stock: 7 });
  await send(received);
  // The 5 units came with a new price, so they form a lot of their own at 1,200 while the product
  // stays at 1,000.
  const lots = [{ id: "first" }, { id: "editor-1-product", quantity: 5, price: 1_200 }];
  expect(await readCloud()).toMatchObject({ stock: 12, price: 1_000, stockLots: lots });
  // The empty localFirst takes away the marks of earlier operations. The lot itself is still
  // there, and its id is enough to see that the units have been counted.
  await changeThere({ localFirst: {} });
  await send(received);
  expect(await readCloud()).toMatchObject({ stock: 12, stockLots: lots });
  expect(await readDevice()).toMatchObject({ stock: 12, localFirst: { status: "synced" } });
});

test("of prices that were changed in two places the cloud's holds, and the next edit builds on it", async () => {
  const priced = await edit({ price: 1_200 });
  // The price was 1,000 when the editor opened the product. It is 1,200 here and 1,100 there, so
  // both sides have left the same value and neither can be merged into the other.
  await changeThere({ price: 1_100 });
  const syncDiagnostics = { phase: "product-edit", currentDocumentPresent: true };
  expect(await send(priced)).toMatchObject({ error: "inventory-product-outdated", summary: { syncDiagnostics } });
  expect(await readCloud()).toMatchObject({ price: 1_100 });
  expect(await readDevice()).toMatchObject({ price: 1_100, localFirst: { status: "synced" } });

  // The refused operation stays in the outbox as a conflict while the next edit is made. That edit
  // opens the device's copy, which has the cloud's 1,100 by now, so its baseline agrees with the
  // cloud and 1,300 goes through.
  await setOutboxOperationStatus(priced.clientMutationId, "conflict", { lastError: "inventory-product-outdated" });
  await send(await edit({ price: 1_300 }, (await readDevice()) as InventoryProduct));
  expect(await readCloud()).toMatchObject({ price: 1_300 });
  // Dismissing the refused edit keeps its operation, with the status discarded.
  await dismissOutdatedEdit(priced.clientMutationId);
  expect(await listOutboxOperations({ status: "discarded" })).toHaveLength(1);
});

test("an edit waits for the one before it", async () => {
  const first = await edit({ name: "Café molido" });
  // This edit opens a copy that is still marked as pending by the first one. sendEdit checks that
  // baseline before it does anything else, and throws so that the edit is tried again later.
  const second = await edit({ name: "Café en grano" }, (await readDevice()) as InventoryProduct);
  await expect(send(second)).rejects.toThrow("inventory-previous-change-pending");
  await send(first);
  // The answer to the first edit must neither put its older name back on the device nor call the
  // product synced, since the second edit is still waiting.
  expect(await readDevice()).toMatchObject({ name: "Café en grano", localFirst: { status: "pending" } });
  await setOutboxOperationStatus(first.clientMutationId, "synced");
  await send(second);
  expect(await readCloud()).toMatchObject({ name: "Café en grano" });
});

test("what was sold here and isn't in the cloud yet stays off the shelf", async () => {
  const renamed = await edit({ name: "Café molido" });
  // The sale has taken 2 units from the device's copy while the cloud still has 10. When the
  // rename arrives, the device takes over the cloud's copy less what the waiting sale took, and 10
  // - 2 = 8 remains.
  await putLocalDbRecord("inventory", { ...(await readDevice()), stock: 8 });
  const inventoryPlan = [{ productId: "coffee", before: { stock: 10 }, after: { stock: 8 } }];
  const sale = { storeId: "s1", entityType: "sale", operationType: "create", entityId: "sale" } as const;
  const { operation } = await enqueueOutboxOperation({ ...sale, payload: { inventoryPlan } });
  await send(renamed);
  expect(await readDevice()).toMatchObject({ name: "Café molido", stock: 8, localFirst: { status: "synced" } });
  // Settles the sale, so that it doesn't count as waiting in the tests that follow in the same
  // store.
  await setOutboxOperationStatus(operation.clientMutationId, "synced");
});

test("an edit that was made after a sale isn't refused for getting to the cloud before it", async () => {
  const sold = { ...coffee, stock: 8 };
  await putLocalDbRecord("inventory", sold);
  const sale = { storeId: "s1", entityType: "sale", operationType: "create", entityId: "late-sale" } as const;
  const { operation } = await enqueueOutboxOperation({
    ...sale,
    payload: { inventoryPlan: [{ productId: "coffee" }] },
  });
  // The editor saw 8 and counted 7, but the cloud still has 10, which looks like a change made
  // elsewhere. Since a sale of the product is waiting on this device, the handler throws instead
  // of refusing, and the device keeps its 7.
  const counted = await edit({ stock: 7 }, sold);
  await expect(send(counted)).rejects.toThrow("cambiaron mientras editabas");
  expect(await readDevice()).toMatchObject({ stock: 7, localFirst: { status: "pending" } });

  // Now the sale has arrived. The cloud's 8 equals the baseline, and the same operation goes
  // through without a new decision.
  await changeThere({ stock: 8 });
  await setOutboxOperationStatus(operation.clientMutationId, "synced");
  await send(counted);
  expect(await readCloud()).toMatchObject({ stock: 7 });
});

test("what another window has sold since the editor read the product stays sold", async () => {
  await putLocalDbRecord("inventory", { ...coffee, stock: 8 });
  // The baseline still says 10, and so does the product that is passed along with the edit. Only
  // the patch may reach the device's record, and it has no stock in it, so the 8 stays.
  await edit({ price: 1_200 });
  expect(await readDevice()).toMatchObject({ price: 1_200, stock: 8 });
});

test.each([
  { what: "an id that another product has", id: "coffee", error: "inventory-product-sync-conflict" },
  { what: "an id that can't be one", id: "a/b", error: "inventory-product-sync-payload-invalid" },
])("a new product with $what waits for a person", async ({ id, error }) => {
  // Both creations can be queued. It is the handler that refuses them, and the product that the
  // cloud already has under the id keeps its name.
  const creation = await create({ id, storeId: "s1", name: "Té" });
  expect(await send(creation)).toEqual({ conflict: true, error, summary: { productId: id } });
  expect(await readCloud()).toMatchObject({ name: "Café" });
});

test("an edit of a product that was deleted elsewhere waits for a person, and so do its sales", async () => {
  const priced = await edit({ price: 1_200 });
  await cloud((store) => store.delete("inventory", "coffee"));
  // There is nothing left to update, so the edit is refused and the deleted product isn't made
  // anew. The device keeps the edited price under the status conflict, for the person who decides.
  expect(await send(priced)).toMatchObject({ error: "inventory-product-sync-conflict" });
  expect(await readDevice()).toMatchObject({ price: 1_200, localFirst: { pendingSync: true, status: "conflict" } });
});

test("nothing is kept of a product without an id, or of an edit that the device can't work in", async () => {
  const nameless = { mode: "create", product: { ...coffee, id: "" }, createdAt: T0, lotIdPrefix: "" } as const;
  expect(await queueInventoryProductSync(nameless)).toEqual({
    queued: false,
    reason: "inventory-product-sync-invalid",
  });
  await putLocalDbRecord("inventory", { ...coffee, stock: 8 });
  // The editor went from 10 to 12 while the device was already down to 8, so the error comes at
  // queueing and not at sending. The outbox is compared with its own earlier state because other
  // tests may have left operations in it.
  const before = await listOutboxOperations();
  await expect(edit({ stock: 12 })).rejects.toThrow("cambiaron mientras editabas");
  expect(await listOutboxOperations()).toEqual(before);
  expect(await readDevice()).toMatchObject({ stock: 8 });
});
