/*
 * Runs the outbox handlers for new sales and layaways against a backend started in this process,
 * with an in-memory IndexedDB as the device's own storage. `sell` builds an operation, `send`
 * hands it to its handler together with a pass from `beginPass`, and the assertions then look at
 * the answer, at the backend's data through `cloud` and at the device's records. The backend, the
 * device's database and the spies live as long as the file does. Tests therefore use ids of their
 * own, and a note that one of them leaves behind is still listed in the next.
 */
import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { startBackend } from "../../../backend/startBackend";
import { letDeviceIn } from "../../../backend/testing/letDeviceIn";
import { withStore } from "../../../backend/testing/storeData";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncSession } from "../../local-first/sync/syncSession";

/**
 * Port 0 lets the system choose a free port, so the address is known only once the backend has
 * started.
 */
const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
/**
 * Static imports are hoisted and would be evaluated before the stub above. Whatever may need the
 * backend's address is therefore imported here, after it.
 */
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { getCloudCopies } = await import("../../local-first/sync/cloudCopies");
const { posOutboxHandlers } = await import("./posOutboxHandlers");
const { isShortSale, letShortSalePass } = await import("./shortSales");
const { dismissStockNote, listStockNotes } = await import("./stockNotes");

/**
 * Passes a plain JSON identity where a Google ID token would go. Signing in also replaces the
 * current user of `backendAuth`, so the last call decides as whom later requests are sent.
 */
async function signIn(name: string): Promise<string> {
  const identity = JSON.stringify({ sub: name, email: `${name}@quorvi.test`, name, email_verified: true });
  return (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
}
const uid = await signIn("ana");
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});

/**
 * Stock figures in the tests are counted from these five units: a sale of two leaves 3, and a
 * repeated one must not leave 1.
 */
const coffee: InventoryProduct = { id: "coffee", storeId: "s1", name: "Café", stock: 5 };
/**
 * Opens the owner's data in the backend directly, so that preparing and checking a test doesn't
 * depend on the sync code under test.
 */
const cloud = <Result>(use: (store: PlainDocuments) => Result) => withStore(backend, uid, use);
const readCoffee = () => cloud((store) => store.get("inventory", "coffee")?.stock);
// Only the coffee is put back before a test. Sales, notes and the device's records carry over.
beforeEach(() => cloud((store) => store.set("inventory", "coffee", { ...coffee })));

const noteCloudChange = vi.fn();
const showRecords = vi.fn();
/** What one pass is given; the next one gets another. */
const beginPass = (isInvitedDevice = false, inventory = [coffee]): SyncSession => ({
  ownerUid: uid,
  storeId: "s1",
  profileId: "ana",
  isInvitedDevice,
  showRecords,
  dropRecords() {},
  noteCloudChange,
  // Answers with the products whichever collection is asked for; `as never` lets the one list pass
  // for records of any type.
  listRecords: () => inventory as never,
});

/**
 * The line's id equals the product's id, which the refusal test relies on when it names the
 * product in a conflict.
 */
const take = (quantity: number, id = "coffee") => [{ id, productId: id, quantity }];
/**
 * The start of the id chooses the entity type: `layaway-1` becomes a layaway, anything else a
 * sale. The type then decides both the key of the record in the payload and the handler that
 * `send` looks up.
 */
function sell(id: string, payload: object): OutboxOperation {
  const entityType = id.startsWith("layaway") ? "layaway" : "sale";
  const { itemsToSell: items } = { itemsToSell: take(1), ...payload };
  const record = { id, storeId: "s1", orderNumber: `Q-${id}`, sellerName: "Ana", updatedAt: "2026-01-01", items };
  const own = { [entityType]: record };
  // The mutation id is the entity's id, so building an operation twice with one id gives the cloud
  // the same change again, not a new one.
  const details = { clientMutationId: id, storeId: "s1", entityType, operationType: "create", entityId: id } as const;
  // The given payload is spread last: a test can replace the lines, and even the record itself, as
  // the one with lines typed by hand does.
  return createOutboxOperation({ ...details, payload: { ...own, itemsToSell: take(1), ...payload } });
}
/**
 * Calls the handler directly and returns its answer, so a refusal arrives as a value to compare.
 * Without a pass of its own, a call gets a new one and shares no earlier reads with the call
 * before.
 */
