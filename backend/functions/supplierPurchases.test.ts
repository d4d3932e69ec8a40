/*
 * Tests how purchases are taken back, and what somebody who buys may write along with one, through
 * real clients of a running backend. `openShop` has to come first in each test: it sets the shared
 * `owner`, whom `read` and `call` use to find the shop. Eva's client then acts at the counter, the
 * owner's shows what an administrator may do, and `read` looks at what was really stored. Most
 * numbers start from 15 units of tea, 10 of which came with the purchase `p1`.
 */
import { deleteDoc, doc, setDoc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { StockHistoryPage } from "../../src/goods/stock/stockAudit";
import { correctCountedStock } from "../../src/inventory/counts/countedStock";
import { collectPurchaseMovementRows } from "../../src/inventory/movements/purchaseMovements";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";

/**
 * One backend serves all tests, which stay apart because each shop has an owner of its own.
 */
let backend: Backend;
/** The owner of the test's own shop. */
let owner: Client;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/**
 * The lot explains 10 of the 15 units. The other 5 belong to no lot, so taking back 10 leaves 5.
 */
const lot = { id: "may", variantId: "", quantity: 10, remaining: 10, cost: 100, createdAt: "2026-05-02T09:00:00.000Z" };
const tea = { storeId: "s1", name: "Té", stock: 15, cost: 100, price: 200, stockLots: [lot] };

let shopCount = 0;

/** Opens a shop that has bought tea, and lets Eva in, who works at its counter. */
async function openShop(permissions: string[] = []): Promise<Client> {
  // The counter gives each owner a new address, such as ana-1 and then ana-2, so the ids "s1",
  // "tea" and "p1" can be used again without meeting an earlier test's records.
  owner = await connectClient(backend, { email: `ana-${++shopCount}@quorvi.test` });
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { name: "El Faro" });
    account.set("inventory", "tea", tea);
    account.set("supplier_purchases", "p1", { storeId: "s1", items: [{ productId: "tea", quantity: 10 }] });
  });
  const counter = await connectClient(backend, { email: "eva@quorvi.test" });
  const profile = { id: "eva", name: "Eva", role: "sales", permissions };
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: counter.uid, storeId: "s1", profile });
  return counter;
}

const read = (collection: string, id: string) =>
  withStore(backend, owner.uid, (account) => account.get(collection, id));

/**
 * The place names the owner's shop even when Eva's client calls, since she works in an account
 * that isn't hers.
 */
async function call<Answer = unknown>({ functions }: Client, name: string, request: object): Promise<Answer> {
  const place = { ownerUid: owner.uid, storeId: "s1" };
  return (await httpsCallable<object, Answer>(functions, name)({ ...place, ...request })).data;
}

/**
 * Each commit gets a new key. With a repeated one it could pass for the same operation sent twice.
 */
let operationCount = 0;

const commit = (client: Client, request: object) =>
  call(client, "inventoryCommitMutation", {
    idempotencyKey: `operation:${++operationCount}`,
    writes: [],
    inventoryDeltas: [],
    ...request,
  });

const write = (collectionName: string, id: string, data: PlainRecord, mode = "set") => ({
  collectionName,
  id,
  mode,
  data,
});

const denied = { code: "functions/permission-denied" };

