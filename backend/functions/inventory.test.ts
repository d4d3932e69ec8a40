/*
 * Runs real Firebase clients against a started backend and checks what its inventory calls answer,
 * refuse and leave in the store. Most requests go through commit, which calls
 * inventoryCommitMutation, while withStore reaches the stored records directly, to prepare a case
 * or to read its outcome. The tests share one backend and are kept apart by their accounts:
 * openShop opens one under an email of the test's own and stocks it with coffee and milk. The
 * restart test is the exception, as it starts and closes backends itself. Further devices join an
 * account through letDeviceIn, whose profile decides what the backend lets them do.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { doc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { StockHistoryPage } from "../../src/goods/stock/stockAudit";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";
import { watch } from "../testing/watch";

const MINUTE_MS = 60_000;
/**
 * Gives an ISO time in the past, counted from the moment of the call. Inside the test.each table
 * that moment is when the table is built, not when the row runs.
 */
const timeAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

let backend: Backend;
beforeAll(async () => {
  // Port 0 leaves the choice of a free port to the system, so a run doesn't collide with another
  // server. The restart test has to read the chosen port back from the URL.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

test("a sale and the stock that it takes are kept together, or not at all", async () => {
  const client = await openShop(backend, "sale@quorvi.test");
  // The account starts with 5 coffee and 1 milk, so this leaves 3 and 0, and the next sale of milk
  // has nothing to take.
  await commit(client, { writes: [saleWrite("s1")], inventoryDeltas: [take("coffee", 2), take("milk", 1)] });
  expect(await shopOf(client)).toMatchObject({ coffee: 3, milk: 0, sales: ["s1"] });

  const details = { reason: "stock-insufficient", productId: "milk", requested: 1, available: 0 };
  const refusal = { code: "functions/failed-precondition", details };
  // Only the milk falls short, since 3 coffee are left. That coffee is still 3 afterwards, and
  // that s2 isn't among the sales, shows that the part which could have succeeded wasn't kept
  // either.
  const sale = { writes: [saleWrite("s2")], inventoryDeltas: [take("coffee", 1), take("milk", 1)] };
  await expect(commit(client, sale)).rejects.toMatchObject(refusal);
  expect(await shopOf(client)).toMatchObject({ coffee: 3, milk: 0, sales: ["s1"] });
});

test("what was deleted, or moved to another store, is missing for a sale, also to a device of one store alone", async () => {
  const client = await openShop(backend, "missing@quorvi.test");
  const counter = await connectClient(backend, { email: "missing-counter@quorvi.test" });
  // The two products go missing in different ways: the coffee still exists but belongs to s2, the
  // milk has no record at all. Both have to give the same missing-product refusal for a sale in
  // s1.
  await withStore(backend, client.uid, (store) => {
    store.update("inventory", "coffee", { storeId: "s2" });
    store.delete("inventory", "milk");
  });
  await letDeviceIn(backend, { ownerUid: client.uid, deviceUid: counter.uid, storeId: "s1" });
  for (const device of [client, counter]) {
    for (const productId of ["coffee", "milk"]) {
      // The owner is named here because commit otherwise fills in the uid of the calling device,
      // and the counter would then address its own account instead of the shop's.
      const sale = { ownerUid: client.uid, storeId: "s1", inventoryDeltas: [take(productId, 1)] };
      const refusal = { code: "functions/failed-precondition", details: { reason: "missing-product", productId } };
      await expect(commit(device, sale)).rejects.toMatchObject(refusal);
    }
  }
});

test("another device sees at once what a sale took", async () => {
  const client = await openShop(backend, "live@quorvi.test");
  const counter = await connectClient(backend, { email: "live@quorvi.test" });
  const { until } = watch(shopCollection(counter, "inventory"));
  // Waiting for the 5 first makes sure that the watch is running before the sale. Otherwise 3
  // could arrive as the first value read, and prove nothing about live updates.
  await until(({ coffee }) => coffee?.stock === 5);
  await commit(client, { inventoryDeltas: [take("coffee", 2)] });
  await until(({ coffee }) => coffee?.stock === 3);
});

test("a change of a record that another device changed meanwhile is refused", async () => {
  const client = await openShop(backend, "precondition@quorvi.test");
  const order = { status: "pending", updatedAt: "10:00", shipping: { status: "none", code: "1" } };
  await withStore(backend, client.uid, (store) => store.set("orders", "o1", order));
  // The keys with a dot reach into the shipping map without replacing it, and the marker object
  // removes a field. Both conditions of the precondition must hold on the stored record before
  // anything is written.
  const dispatch = {
    collectionName: "orders",
    id: "o1",
    mode: "update",
    merge: false,
    data: { status: "sent", "shipping.status": "sent", "shipping.code": { __quorviFieldDelete: true } },
    precondition: { fieldEquals: { status: "pending", updatedAt: "10:00" } },
  };
  await commit(client, { writes: [dispatch], inventoryDeltas: [take("coffee", 1)] });
  const sent = { status: "sent", updatedAt: "10:00", shipping: { status: "sent" } };
  expect(await withStore(backend, client.uid, (store) => store.get("orders", "o1"))).toEqual(sent);

  // This commit gets a new idempotency key, so it can't be answered as a repetition of the first.
  // It fails because the status is now "sent", while updatedAt still matches, as the first write
  // left it alone.
  const again = commit(client, { writes: [dispatch], inventoryDeltas: [take("coffee", 1)] });
  await expect(again).rejects.toMatchObject({ code: "functions/failed-precondition" });
  // One coffee went with the first dispatch, 5 to 4. A 3 would mean that the refused one had still
  // taken its unit.
  expect(await shopOf(client)).toMatchObject({ coffee: 4 });
});

test("a merging write adds to a record, and takes away what is marked for it", async () => {
  const client = await openShop(backend, "merge@quorvi.test");
  const customer = { name: "Rosa", address: { city: "Cali", note: "portón azul" }, tags: ["fiel"] };
  await withStore(backend, client.uid, (store) => store.set("customers", "c1", customer));
  // The merge goes down into nested maps: the city is replaced and the note removed within
  // address, phone is added, and name and tags stay because the write doesn't mention them.
  const data = { phone: "300", address: { city: "Bogotá", note: { __quorviFieldDelete: true } } };
  await commit(client, { writes: [{ collectionName: "customers", id: "c1", mode: "set", merge: true, data }] });
  expect(await withStore(backend, client.uid, (store) => store.get("customers", "c1"))).toEqual({
    name: "Rosa",
    phone: "300",
    tags: ["fiel"],
    address: { city: "Bogotá" },
  });
});

test("two devices that send the same sale at the same moment sell it once", async () => {
  const client = await openShop(backend, "twice@quorvi.test");
  const counter = await connectClient(backend, { email: "counter@quorvi.test" });
  await letDeviceIn(backend, { ownerUid: client.uid, deviceUid: counter.uid });
  // A fixed key replaces the one that commit would generate, and both devices name the same owner.
  // That is what makes these two calls one operation; with generated keys they would be two sales.
  const sale = { ownerUid: client.uid, idempotencyKey: "sale:1", inventoryDeltas: [take("coffee", 2)] };
  // Neither call waits for the other, so they can overlap in the backend. Both get the same
  // answer, and 5 less 2 leaves 3, where selling twice would leave 1.
  const [first, second] = await Promise.all([commit(client, sale), commit(counter, sale)]);
  expect(second).toEqual(first);
  expect(await shopOf(client)).toMatchObject({ coffee: 3 });
});

test("a sale that is sent again after a restart isn't sold again", async () => {
  // Both backends of this test work on this directory, so what the first one remembers about the
  // operation can reach the second.
  const dataDir = mkdtempSync(join(tmpdir(), "quorvi-functions-"));
  const before = await startBackend({ port: 0, dataDir });
  const client = await openShop(before, "restart@quorvi.test");
  const sale = { idempotencyKey: "sale:1", inventoryDeltas: [take("coffee", 2)] };
  const answer = await commit(client, sale);
  // The first backend has to be closed before the next one starts, because the second takes over
  // its port and its data directory.
  await before.close();

  // The client was connected to the first backend's address, so the new one must listen on the
  // same port for the client to reach it.
  const after = await startBackend({ port: Number(new URL(before.url).port), dataDir });
  expect(await commit(client, sale)).toEqual(answer);
  // The backend is passed on here, since shopOf would otherwise read from the shared one, where
  // this account doesn't exist.
  expect(await shopOf(client, after)).toMatchObject({ coffee: 3 });
  await after.close();
  rmSync(dataDir, { recursive: true });
});

test("a stranger, credentials and paths that lead elsewhere are refused", async () => {
  const client = await openShop(backend, "owner@quorvi.test");
  const stranger = await connectClient(backend, { email: "stranger@quorvi.test" });
  const denied = { code: "functions/permission-denied" };
  // The owner completes this sale first, so its key is already known when the others send the
  // identical request. They must be refused all the same, and not be handed the answer kept for
  // the owner.
  const sale = { ownerUid: client.uid, idempotencyKey: "sale:1", inventoryDeltas: [take("coffee", 1)] };
  await commit(client, sale);
  await expect(commit(stranger, sale)).rejects.toMatchObject(denied);
  await expect(commit(await connectClient(backend), sale)).rejects.toMatchObject(denied);

  // Sends an otherwise ordinary sale write to the given place, so a refusal can only come from the
  // collection or the id.
  const write = (collectionName: string, id: string) =>
    commit(client, { writes: [{ ...saleWrite(id), collectionName }] });
  await expect(write("users", client.uid)).rejects.toMatchObject(denied);
  // These names would leave the account's collections or go deeper than one record if they were
  // joined into a path. They are refused as invalid arguments, unlike "users", which is a
  // well-formed name that the caller may not write to.
  for (const [collection, id] of [
    ["sales", "../users/x"],
    ["sales/x/users", "y"],
    ["..", "x"],
    ["sales", ""],
  ] as const) {
    await expect(write(collection, id)).rejects.toMatchObject({ code: "functions/invalid-argument" });
  }
});

test("whoever may edit products reads who did, page by page, and neither a sale nor a cashier is told", async () => {
  const client = await openShop(backend, "history@quorvi.test");
  const office = await connectClient(backend, { email: "history-office@quorvi.test" });
  const till = await connectClient(backend, { email: "history-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  const luis = { id: "luis", name: "Luis Mora", role: "master" };
  await letDeviceIn(backend, { ...access, deviceUid: office.uid, profile: luis });
  await letDeviceIn(backend, { ...access, deviceUid: till.uid, profile: { id: "caja", role: "seller" } });
  // The stored profile lets the id "rosa" be shown as a name later on. The price starts at 0, so
  // that the first edit to 1 is already a change from a known value.
  await withStore(backend, client.uid, (store) => {
    store.set("profiles", "rosa", { name: "Rosa Gil" });
    store.update("inventory", "coffee", { storeId: "s1", price: 0 });
  });
  // Edits the product straight through Firestore, not through commit, so the history has to pick
  // up changes that come in this way as well. The amount also makes the revision different for
  // each edit.
  const price = (on: Client, amount: number, fields = {}) =>
    updateDoc(doc(shopCollection(on, "inventory", client.uid), "coffee"), {
      price: amount,
      stockAuditRevision: `r${amount}`,
      ...fields,
    });
  // The edits wait for one another because the expected pages depend on their order. With the two
  // that follow, the prices 1 to 22 make 22 entries.
  for (let amount = 1; amount <= 20; amount++) await price(client, amount);
  await price(client, 21, { localFirst: { profileId: "rosa" } });
  await price(office, 22);
  // This sale is the newest change to the coffee, yet the first entry of the history must still be
  // the price of 22.
  await commit(client, { storeId: "s1", inventoryDeltas: [take("coffee", 1)] });

  const list = async (on: Client, cursor = "") => {
    const call = httpsCallable<object, StockHistoryPage>(on.functions, "inventoryStockAuditList");
    return (await call({ ...access, productId: "coffee", cursor })).data;
  };
  const first = await list(office);
  expect(first.entries).toHaveLength(20);
  // The names come from three sources. The office is known by the profile it was let in with, the
  // owner's edit names the profile "rosa", and the edit before it names nobody, so the part of the
  // account's email before the @ stands in.
  expect(first.entries.slice(0, 3).map(({ actor }) => actor)).toEqual(["Luis Mora", "Rosa Gil", "history"]);
  expect(first.entries[0]?.changes).toEqual([{ scope: "product", field: "price", before: 21, after: 22 }]);
  // The first page holds the prices 22 down to 3, so 2 and 1 are left for this one. The cursor
  // came from the office's page and works for the owner's device too.
  const last = await list(client, first.cursor);
  expect(last.entries.map(({ changes }) => changes[0]?.after)).toEqual([2, 1]);
  expect(last.cursor).toBe("");
  // A cursor that the backend doesn't know gives a page without entries instead of an error.
  expect(await list(client, "expired")).toEqual({ entries: [], cursor: "" });
  await expect(list(till)).rejects.toMatchObject({ code: "functions/permission-denied" });
});

test("stock that moves by hand is noted for every device's report, and what a sale takes isn't", async () => {
  const client = await openShop(backend, "movements@quorvi.test");
  await withStore(backend, client.uid, (store) => store.update("inventory", "coffee", { storeId: "s1" }));
  const coffee = doc(shopCollection(client, "inventory", client.uid), "coffee");
  // An hour back is far enough from now to tell whether a movement carries the time the client
  // gave or the time at which it arrived.
  const happenedAt = new Date(Date.now() - 3_600_000).toISOString();
  // Sets the stock from 5 to 3, which is to be noted as -2 at the time in changedAt.
  await updateDoc(coffee, { stock: 3, localFirst: { clientMutationId: "edit", changedAt: happenedAt } });
  // An edit that leaves the stock alone must add no movement.
  await updateDoc(coffee, { price: 9_000 });
  // A negative take puts units in: 3 becomes 7. No record in the request explains them, so they
  // are noted as 4.
  await commit(client, { storeId: "s1", inventoryDeltas: [take("coffee", -4)], happenedAt });
  const items = [{ productId: "coffee", quantity: 1 }];
  // The sale lists the one coffee that it takes, 7 to 6, so nothing is noted for it.
  await commit(client, { storeId: "s1", inventoryDeltas: [take("coffee", 1)], writes: [saleWrite("s", { items })] });
  // This edit is part of an operation, and comes from an older version that leaves the time of the last edit in place.
  const older = { stock: 1, localFirst: { clientMutationId: "older", changedAt: happenedAt } };
  // The stock goes from 6 to 1, which gives the -5. The time in changedAt is the one that the
  // first edit already stored, so it says nothing about when this edit happened, and the movement
  // must not carry it.
  await commit(client, { writes: [{ collectionName: "inventory", id: "coffee", mode: "update", data: older }] });

  const noted = await withStore(backend, client.uid, (store) => store.list("stock_movements"));
  const shared = { storeId: "s1", productId: "coffee", createdAt: happenedAt, profileName: "movements" };
  // Sorting by difference frees the comparison from the order in which the store lists the
  // movements: -5, -2, 4.
  const told = noted
    .map(([, movement]) => movement)
    .sort((one, other) => Number(one.difference) - Number(other.difference));
  expect(told).toMatchObject([
    { difference: -5, changeId: "older" },
    { ...shared, difference: -2, changeId: "edit" },
    { ...shared, difference: 4 },
  ]);
  expect(told[0]?.createdAt).not.toBe(happenedAt);
  expect(told).toHaveLength(3);
});

test("whoever sells gives back the units of a void sale, also of one that went with its year, and no others", async () => {
  const client = await openShop(backend, "closed-year@quorvi.test");
  const till = await connectClient(backend, { email: "closed-year-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  await letDeviceIn(backend, {
    ...access,
    deviceUid: till.uid,
    profile: { id: "caja", role: "sales", permissions: [] },
  });
  // The units of this product are counted per component, so giving one back needs a delta for
  // "vanilla" beside the one for the product.
  const syrups = { storeId: "s1", inventoryItemType: "component_group", componentItems: [{ id: "vanilla", stock: 3 }] };
  await withStore(backend, client.uid, (store) => {
    store.update("inventory", "coffee", { storeId: "s1" });
    store.set("inventory", "syrups", syrups);
  });
  const syrup = { productId: "syrups", stockDelta: 1, componentItemDeltas: [{ componentId: "vanilla", delta: 1 }] };
  const returned = { ...access, inventoryDeltas: [take("coffee", -2), syrup] };
  const denied = { code: "functions/permission-denied" };
  // The same goods are first sent without any record, and the till may not raise stock just
  // because it says so.
  await expect(commit(till, returned)).rejects.toMatchObject(denied);
  // No sale is stored or written in this test. The completed log of a cancellation is all that
  // vouches for the returned goods, as when the sale itself is gone.
  const data = { storeId: "s1", type: "sale_cancellation", status: "completed" };
  const writes = [{ collectionName: "authorization_logs", id: "void", mode: "set", data }];
  await commit(till, { ...returned, writes });
  expect(await shopOf(client)).toMatchObject({ coffee: 7 });
  // The log excuses goods that come back, not goods that leave: the same kind of record with one
  // coffee taken is refused.
  const taken = { ...access, inventoryDeltas: [take("coffee", 1)], writes: [{ ...writes[0], id: "other" }] };
  await expect(commit(till, taken)).rejects.toMatchObject(denied);
});

test("money of an earlier shift is given back by whoever may void sales", async () => {
  const client = await openShop(backend, "given-back@quorvi.test");
  const till = await connectClient(backend, { email: "given-back-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  // Lets the same till in again under the same profile with other permissions, so the steps below
  // can repeat a refused request and see it pass.
  const letIn = (...permissions: string[]) =>
    letDeviceIn(backend, { ...access, deviceUid: till.uid, profile: { id: "caja", role: "sales", permissions } });
  await withStore(backend, client.uid, (store) => {
    store.set("shifts", "yesterday", { storeId: "s1", status: "closed", endTime: "2026-03-04T20:00:00.000Z" });
    // Whoever closes a shift writes when.
    store.set("shifts", "earlier", { storeId: "s1", status: "closed", endTime: "Wed, 04 Mar 2026 08:00:00 GMT" });
    store.set("shifts", "today", { storeId: "s1", status: "open", profileId: "caja" });
    store.set("shifts", "counted", { storeId: "s1", status: "closed", profileId: "caja" });
    store.set("shifts", "colleague", { storeId: "s1", status: "open", profileId: "luis" });
  });
  const sale = { storeId: "s1", profileId: "caja", total: 300_000, paymentMethod: "Efectivo", shiftId: "yesterday" };
  // The sale's id doubles as its idempotency key. Unless told otherwise the sale belongs to
  // "yesterday", a shift that is already closed.
  const sell = (id: string, more: object = {}) =>
    commit(till, { ...access, idempotencyKey: id, writes: [saleWrite(id, { ...sale, ...more })] });
  const voided = { status: "canceled", canceledAt: new Date().toISOString() };
  const annul = (id: string, giver = {}) =>
    commit(till, {
      ...access,
      writes: [{ collectionName: "sales", id, mode: "update", data: { ...voided, ...giver } }],
    });

  // Describes a lower total together with the cash that left for it: from 300,000 to 1,000 goes
  // with -299,000. The shift in giver is the drawer that pays, and it is stored in the cash
  // change, not on the sale.
  const describeCash = (total: number, amount: number, giver: { shiftId?: string } = {}) => {
    return { total, cashChanges: [{ amount, changedAt: voided.canceledAt, ...giver }] };
  };
  const reduce = (id: string, ...change: Parameters<typeof describeCash>) =>
    commit(till, {
      ...access,
      writes: [{ collectionName: "sales", id, mode: "update", data: describeCash(...change) }],
    });

  const denied = { code: "functions/permission-denied" };
  await letIn("orders");
  // A sale may not arrive already voided or reduced either, or the check on later updates could be
  // passed by sending the end result at once.
  await expect(sell("void", voided)).rejects.toMatchObject(denied);
  await expect(sell("reduced", describeCash(1_000, -299_000))).rejects.toMatchObject(denied);
  await sell("late");
  await sell("later", { shiftId: "earlier" });
  // Neither void names a shift that gives the money, and both sales belong to closed shifts. The
  // end of "earlier" isn't in ISO form: compared as text, its "W" would sort after the digits of
  // canceledAt, as if the shift were still running.
  for (const id of ["late", "later"]) await expect(annul(id)).rejects.toMatchObject(denied);
  await expect(reduce("late", 1_000, -299_000)).rejects.toMatchObject(denied);
  // Voided in the shift that sold it, before that was counted: no other gives money.
  const inSameShift = { canceledShiftId: "earlier" };
  // The void names its own shift, but a cash change in the same write takes money out of today's
  // drawer. The harmless half must not carry the other one through.
  const outOfToday = describeCash(1_000, -299_000, { shiftId: "today" });
  await expect(annul("later", { ...inSameShift, ...outOfToday })).rejects.toMatchObject(denied);
  await annul("later", inSameShift);
  await sell("new", { shiftId: "today" });
  // The total drops by 50,000 while the cash change claims 299,000, so the two don't agree. The
  // drawer isn't to be relieved of more than the sale lost.
  await expect(reduce("new", 250_000, -299_000)).rejects.toMatchObject(denied);
  // Out of one's own drawer, which is open.
  for (const shiftId of ["colleague", "counted", "none"])
    await expect(reduce("new", 250_000, -50_000, { shiftId })).rejects.toMatchObject(denied);
  // Passes because the amounts agree and "today" is open and belongs to the till's own profile.
  // The three refused before it were a colleague's shift, a closed one and one that doesn't exist.
  await reduce("new", 250_000, -50_000, { shiftId: "today" });
  // The total and the amount are those already stored, but the drawer is left out, and a recorded
  // payment can't be detached from its drawer afterwards.
  await expect(reduce("new", 250_000, -50_000)).rejects.toMatchObject(denied);
  await expect(annul("new", { canceledShiftId: "colleague" })).rejects.toMatchObject(denied);
  // It was open when the sale was voided without a network.
  await annul("new", { canceledShiftId: "counted" });
  // The sale is already voided out of "counted". Even the profile's own open shift can't be put in
  // its place later.
  await expect(annul("new", { canceledShiftId: "today" })).rejects.toMatchObject(denied);
  await sell("by-luis", { shiftId: "today" });
  // The drawer is a colleague's, but the write also names that colleague as the one who voided,
  // which matches the profile of the shift.
  await annul("by-luis", { canceledShiftId: "colleague", canceledByProfileId: "luis" });
  await letIn("discounts_approve");
  // This permission is enough to lower an old sale, here even out of a colleague's drawer, which
  // "orders" alone didn't allow for one's own sale.
  await reduce("late", 1_000, -299_000, { shiftId: "colleague" });
  await letIn("orders_cancel");
  // The key "void" was already sent and refused at the start. A refusal mustn't use it up, or this
  // call would fail although the permission is there now.
  await sell("void", voided);
  await annul("late");
});

test("whoever corrects their own sale moves it to no other day, drawer or order", async () => {
  const client = await openShop(backend, "origin@quorvi.test");
  const till = await connectClient(backend, { email: "origin-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  await letDeviceIn(backend, {
    ...access,
    deviceUid: till.uid,
    profile: { id: "caja", role: "sales", permissions: [] },
  });
  const sale = { storeId: "s1", profileId: "caja", shiftId: "mine", date: new Date().toISOString(), total: 9_000 };
  await commit(till, { ...access, idempotencyKey: "new", writes: [saleWrite("new", sale)] });
  const change = (data: object) =>
    commit(till, { ...access, writes: [{ collectionName: "sales", id: "new", mode: "update", data }] });
  // Each entry alters one field that ties the sale to a time, a shift or a person. They are sent
  // one at a time, so that no refusal can hide behind another.
  const origins = [{ date: "" }, { soldAt: "2026" }, { shiftId: "colleague" }, { profileId: "colleague" }];
  // Guests pay their bill in their restaurant's account, so the drawer wouldn't expect the money of this sale.
  for (const origin of [...origins, { orderId: "sent" }, { restaurantAccountId: "table" }]) {
    await expect(change({ total: 8_000, ...origin })).rejects.toMatchObject({ code: "functions/permission-denied" });
  }
  // The same lower total passes here, which shows that the refusals above were about the origin
  // and not about the amount.
  await change({ total: 8_000, orderId: "new-order" });
});

test("a cancellation counts once, and no key that somebody has used up before keeps it away", async () => {
  const client = await openShop(backend, "keys@quorvi.test");
  const counter = await connectClient(backend, { email: "keys-counter@quorvi.test" });
  await letDeviceIn(backend, { ownerUid: client.uid, deviceUid: counter.uid, storeId: "s1" });
  const order = { storeId: "s1", status: "pending_shipping", items: [{ productId: "coffee", quantity: 2 }] };
  await withStore(backend, client.uid, (store) => {
    store.update("inventory", "coffee", { storeId: "s1" });
    store.set("orders", "o1", order);
  });
  const key = { ownerUid: client.uid, storeId: "s1", idempotencyKey: "order-cancel:s1:o1" };
  // Uses up the key with a request that changes nothing. The real cancellation below shares the
  // key and must still take effect, raising the coffee from 5 to 7.
  await commit(counter, key);
  const write = { collectionName: "orders", id: "o1", mode: "update", data: { status: "canceled" } };
  const cancellation = { ...key, writes: [write], inventoryDeltas: [take("coffee", -2)] };
  await commit(client, cancellation);
  expect(await withStore(backend, client.uid, (store) => store.get("orders", "o1"))).toMatchObject(write.data);
  expect(await shopOf(client)).toMatchObject({ coffee: 7 });

  // The same cancellation is sent again, and then by a device that knows more about the order.
  await commit(client, cancellation);
  const log = { collectionName: "authorization_logs", id: "log", mode: "set", data: { storeId: "s1" } };
  // Same key, but one more write and 3 units instead of 2. The order is already canceled, so the
  // stock stays at 7; counting both repetitions would give 12.
  await commit(client, { ...cancellation, writes: [log, write], inventoryDeltas: [take("coffee", -3)] });
  expect(await shopOf(client)).toMatchObject({ coffee: 7 });
  // Somebody has reopened the order.
  await withStore(backend, client.uid, (store) => store.set("orders", "o1", order));
  // The request is the same down to its key, but the order is pending again, so this is a new
  // cancellation and its 2 units count: 7 becomes 9.
  await commit(client, cancellation);
  expect(await shopOf(client)).toMatchObject({ coffee: 9 });
});

test("whoever names a sale moves no other stock with it unseen, and none where nothing changes in it", async () => {
  const client = await openShop(backend, "unseen@quorvi.test");
  const till = await connectClient(backend, { email: "unseen-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  const profile = { id: "caja", name: "Luz", role: "sales", permissions: ["orders"] };
  await letDeviceIn(backend, { ...access, deviceUid: till.uid, profile });
  await withStore(backend, client.uid, (store) => {
    // With 50 in stock the large takes below can't fail for lack of goods, so a refusal has to
    // come from the rules on who may move them.
    for (const id of ["coffee", "milk"]) store.update("inventory", id, { storeId: "s1", stock: 50 });
    store.set("sales", "ana", { storeId: "s1", profileId: "ana", total: 10_000 });
  });
  // The total is written with the value it already has, and only updatedAt differs. Such a write
  // changes nothing in the sale and can't justify taking 40 coffee.
  const touch = { collectionName: "sales", id: "ana", mode: "update", data: { total: 10_000, updatedAt: "now" } };
  const empty = commit(till, { ...access, writes: [touch], inventoryDeltas: [take("coffee", 40)] });
  await expect(empty).rejects.toMatchObject({ code: "functions/permission-denied" });

  const items = [{ productId: "coffee", name: "Café", quantity: 2 }];
  const sale = saleWrite("own", { storeId: "s1", profileId: "caja", items });
  // The sale lists 2 of the 40 coffee and none of the milk. It goes through, but the 38 and the 3
  // that it doesn't explain are noted under the profile's name.
  await commit(till, { ...access, writes: [sale], inventoryDeltas: [take("coffee", 40), take("milk", 3)] });
  // A sale takes its goods only once, whatever is written into it afterwards.
  const note = { collectionName: "sales", id: "own", mode: "update", data: { orderNote: "Sin azúcar" } };
  await commit(till, { ...access, writes: [note], inventoryDeltas: [take("coffee", 2)] });
  const purchase = { collectionName: "supplier_purchases", id: "may", mode: "set", data: { storeId: "s1", items } };
  // The purchase accounts for the 2 coffee that come in, but not for the milk, so only 7 milk are
  // noted.
  await commit(till, { ...access, writes: [purchase], inventoryDeltas: [take("coffee", -2), take("milk", -7)] });
  await commit(till, {
    ...access,
    writes: [{ ...note, data: { status: "canceled", canceledAt: new Date().toISOString() } }],
    inventoryDeltas: [take("coffee", -2)],
  });

  const noted = await withStore(backend, client.uid, (store) => store.list("stock_movements"));
  const told = noted.map(([, { productId, difference, profileName }]) => `${profileName}: ${difference} ${productId}`);
  // The lines are sorted as text, which puts -3 before -38. The -2 comes from the take beside the
  // order note; the 2 coffee that the void gives back are explained by the sale and don't appear.
  expect(told.sort()).toEqual(["Luz: -2 coffee", "Luz: -3 milk", "Luz: -38 coffee", "Luz: 7 milk"]);
});

test("goods that a sale or a purchase says are back, and that aren't, are noted under who says so", async () => {
  const client = await openShop(backend, "not-back@quorvi.test");
  const till = await connectClient(backend, { email: "not-back-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  const profile = { id: "caja", name: "Luz", role: "sales", permissions: [] };
  await letDeviceIn(backend, { ...access, deviceUid: till.uid, profile });
  await withStore(backend, client.uid, (store) => {
    for (const id of ["coffee", "milk"]) store.update("inventory", id, { storeId: "s1", stock: 50 });
  });
  const list = (quantity: number) => [{ productId: "coffee", name: "Café", quantity }];
  const sell = (id: string) => {
    const sale = saleWrite(id, { storeId: "s1", profileId: "caja", items: list(8) });
    return commit(till, { ...access, writes: [sale], inventoryDeltas: [take("coffee", 8)] });
  };
  // Corrects a sale and returns as many units as "back" says. With 0 no stock moves, however many
  // goods the correction itself claims to free.
  const correct = (id: string, data: PlainRecord, back = 0) =>
    commit(till, {
      ...access,
      writes: [{ collectionName: "sales", id, mode: "update", data }],
      inventoryDeltas: back ? [take("coffee", -back)] : [],
    });
  const voided = { status: "canceled", canceledAt: new Date().toISOString() };
  for (const id of ["true", "eaten", "void", "kept"]) await sell(id);
  // Going from 8 to 1 frees 7, and 7 come back, so nothing is noted. The next correction frees the
  // same 7 without returning them and is noted as -7.
  await correct("true", { items: list(1) }, 7);
  await correct("eaten", { items: list(1) });
  // The void frees all 8 but only 2 return, which leaves -6 to note.
  await correct("void", voided, 2);
  // What was made for somebody can't go back on the shelf.
  await correct("kept", { ...voided, madeToOrderStockReturn: { returnedToStock: false } });
  // A purchase that says 3 milk came in, sent without raising the stock, is noted as -3.
  const purchase = { storeId: "s1", items: [{ productId: "milk", quantity: 3 }] };
  await commit(till, {
    ...access,
    writes: [{ collectionName: "supplier_purchases", id: "made-up", mode: "set", data: purchase }],
  });

  const noted = await withStore(backend, client.uid, (store) => store.list("stock_movements"));
  const told = noted.map(([, { productId, difference, profileName }]) => `${profileName}: ${difference} ${productId}`);
  expect(told.sort()).toEqual(["Luz: -3 milk", "Luz: -6 coffee", "Luz: -7 coffee"]);
});

test("what comes back from the shelf of called-off work is told by its order alone, beside what was made for its buyer", async () => {
  const client = await openShop(backend, "called-off@quorvi.test");
  const items = [
    { productId: "milk", name: "Leche", quantity: 1, madeToOrder: true },
    { productId: "coffee", name: "Café", quantity: 2 },
  ];
  await withStore(backend, client.uid, (store) =>
    store.set("orders", "work", { storeId: "s1", items, madeToOrderDownPayment: { enabled: true } }),
  );
  // The flag that nothing returned speaks for the milk made for the buyer. The plan covers the
  // coffee from the shelf, 5 to 7, which is exactly the 2 units that the commit puts back, so no
  // movement has to tell of them again.
  const data = {
    status: "canceled",
    canceledAt: new Date().toISOString(),
    madeToOrderStockReturn: { returnedToStock: false },
    inventoryRollbackPlan: [{ productId: "coffee", before: { stock: 5 }, after: { stock: 7 } }],
  };
  const write = { collectionName: "orders", id: "work", mode: "update", data };
  await commit(client, { writes: [write], inventoryDeltas: [take("coffee", -2)] });
  expect(await shopOf(client)).toMatchObject({ coffee: 7 });
  expect(await withStore(backend, client.uid, (store) => store.list("stock_movements"))).toEqual([]);
});

test("goods that leave with something that the report of movements doesn't list are noted", async () => {
  const client = await openShop(backend, "unlisted@quorvi.test");
  const till = await connectClient(backend, { email: "unlisted-till@quorvi.test" });
  const access = { ownerUid: client.uid, storeId: "s1" };
  await letDeviceIn(backend, { ...access, deviceUid: till.uid, profile: { id: "caja", name: "Luz", role: "sales" } });
  await withStore(backend, client.uid, (store) => {
    store.update("inventory", "coffee", { storeId: "s1", stock: 50 });
    store.set("orders", "sent", { storeId: "s1", inventoryDispatch: { policyVersion: 1, stockApplied: true } });
  });
  // The number of units differs from call to call, so a noted difference points to the case that
  // caused it. It is also part of the record ids, together with the place in the list, which lets
  // one record refer to another.
  const sell = (units: number, ...records: [collectionName: string, data: PlainRecord][]) => {
    const items = [{ productId: "coffee", name: "Café", quantity: units }];
    const writes = records.map(([collectionName, data], place) => {
      const fields = { storeId: "s1", profileId: "caja", items, date: new Date().toISOString(), ...data };
      return { ...saleWrite(`${collectionName}-${units}-${place}`, fields), collectionName };
    });
    return commit(till, { ...access, writes, inventoryDeltas: [take("coffee", units)] });
  };
  await sell(1, ["layaways", { status: "active", total: 0 }]);
  await sell(2, ["sales", { date: "" }]);
  await sell(3, ["sales", { deliveredFromOrderId: "sent" }]);
  await sell(4, ["orders", { status: "delivered" }]);
  // The order lists all 5 units, but the sale beside it only 1, so 4 of them have to be noted.
  await sell(5, ["orders", { status: "delivered" }], ["sales", { items: [{ productId: "coffee", quantity: 1 }] }]);
  await sell(6, ["layaways", { status: "active" }], ["orders", { layawayId: "layaways-6-0" }]);
  // The order names the id built for the second record, at place 1. The sale lists all 7 units, so
  // nothing is noted, just as for the order above that belongs to its layaway.
  await sell(7, ["orders", { saleId: "sales-7-1" }], ["sales", {}]);

  const noted = await withStore(backend, client.uid, (store) => store.list("stock_movements"));
  // The calls with 1 to 4 units are noted in full, the one with 5 gives the second -4, and those
  // with 6 and 7 add nothing.
  expect(noted.map(([, { difference }]) => difference).sort()).toEqual([-1, -2, -3, -4, -4]);
});

// In every row 4 of the 5 coffee are sold, leaving 1, and the fields in "returned" then say how
// the goods come back. The count lies 60 minutes back, so a return dated 120 minutes ago claims to
// be older than it. In the row without a void the 4 come in and leave again, so 1 remains.
test.each<{ what: string; soldAgoMs?: number; returned: PlainRecord; stock: number }>([
  { what: "a void that says to be older than the count", returned: { happenedAt: timeAgo(120) }, stock: 5 },
  {
    what: "goods that say so",
    returned: { inventoryDeltas: [{ ...take("coffee", -4), happenedAt: timeAgo(120) }] },
    stock: 5,
  },
  {
    what: "goods that say so, and leave again, without any sale",
    returned: {
      writes: [
        { collectionName: "authorization_logs", id: "log", mode: "set", data: { storeId: "s1", status: "completed" } },
      ],
      inventoryDeltas: [{ ...take("coffee", -4), happenedAt: timeAgo(120) }, take("coffee", 4)],
    },
    stock: 1,
  },
  {
    what: "a sale and its void that a till without a network made before the count",
    soldAgoMs: 121 * MINUTE_MS,
    returned: { happenedAt: timeAgo(120) },
    stock: 5,
  },
])("by $what nobody makes a count find fewer than there were", async ({ what, soldAgoMs = 0, returned, stock }) => {
  // The row's description becomes part of the email, with other characters turned into hyphens,
  // which gives each row an account of its own on the shared backend.
  const client = await openShop(backend, `${what.replace(/\W/g, "-")}@quorvi.test`);
  const till = await connectClient(backend, { email: `till-${what.replace(/\W/g, "-")}@quorvi.test` });
  const access = { ownerUid: client.uid, storeId: "s1" };
  await letDeviceIn(backend, { ...access, deviceUid: till.uid, profile: { id: "caja", name: "Luz", role: "sales" } });
  // A correction of 0 means that the count is untouched so far. A return that were believed to
  // precede the count would have a reason to change it.
  const stockCounts = { stock: { countedAt: timeAgo(60), correction: 0 } };
  await withStore(backend, client.uid, (store) => store.update("inventory", "coffee", { storeId: "s1", stockCounts }));
  const items = [{ productId: "coffee", name: "Café", quantity: 4 }];
  await commit(till, {
    ...access,
    happenedAt: new Date(Date.now() - soldAgoMs).toISOString(),
    writes: [saleWrite("sold", { storeId: "s1", profileId: "caja", items })],
    inventoryDeltas: [take("coffee", 4)],
  });
  // Rows that give no writes of their own void the sale with these. In the last row the sale is
  // dated 121 minutes back and its void 120, so both lie before the count and the sale comes
  // first.
  const data = { status: "canceled", canceledAt: new Date().toISOString() };
  const writes = [{ collectionName: "sales", id: "sold", mode: "update", data }];
  // The row's fields come last, so they can add a time or replace the writes and the deltas
  // altogether.
  await commit(till, { ...access, writes, inventoryDeltas: [take("coffee", -4)], ...returned });
  expect(await withStore(backend, client.uid, (store) => store.get("inventory", "coffee"))).toMatchObject({
    stock,
    stockCounts: { stock: { correction: 0 } },
  });
});

/** Opens an account with five bags of coffee and one of milk. */
async function openShop(on: Backend, email: string): Promise<Client> {
  const client = await connectClient(on, { email });
  // Stored directly, without a commit. The products carry no storeId, so tests about a single
  // store have to set it themselves.
  await withStore(on, client.uid, (store) => {
    store.set("inventory", "coffee", { id: "coffee", name: "Café", stock: 5 });
    store.set("inventory", "milk", { id: "milk", name: "Leche", stock: 1 });
  });
  return client;
}

/**
 * Reads the store itself, not what a client has received. The default backend is looked up at the
 * time of the call, when beforeAll has already set it; a product that is gone shows as undefined.
 */
function shopOf({ uid }: Client, on = backend) {
  return withStore(on, uid, (store) => ({
    coffee: store.get("inventory", "coffee")?.stock,
    milk: store.get("inventory", "milk")?.stock,
    sales: store.list("sales").map(([id]) => id),
  }));
}

/**
 * Counts across all tests in the file, so generated keys don't repeat and no commit passes for a
 * repetition by accident.
 */
let operationCount = 0;

/**
 * The request is spread last, so a test can replace any default. Repeating an operation takes a
 * key of its own, and acting for another account takes an ownerUid.
 */
async function commit({ functions, uid }: Client, request: PlainRecord): Promise<unknown> {
  const idempotencyKey = `operation:${++operationCount}`;
  const call = httpsCallable(functions, "inventoryCommitMutation");
  return (await call({ ownerUid: uid, idempotencyKey, writes: [], inventoryDeltas: [], ...request })).data;
}

/**
 * Sets a whole record without merging. The given fields come last and may override the id, total
 * and date inside the data, but not the id under which it is written.
 */
function saleWrite(id: string, fields = {}): PlainRecord {
  const data = { id, total: 10_000, date: new Date().toISOString(), ...fields };
  return { collectionName: "sales", id, mode: "set", merge: false, data };
}

/**
 * Counts from the customer's side: take("coffee", 2) lowers the stock by 2, and take("coffee", -2)
 * puts 2 back.
 */
function take(productId: string, units: number): PlainRecord {
  return { productId, stockDelta: -units };
}