const send = (operation: OutboxOperation, pass = beginPass()) => {
  const handle = posOutboxHandlers[`${operation.entityType}:create` as "sale:create"];
  return handle?.(operation, pass);
};

test("of a sale that the cloud has, the outbox keeps only what people know it by", async () => {
  const operation = sell("sale-whole", { transactionType: "sale", inventoryPlan: [{ productId: "coffee" }] });
  await putLocalDbRecord("outbox", operation);
  await send(operation);
  // The entry in the outbox may be rewritten after the handler has answered, so the test polls for
  // it.
  await vi.waitFor(async () =>
    expect(await getLocalDbRecord("outbox", "sale-whole")).toMatchObject({ status: "synced", entityId: "sale-whole" }),
  );
  const sale = { id: "sale-whole", orderNumber: "Q-sale-whole" };
  const { payload } = (await getLocalDbRecord<OutboxOperation>("outbox", "sale-whole")) ?? {};
  // `toEqual` also fails on anything left over: the plan, the lines and the rest of the record
  // must be gone from the outbox. The device's own list of sales still has the lines.
  expect(payload).toEqual({ transactionType: "sale", sale, isShortened: true });
  expect(await getLocalDbRecord("sales", "sale-whole")).toMatchObject({ items: take(1) });
});

test.each([false, true])(
  "what is made to order says how much of it was there, also where others have sold it since: invited device %s",
  async (isInvited) => {
    const cake: InventoryProduct = { id: "cake", storeId: "s1", name: "Torta", stock: 2, madeToOrder: true };
    // The device counts two cakes while the cloud has none left. Of five sold, the till therefore
    // noted 3 to be made, and the cloud has to correct that to 5.
    await cloud((store) => store.set("inventory", "cake", { ...cake, stock: 0 }));
    const items = [{ id: "cake", productId: "cake", quantity: 5, madeToOrder: true, backorderQuantity: 3 }];
    // An invited device normally sends this plan as it is. A line that is made to order makes the
    // handler leave it out, because its count of what was there may be out of date.
    const inventoryPlan = buildInventoryPlan({ itemsToSell: items, activeInventory: [cake] });
    const id = `sale-cake-${isInvited}`;
    await send(sell(id, { itemsToSell: items, inventoryPlan }), beginPass(isInvited, [cake]));
    expect(await cloud((store) => store.get("sales", id))).toMatchObject({ items: [{ backorderQuantity: 5 }] });
  },
);