// Eva may delete an expense that she paid herself, or any of these if she has "finances". The
// expense is dealt with after the goods in the same call, so a stock of 15 in the first row shows
// that a refusal there also undoes the goods.
test.each([
  { payer: "ana", permissions: [], stock: 15 },
  { payer: "eva", permissions: [], stock: 5 },
  { payer: "ana", permissions: ["finances"], stock: 5 },
])("Eva, who may $permissions, takes back what $payer has paid: $stock are left", async (given) => {
  const { payer, permissions, stock } = given;
  const counter = await openShop(permissions);
  await withStore(backend, owner.uid, (account) => {
    account.update("inventory", "tea", { stockLots: [] });
    // The expense belongs to a shift. The cancellation has to clear `shiftId` before it deletes
    // the expense, and the rows that succeed go through that.
    const expense = { storeId: "s1", type: "expense", amount: 1_000, profileId: payer, shiftId: "turn" };
    account.set("finances", "e1", { ...expense, supplierPurchaseId: "p1" });
  });
  // A refusal becomes its code, so refused and accepted rows can go through the same checks.
  const answer = await call(counter, "supplierPurchaseCancel", { purchaseId: "p1" }).catch(({ code }) => code);

  const isDone = stock === 5;
  expect(await read("inventory", "tea")).toMatchObject({ stock });
  expect((await read("finances", "e1")) === undefined).toBe(isDone);
  if (!isDone) expect(answer).toBe("functions/permission-denied");
  else expect(await read("supplier_purchases", "p1")).toMatchObject({ canceledByProfileName: "Eva" });
});

/**
 * Long enough that one such field nearly fills a document of Firestore, which holds at most 1 MiB.
 */
const long = "x".repeat(900_000);
const bought = { storeId: "s1", items: [{ productId: "tea", quantity: 10 }] };
const brought = { ...lot, id: "june" };

/** What many made-up purchases have left. */
const lots = Array.from({ length: 9 }, () => ({ ...lot, createdAt: "x".repeat(45_000) }));

// `known` is what the product holds beforehand, one ordinary lot if it is left out. Only the row
// with `isTaken` may be written by Eva.
test.each<{ what: string; fields: PlainRecord; known?: PlainRecord[]; isTaken?: true }>([
  { what: "a new lot", fields: { stockLots: [lot, brought], supplierIds: ["sol"], cost: 90 }, isTaken: true },
  { what: "an empty place among the lots", fields: { stockLots: [lot, null] } },
  { what: "no list of lots", fields: { stockLots: "may" } },
  { what: "a lot of a megabyte", fields: { stockLots: [lot, { ...brought, createdAt: long }] } },
  { what: "more lots than leave room for a sale", fields: { stockLots: [...lots, brought] }, known: lots },
  { what: "a cost in words", fields: { cost: "90" } },
  { what: "a cost below 0", fields: { cost: -90 } },
  { what: "a supplier's name of a megabyte", fields: { supplierNameSnapshot: long } },
  { what: "a supplier who is a record", fields: { primarySupplierId: { id: "sol" } } },
  { what: "suppliers of a megabyte", fields: { supplierIds: [long] } },
])("whoever buys, and may not edit products, writes nothing into one but what came in: $what", async (given) => {
  const counter = await openShop();
  await withStore(backend, owner.uid, (account) =>
    account.update("inventory", "tea", { stockLots: given.known ?? [lot] }),
  );
  // The purchase and the change to the product go in one commit, because the purchase is what
  // entitles Eva to touch the product. There are no deltas, so the stock stays at 15.
  const buy = (by: Client) =>
    commit(by, {
      writes: [write("supplier_purchases", "p2", bought), write("inventory", "tea", given.fields, "update")],
    });
  if (given.isTaken) await buy(counter);
  else await expect(buy(counter)).rejects.toMatchObject(denied);
  // The owner writes the very same fields and succeeds, so the refusals above depend on who
  // writes.
  await buy(owner);
  // Whatever the product now holds, even "may" instead of a list of lots, the counter must still
  // be able to sell from it: 15 - 1 = 14.
  const sale = write("sales", "s", { storeId: "s1", items: [{ productId: "tea", quantity: 1 }] });
  await commit(counter, { writes: [sale], inventoryDeltas: [{ productId: "tea", stockDelta: -1 }] });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 14 });
});