test("a sale reaches the cloud with its order, its advance and its stock, once", async () => {
  const order = { id: "sale-1-order", storeId: "s1" };
  const finance = { id: "advance-1", storeId: "s1", amount: 5_000 };
  // Nothing is stored for `discount`, so the sale also has to go through when a source that it
  // names isn't there.
  const sources = { savedCartId: "cart", cartApprovalId: "cart-prices", discountRequestId: "discount" };
  const cleanup = { ...sources, catalogOrderId: "", catalogOrderIds: [] };
  const operation = sell("sale-1", { order, finance, cleanup, itemsToSell: take(2) });
  await cloud((store) => {
    store.set("saved_carts", "cart", { storeId: "s1" });
    store.set("discount_requests", "cart-prices", { storeId: "s1" });
  });
  // Stands for the copy that waits on the device until the sale is sent; it must be gone at the
  // end of the test.
  await putLocalDbRecord("salesPending", operation.payload.sale as object);

  const ids = { saleId: "sale-1", orderId: "sale-1-order" };
  // Two coffees make one delta, so the count isn't one of units.
  expect(await send(operation)).toMatchObject({ summary: { ...ids, inventoryDeltaCount: 1 } });
  expect(noteCloudChange).toHaveBeenCalledWith(
    ["inventory", "sales", "orders", "finances", "saved_carts"],
    "outbox-pos",
  );
  const sale = await cloud((store) => store.get("sales", "sale-1"));
  expect(sale).toMatchObject({ clientMutationId: "sale-1", localFirst: { pendingSync: false, status: "synced" } });
  // The record was built with this date, so the cloud's copy must have got a time of its own.
  expect(sale?.updatedAt).not.toBe("2026-01-01");
  expect(await cloud((store) => store.get("saved_carts", "cart"))).toBeUndefined();
  expect(await cloud((store) => store.get("discount_requests", "cart-prices"))).toBeUndefined();

  // The answer was lost, and another device has changed the sale since.
  await cloud((store) => store.update("sales", "sale-1", { note: "Con azúcar" }));
  // Sending the same operation again must be recognised by its mutation id: the stock stays at 5 -
  // 2 = 3, and the device takes over the cloud's newer record, with its note, instead of writing
  // its own old one back.
  expect(await send(operation)).toMatchObject({ summary: { ...ids, deduplicated: true } });
  expect(await readCoffee()).toBe(3);
  const stored = await getLocalDbRecord("sales", "sale-1");
  expect(stored).toMatchObject({ note: "Con azúcar", updatedAt: sale?.updatedAt, localFirst: { status: "synced" } });
  expect(await getLocalDbRecord("salesPending", "sale-1")).toBeNull();
});

test.each([
  { id: "sale-x", meanwhile: { sale: "other" }, error: "duplicate-remote-id", details: { takenIds: ["sale-x"] } },
  { id: "sale-y", meanwhile: { order: "sale-y" }, error: "partial-remote-sync" },
  {
    id: "sale-z",
    itemsToSell: take(6),
    error: "stock-insufficient",
    conflict: { requested: 6, available: 5 },
    details: { untakenStock: [{ productId: "coffee", name: "Café", quantity: 1 }] },
  },
])("a sale that the cloud can't take waits for a person: $error", async (refused) => {
  const { id, meanwhile, itemsToSell = take(1), error, conflict, details } = refused;
  const order = { id: `${id}-order`, storeId: "s1" };
  await cloud((store) => {
    // The id is taken, but by another mutation, so this can't be an earlier attempt of the same
    // sale.
    if (meanwhile?.sale) store.set("sales", id, { storeId: "s1", clientMutationId: meanwhile.sale });
    // The order carries this sale's own mutation id while the sale itself is absent: half of a
    // change that should have arrived whole.
    if (meanwhile?.order) store.set("orders", order.id, { storeId: "s1", clientMutationId: meanwhile.order });
  });
  // Only the case that lacks stock lists conflicts: six wanted, five there. The other two must
  // answer with an empty list, not leave it out.
  const conflicts = conflict ? [expect.objectContaining({ productId: itemsToSell[0]?.id, ...conflict })] : [];
  const summary = { saleId: id, orderId: order.id, conflicts, ...details };
  expect(await send(sell(id, { order, itemsToSell }))).toEqual({ conflict: true, error, summary });
  const localFirst = { status: "conflict", pendingSync: true, conflicts };
  expect(await getLocalDbRecord("sales", id)).toMatchObject({ localFirst });
  // `pendingSync` stays true and the record stays in this list, because the sale hasn't reached
  // the cloud. Nothing was taken for it either, so the coffee is still at 5.
  expect(await getLocalDbRecord("salesPending", id)).toMatchObject({ localFirst });
  expect(await readCoffee()).toBe(5);
});

/**
 * A group of supplies that has cups but no lids, so a dish that needs both can be taken only in
 * part.
 */
const kitchen = {
  id: "kitchen",
  storeId: "s1",
  name: "Cocina",
  componentGroup: true,
  stock: 9,
  componentItems: [{ id: "cup", name: "Vaso", stock: 9 }],
};
/**
 * One dish takes two cups and one lid. Three of them need 6 cups, which leaves 9 - 6 = 3, and 3
 * lids, which the group doesn't have. Their name can then come only from `componentName`.
 */
const recipe = {
  componentStockEnabled: true,
  componentGroupId: "kitchen",
  componentRequirements: [
    { groupId: "kitchen", componentId: "cup", quantity: 2 },
    { groupId: "kitchen", componentId: "lid", componentName: "Tapa", quantity: 1 },
  ],
};

test.each([
  {
    gone: "its product",
    sold: { id: "tea", name: "Té" },
    untaken: { productId: "tea", name: "Té", quantity: 3 },
  },
  {
    gone: "its product, moved to another store",
    product: { id: "moved", storeId: "s2", name: "Té", stock: 9 },
    sold: { id: "moved", name: "Té" },
    untaken: { productId: "moved", name: "Té", quantity: 3 },
  },
  {
    gone: "its variant",
    product: { id: "shirt", storeId: "s1", name: "Camisa", variants: [{ id: "m", name: "M", stock: 9 }], stock: 9 },
    sold: { id: "shirt", name: "Camisa", variantId: "s", variantName: "S" },
    untaken: { productId: "shirt", name: "Camisa (S)", quantity: 3 },
  },
  {
    gone: "a dish, and one of the two supplies that it takes",
    product: kitchen,
    sold: { id: "juice", name: "Jugo", ...recipe },
    untaken: { productId: "kitchen", componentId: "lid", name: "Tapa", quantity: 3 },
    left: { stock: 3 },
  },
])("what was sold before $gone was gone is in the books whole, and takes the rest", async (sale) => {
  // A case without `product` puts the coffee back once more, which changes nothing. Where `left`
  // isn't given, the stored product has to keep its stock: one in another store, or one without
  // the sold variant, must not be touched.
  const { gone, product = coffee, sold, untaken, left = { stock: product.stock } } = sale;
  await cloud((store) => store.set("inventory", product.id, { ...product }));
  const itemsToSell = [
    { productId: "coffee", name: "Café", quantity: 2 },
    { productId: sold.id, quantity: 3, ...sold },
  ];
  // The line typed by hand has no product behind it. It belongs in the books but is left out of
  // `itemsToSell`, and must not be reported as missing.
  const items = [{ id: "typed", name: "Bolsa", manual: true, quantity: 1 }, ...itemsToSell];
  const id = `sale-without-${gone}`;
  const record = { id, storeId: "s1", items };
  const order = { ...record, id: `${id}-order` };
  // The second round sends the same sale with a new pass. It has to give the same answer and the
  // same books, and take no more coffee: 5 - 2 = 3 both times.
  for (const pass of [beginPass(), beginPass()]) {
    const sent = await send(sell(id, { sale: record, order, itemsToSell }), pass);
    expect(sent).toMatchObject({ summary: { untakenStock: [untaken] } });
    // What is missing is written on the third line alone, the one that lacks it; the other two
    // stay as they were sold.
    const noted = [...items.slice(0, 2), { ...items[2], untakenStock: [untaken] }];
    expect(await cloud((store) => store.get("sales", id)?.items)).toEqual(noted);
    expect(await cloud((store) => store.get("orders", order.id)?.items)).toEqual(noted);
    expect(await getLocalDbRecord("sales", id)).toMatchObject({ items: noted, localFirst: { status: "synced" } });
    if (product !== coffee) expect(await cloud((store) => store.get("inventory", product.id))).toMatchObject(left);
    expect(await readCoffee()).toBe(3);
    // Somebody hears of it until they have read it, also when only the second answer came through.
    const notes = await listStockNotes("s1");
    expect(notes).toMatchObject([{ operation: { clientMutationId: id }, untakenStock: [untaken] }]);
    // Emptying the list here makes the second round prove that the note is written again.
    await Promise.all(notes.map(dismissStockNote));
  }
});