test("goods that leave with a purchase that never was leave a trace, which only an administrator deletes", async () => {
  const counter = await openShop();
  // The quantity is text with a decimal comma. It has to be read as 5, which takes the stock from
  // 15 to 10.
  const items = [{ productId: "tea", quantity: "5,0" }];
  const purchase = (by: Client) => doc(shopCollection(by, "supplier_purchases", owner.uid), "made-up");
  // Written straight to the database, without a commit, and already naming Ana as the one who
  // cancelled. The cancellation has to replace that name with Eva's.
  await setDoc(purchase(counter), { storeId: "s1", items, canceledByProfileNameSnapshot: "Ana" });
  await call(counter, "supplierPurchaseCancel", { purchaseId: "made-up" });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 10 });

  const { entries } = await call<StockHistoryPage>(owner, "inventoryStockAuditList", { productId: "tea" });
  expect(entries[0]).toMatchObject({ actor: "Eva", changes: [{ field: "stock", before: 15, after: 10 }] });
  // The report of movements reads it from the purchase.
  const told = collectPurchaseMovementRows((await read("supplier_purchases", "made-up")) ?? {}, new Map());
  expect(told).toContainEqual(expect.objectContaining({ productId: "tea", signedQuantity: -5, responsible: "Eva" }));
  // No separate movement is stored, so the purchase itself has to keep the trace. That is why the
  // changes below must be refused.
  expect(await withStore(backend, owner.uid, (account) => account.list("stock_movements"))).toEqual([]);
  // Each change would blur the trace in its own way: no goods, no status, no time, or another
  // name. Both ways of writing are tried, directly and by a commit, since each has to refuse by
  // itself.
  for (const fields of [{ items: [] }, { status: "" }, { canceledAt: "" }, { canceledByProfileName: "Ana" }]) {
    await expect(updateDoc(purchase(counter), fields)).rejects.toMatchObject({ code: "permission-denied" });
    const change = commit(counter, { writes: [write("supplier_purchases", "made-up", fields, "update")] });
    await expect(change).rejects.toMatchObject(denied);
  }
  const deletion = { writes: [write("supplier_purchases", "made-up", {}, "delete")] };
  await expect(deleteDoc(purchase(counter))).rejects.toMatchObject({ code: "permission-denied" });
  await expect(commit(counter, deletion)).rejects.toMatchObject(denied);
  await commit(owner, deletion);
});

test("a purchase is taken back though one of its products was deleted since, and nothing is owed for it any more", async () => {
  const counter = await openShop();
  await withStore(backend, owner.uid, (account) => {
    // Two lines of 5 units at 100 make the debt of 1,000. The product "deleted" isn't in the
    // inventory at all.
    const items = ["deleted", "tea"].map((productId) => ({ productId, quantity: 5, unitCost: 100 }));
    account.set("supplier_purchases", "p2", { storeId: "s1", paymentStatus: "credit", items });
    // The balance still equals the amount. A debt that a payment has brought down would stop the
    // cancellation.
    const owed = { amount: 1_000, balance: 1_000, status: "open" };
    account.set("supplier_payables", "d2", { storeId: "s1", purchaseId: "p2", ...owed });
  });
  await call(counter, "supplierPurchaseCancel", { purchaseId: "p2" });
  expect(await read("supplier_payables", "d2")).toMatchObject({ status: "cancelled" });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 10 });
  // Taking back the purchase must not bring the missing product into being again.
  expect(await read("inventory", "deleted")).toBeUndefined();
});

test("what isn't there can't be taken back: amounts below 0, and a cost that is none", async () => {
  const counter = await openShop();
  // The line of -8 counts as no units, so it can't add any to the stock: 15 - 0 - 5 = 10. A
  // `replacedCost` that isn't a number is dropped, and the cost stays at 100.
  const items = [
    { productId: "tea", quantity: -8, replacedCost: 1 },
    { productId: "tea", quantity: 5, unitCost: 100, replacedCost: { a: 1 } },
  ];
  await commit(counter, { writes: [write("supplier_purchases", "odd", { storeId: "s1", items })] });
  await call(counter, "supplierPurchaseCancel", { purchaseId: "odd" });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 10, cost: 100 });
});