// Six are sold with five in stock, so the person reads that 1 is missing. With five left that is
// still true and no note is due. With three left, 3 are missing, more than was read, so a note is
// kept. With six left nothing is missing.
test.each([
  { meanwhile: "nobody has bought", left: 5, missing: 1, isTold: false },
  { meanwhile: "others have bought two more", left: 3, missing: 3, isTold: true },
  { meanwhile: "one came in", left: 6, missing: 0, isTold: false },
])("a person lets a sale of 6 pass that lacks 1, and $meanwhile: told of the rest $isTold", async (passed) => {
  const { left, missing, isTold } = passed;
  const id = `sale-passed-${left}`;
  const sale = sell(id, { itemsToSell: take(6) });
  // The defaults give both fields a type and a value even if the handler answers with nothing.
  const { error: lastError, summary: providerResult } = { error: "", summary: {}, ...(await send(sale)) };
  // Stores the refusal by hand. `providerResult` matters: `isShortageRead` compares what is
  // missing later with the `untakenStock` in it.
  const refused: OutboxOperation = { ...sale, status: "conflict", lastError, providerResult };
  await putLocalDbRecord("outbox", refused);
  expect([sale, refused].map(isShortSale)).toEqual([false, true]);
  await cloud((store) => store.update("inventory", "coffee", { stock: left }));

  await letShortSalePass(refused);
  // The permission is written to the outbox only, so the operation has to be read back; `sale`
  // still lacks `acceptsShortage`.
  const operation = (await getLocalDbRecord<OutboxOperation>("outbox", id)) ?? expect.fail();
  expect(operation).toMatchObject({ status: "pending", lastError: "" });
  const untakenStock = [{ productId: "coffee", name: "Café", quantity: missing }];
  expect(await send(operation)).toMatchObject({ summary: missing ? { untakenStock } : { inventoryDeltaCount: 1 } });
  // In each case the sale takes what there is, 5, 3 or 6 units, and never pushes the stock below
  // zero.
  expect(await readCoffee()).toBe(0);
  const notes = await listStockNotes("s1");
  expect(notes).toMatchObject(isTold ? [{ operation: { acceptsShortage: true }, untakenStock }] : []);
  await Promise.all(notes.map(dismissStockNote));
});

test("of two tills that sold the last bag without a network, the second waits until there is another", async () => {
  await cloud((store) => store.update("inventory", "coffee", { stock: 2 }));
  // One pass is used for three sends, so what it has read or written before can be out of date by
  // the next.
  const there = beginPass();
  await send(sell("sale-there-1", {}), there);
  await send(sell("sale-here", {}));
  // Its pass still knows of one bag.
  const late = sell("sale-there-2", {});
  // The pass counts 2 - 1 = 1 bag, but the other till has taken that one. The cloud's count has to
  // decide, so the sale is refused.
  expect(await send(late, there)).toMatchObject({ error: "stock-insufficient" });
  await cloud((store) => store.update("inventory", "coffee", { stock: 3 }));
  // And now it knows of none.
  expect(await send(late, there)).toMatchObject({ summary: { inventoryDeltaCount: 1 } });
  // Three bags less the late sale. Had the pass trusted the zero it learned from the refusal, the
  // sale would still be waiting.
  expect(await readCoffee()).toBe(2);
});

test("a unit sold under a code counts as one of the others where another till has sold what was counted there", async () => {
  // Two units are in stock but none is counted under the code. The sale takes one of the two, and
  // the code stays at 0 instead of going to -1.
  const barcodes = [{ code: "A", quantity: 0 }];
  await cloud((store) => store.update("inventory", "coffee", { stock: 2, barcodes }));
  const itemsToSell = [{ productId: "coffee", barcodeCode: "A", quantity: 1 }];
  const summary = { saleId: "sale-coded", inventoryDeltaCount: 1 };
  expect(await send(sell("sale-coded", { itemsToSell }))).toMatchObject({ summary });
  expect(await cloud((store) => store.get("inventory", "coffee"))).toMatchObject({ stock: 1, barcodes });
});

test("a phone that was sold, brought back and sold again leaves under its own code", async () => {
  const barcodes = ["A", "B"].map((code) => ({ code, quantity: 1 }));
  const phone: InventoryProduct = { id: "phone", storeId: "s1", name: "Celular", stock: 2, barcodes };
  const itemsToSell = [{ productId: phone.id, barcodeCode: "A", quantity: 1 }];
  const pass = beginPass(false, [phone]);
  for (const id of ["sale-first", "sale-again"]) {
    // Puts the phone back in the cloud behind the back of the pass, which still knows code A as
    // sold from the first round. Going by that, the second sale would leave A at 1, as if one of
    // the uncounted units had gone.
    await cloud((store) => store.set("inventory", phone.id, { ...phone }));
    await send(sell(id, { itemsToSell }), pass);
  }
  const left = [
    { code: "A", quantity: 0 },
    { code: "B", quantity: 1 },
  ];
  expect(await cloud((store) => store.get("inventory", phone.id))).toMatchObject({ stock: 1, barcodes: left });
});

test("of two tills that charged one saved cart without a network, a person hears of the second", async () => {
  const cleanup = { savedCartId: "shared", isSavedCartShared: true, catalogOrderIds: [] };
  await cloud((store) => store.set("saved_carts", "shared", { storeId: "s1" }));
  const listNotes = async () => (await listStockNotes("s1")).map(({ operation }) => operation.entityId);
  // Both sales name the same cart. The first one removes it, so the second finds it gone without
  // having removed it itself.
  const [first, second] = [sell("sale-counter", { cleanup }), sell("sale-phone", { cleanup })];
  await send(first);
  // Its own answer was lost: nobody else has charged the cart.
  await send(first);
  // An empty list also requires that the tests above have dismissed their notes.
  expect(await listNotes()).toEqual([]);
  expect(await send(second)).toMatchObject({ summary: { saleId: "sale-phone" } });
  expect(await listNotes()).toEqual(["sale-phone"]);
  // Both sales count, since both were charged: 5 - 1 - 1 = 3. The repeated one takes nothing.
  expect(await readCoffee()).toBe(3);
});

test("a saved cart stays, and a person hears of it, if a colleague has put more into it before its sale arrived", async () => {
  const [soldState, laterState] = ["2026-03-01T08:00:00.000Z", "2026-03-01T09:00:00.000Z"];
  // `savedCartState` is the cart's `updatedAt` at the time of the sale. At 08:00 in both places
  // the cart is removed; once the cloud says 09:00, it holds something that this sale didn't
  // charge.
  const cleanup = { savedCartId: "tab", isSavedCartShared: true, savedCartState: soldState, catalogOrderIds: [] };
  const readCart = () => cloud((store) => store.get("saved_carts", "tab"));
  await cloud((store) => store.set("saved_carts", "tab", { storeId: "s1", updatedAt: soldState }));
  await send(sell("sale-same", { cleanup }));
  expect(await readCart()).toBeUndefined();

  await cloud((store) => store.set("saved_carts", "tab", { storeId: "s1", updatedAt: laterState }));
  const operation = sell("sale-changed", { cleanup });
  // The repeat must not remove the cart either, though the sale is in the cloud by then.
  for (const _attempt of ["first", "again"]) {
    expect(await send(operation)).toMatchObject({ summary: { saleId: "sale-changed" } });
    expect(await readCart()).toBeDefined();
  }
  // Looks for one note among others, because the test above leaves its own in the list.
  expect(await listStockNotes("s1")).toContainEqual(
    expect.objectContaining({ operation: expect.objectContaining({ entityId: "sale-changed" }), isCartChanged: true }),
  );
  expect(await readCoffee()).toBe(3);
});