test("an invoice that was only filed takes nothing back: the report of movements leaves it out", async () => {
  const counter = await openShop();
  const filed = doc(shopCollection(counter, "supplier_purchases", owner.uid), "filed");
  // `invoiceOnly` makes the cancellation treat the purchase as not found, before it looks at any
  // goods.
  await setDoc(filed, { storeId: "s1", items: [{ productId: "tea", quantity: 5 }], invoiceOnly: true });
  const cancellation = call(counter, "supplierPurchaseCancel", { purchaseId: "filed" });
  await expect(cancellation).rejects.toMatchObject({ code: "functions/not-found" });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 15 });
});

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();

// `known` is the stock on record when 10 units were counted. With 10 on record the late purchase
// of 8 adds nothing that was found. With 2 on record, its 8 units are the ones that the count had
// found already.
test.each([
  { goods: "weren't there", known: 10, left: 10 },
  { goods: "were there, and are registered again", known: 2, left: 2 },
])("a purchase that reached the cloud after a count is taken back: its goods $goods", async ({ known, left }) => {
  const counter = await openShop();
  const stockCounts = { stock: { correction: -5, countedAt: hoursAgo(9) } };
  const counted: InventoryProduct = { id: "tea", name: "Té", stock: known, stockLots: [], stockCounts };
  // The difference that the count found is added to the earlier correction of -5. It gives -5 for
  // 10 known units, and 3 for 2.
  const count = { componentId: "", correction: 10 - known - 5, countedAt: hoursAgo(1) };
  // Without a patch there would be no count to test, so the test fails here instead of going on.
  const { patch } = correctCountedStock(counted, count) ?? expect.fail();
  await withStore(backend, owner.uid, (account) => account.update("inventory", "tea", { ...counted, ...patch }));
  await commit(counter, {
    happenedAt: hoursAgo(2),
    writes: [write("supplier_purchases", "late", { storeId: "s1", items: [{ productId: "tea", quantity: 8 }] })],
    inventoryDeltas: [{ productId: "tea", stockDelta: 8 }],
  });
  expect(await read("inventory", "tea")).toMatchObject({ stock: 10 });
  await call(counter, "supplierPurchaseCancel", { purchaseId: "late" });
  // Only units that the purchase really added may leave: none in the first row, 8 in the second,
  // so 10 - 8 = 2. The earlier correction of -5 is back in both.
  expect(await read("inventory", "tea")).toMatchObject({
    stock: left,
    stockCounts: { stock: { correction: -5 } },
  });
});

test("whoever buys changes what a product costs by a purchase of it alone, which tells of that", async () => {
  const counter = await openShop();
  // The cost is part of the purchase's id, so the accepted purchase and the refused ones don't
  // share a record.
  const buy = (items: PlainRecord[], cost: number) =>
    commit(counter, {
      writes: [
        write("supplier_purchases", `for-${cost}`, { storeId: "s1", items }),
        write("inventory", "tea", { cost }, "update"),
      ],
    });
  await buy([{ productId: "tea", quantity: 1, unitCost: 90 }], 90);
  // A purchase without lines doesn't speak of tea, and neither does the next one, which brings
  // only coffee. Neither entitles Eva to change the cost.
  await expect(buy([], 1)).rejects.toMatchObject(denied);
  await expect(buy([{ productId: "coffee", quantity: 1 }], 1)).rejects.toMatchObject(denied);
  const alone = { writes: [write("inventory", "tea", { cost: 1 }, "update")] };
  await expect(commit(counter, alone)).rejects.toMatchObject(denied);
  // The three refused commits left nothing behind: the cost is still that of the one real
  // purchase.
  expect(await read("inventory", "tea")).toMatchObject({ cost: 90 });
  // The owner needs no purchase for the same change.
  await commit(owner, alone);
});