test("a sale that another window has sent meanwhile isn't short of the stock that it took itself", async () => {
  const [here, there] = [beginPass(), beginPass()];
  const operation = sell("sale-windows", { itemsToSell: take(5) });
  // Makes the first pass look for the sale before it exists, so that it goes on believing the sale
  // isn't in the cloud.
  await getCloudCopies(here).get("sales", "sale-windows");
  await send(operation, there);
  // The other window has taken all five, so judged by stock alone this would be refused as short.
  // It has to be recognised as the same sale first.
  expect(await send(operation, here)).toMatchObject({ summary: { deduplicated: true } });
  expect(await readCoffee()).toBe(0);
});

test("a sale of a product that is still on its way waits for it, but not for a profile that may send it", async () => {
  // Only the device knows this product. The sold line carries no name, so the one in the error
  // below must come from this record.
  const localFirst = { pendingSync: true, status: "pending", clientMutationId: "new-tea" };
  await putLocalDbRecord("inventory", { id: "tea", storeId: "s1", name: "Té", localFirst });
  // No page has read the products yet.
  const sendSale = () => send(sell("sale-tea", { itemsToSell: take(1, "tea") }), beginPass(false, []));
  // Waiting is a thrown error, not an answer with `conflict`: no person has to decide anything,
  // and the sale can be tried again later.
  await expect(sendSale()).rejects.toThrow("Té todavía no se ha sincronizado.");

  // The product's own operation has failed for lack of permission, so waiting for it could last
  // for ever. The sale now goes through and reports the tea as untaken.
  const refused = { status: "failed", lastError: "Missing or insufficient permissions.", payload: {} };
  await putLocalDbRecord("outbox", { clientMutationId: "new-tea", ...refused });
  const untakenStock = [expect.objectContaining({ productId: "tea", quantity: 1 })];
  expect(await sendSale()).toMatchObject({ summary: { untakenStock } });
});

test("an invited device sends what it took, and asks the cloud when that is refused", async () => {
  // Requests now go out as the device, while `uid` still names the owner whose data it works on.
  const deviceUid = await signIn("counter");
  // Signs the owner in again even if the test fails, since later tests count on it. The empty
  // `then` drops the uid that the hook has no use for.
  onTestFinished(() => signIn("ana").then(() => {}));
  const seller = { id: "luis", storeId: "s1", role: "seller" };
  await letDeviceIn(backend, { ownerUid: uid, deviceUid, storeId: "s1", profile: seller });
  const itemsToSell = take(2);
  const inventoryPlan = buildInventoryPlan({ itemsToSell, activeInventory: [coffee] });
  // Every entry is there twice. Two units may still leave only once: 5 - 2 = 3, not 1.
  const damagedPlan = [...inventoryPlan, ...inventoryPlan];
  await send(sell("sale-damaged", { itemsToSell, inventoryPlan: damagedPlan }), beginPass(true));
  expect(await readCoffee()).toBe(3);

  await cloud((store) => store.set("inventory", "coffee", { ...coffee }));
  const operation = sell("sale-invited", { itemsToSell, inventoryPlan });
  for (const _attempt of [1, 2]) expect(await send(operation, beginPass(true))).not.toHaveProperty("conflict");
  expect(await readCoffee()).toBe(3);

  // One was deleted, and the other moved to another store, of which this device may know nothing.
  const tart = { id: "tart", storeId: "s1", name: "Torta", stock: 5 };
  const flan = { id: "flan", storeId: "s1", name: "Flan", stock: 5 };
  // The tart is never stored in the cloud, and the flan is there under another store. Both have to
  // come back as untaken, while the coffee is taken.
  await cloud((store) => store.set("inventory", flan.id, { ...flan, storeId: "s2" }));
  const soldTogether = [...take(1), ...take(1, tart.id), ...take(1, flan.id)];
  const knownPlan = buildInventoryPlan({ itemsToSell: soldTogether, activeInventory: [coffee, tart, flan] });
  // The plan was built as if all three were in stock, so it asks for changes that the cloud can't
  // make.
  const withDeleted = sell("sale-deleted", { itemsToSell: soldTogether, inventoryPlan: knownPlan });
  // The first answer is lost.
  for (const attempt of [withDeleted, { ...withDeleted, status: "syncing" } as const]) {
    const untakenStock = [tart, flan].map(({ id: productId }) => ({ productId, quantity: 1 }));
    expect(await send(attempt, beginPass(true))).toMatchObject({ summary: { untakenStock } });
  }
  // From 3 to 2: the two attempts together take one coffee.
  expect(await readCoffee()).toBe(2);

  await cloud((store) => store.update("inventory", "coffee", { stock: 1 }));
  // The plan and the pass both still count five. The available 1 in the conflict can therefore
  // only come from asking the cloud after the refusal.
  const short = await send(sell("sale-short", { itemsToSell, inventoryPlan }), beginPass(true));
  expect(short).toMatchObject({
    error: "stock-insufficient",
    summary: { conflicts: [{ requested: 2, available: 1 }] },
  });
});

test.each([
  { catalogOrderMode: "order", orders: "processed", forms: "new" },
  { catalogOrderMode: "form", orders: undefined, forms: "processed" },
])("what a buyer sent leaves the inbox once it is sold: $catalogOrderMode", async ({ catalogOrderMode, ...left }) => {
  const entry = { ownerUid: uid, storeId: "s1", status: "new" };
  // What buyers send isn't kept in the owner's own data, so this goes to the database itself, and
  // an entry names its owner in a field.
  const inbox = <Result>(use: (store: PlainDocuments) => Result) =>
    backend.database.change((draft) => use(new PlainDocuments(draft, "")));
  await inbox((store) => {
    store.set("public_catalog_orders", "order", entry);
    store.set("public_customer_forms", "form", entry);
  });
  // The order is named twice, and `gone` stands for entries that no longer exist. Neither may keep
  // the others from being closed.
  const cleanup = {
    catalogOrderId: "order",
    catalogOrderIds: ["order", "gone"],
    catalogOrderMode,
    publicFormIds: ["form", "gone"],
  };
  await send(sell(`sale-${catalogOrderMode}`, { cleanup }));
  const statusOf = (collection: string, id: string) => inbox((store) => store.get(collection, id)?.status);
  // With the mode `order` the form stays new. With `form` the form is processed, and the order has
  // no status left to read.
  expect(await statusOf("public_catalog_orders", "order")).toBe(left.orders);
  expect(await statusOf("public_customer_forms", "form")).toBe(left.forms);
});

test("store credit reaches the cloud with the order that shows it", async () => {
  const order = { id: "layaway-1-order", storeId: "s1" };
  // The prefix `layaway` sends this to the layaway's handler, which has to keep the same rules as
  // a sale: one unit taken, 5 - 1 = 4, and nothing more on a repeat.
  const operation = sell("layaway-1", { order, cleanup: { savedCartId: "aside" } });
  await cloud((store) => store.set("saved_carts", "aside", { storeId: "s1" }));
  const ids = { layawayId: "layaway-1", orderId: order.id };
  expect(await send(operation)).toMatchObject({ summary: { ...ids, inventoryDeltaCount: 1 } });
  expect(await send(operation)).toMatchObject({ summary: { ...ids, deduplicated: true } });
  expect(await readCoffee()).toBe(4);
  expect(await cloud((store) => store.get("saved_carts", "aside"))).toBeUndefined();
  expect(await getLocalDbRecord("layaways", "layaway-1")).toMatchObject({ localFirst: { status: "synced" } });
  // Unlike a sale, which may come alone, a layaway without its order is refused.
  expect(await send(sell("layaway-2", {}))).toMatchObject({ error: "layaway-create-payload-invalid" });
});
