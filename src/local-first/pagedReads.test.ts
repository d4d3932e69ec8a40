/*
 * Checks the paged reads and the inbox reads against one test shop, opened once when the module
 * loads. Each test that needs documents writes them on the cloud's side first, then reads them
 * back through collection references and compares rows, counts and order. What a test writes is
 * still there for the next. The last test signs another account in on the shared `backendAuth`, so
 * tests that read as the owner belong before it.
 */
import "fake-indexeddb/auto";
import { signInAnonymously } from "firebase/auth";
import { doc, getDocFromCache } from "firebase/firestore";
import { expect, test } from "vitest";
import { PlainDocuments } from "../../backend/plainDocuments";
import { letDeviceIn } from "../../backend/testing/letDeviceIn";
import { openTestShop } from "./testing/openTestShop";

const { backend, cloud, session } = await openTestShop();
const { ownerUid } = session;
/**
 * Loaded here and not at the top, because static imports would run before the shop is open.
 */
const { backendAuth } = await import("../core/backend/backendAuth");
const { ownerCollection, publicCatalogOrdersCollection, publicCustomerFormsCollection } = await import(
  "../core/backend/accountPaths"
);
const reads = await import("./pagedReads");
const inboxReads = await import("./publicInboxReads");

/**
 * 25 is the smallest page that `readFirestorePages` allows; a lower number would be raised to it.
 */
const sales = { collectionRef: ownerCollection(ownerUid, "sales"), storeId: "s1", pageSize: 25 };
const toTime = (minute: number) => new Date(Date.UTC(2026, 0, 15, 10, minute)).toISOString();

test("a store's records are read page by page, all or those that changed", async () => {
  await cloud((store) => {
    // Fifty sales with ids of two digits, so that their order as text is also their order as
    // numbers. The minutes go 10 to 29, then 0 to 29.
    for (let sale = 10; sale < 60; sale++) {
      // Whatever it calls itself: under the id of another sale it would take that one's place on every till.
      store.set("sales", `sale${sale}`, { id: "sale30", storeId: "s1", updatedAt: toTime(sale % 30) });
    }
    // Its time lies within the range read below, so only the store keeps it out.
    store.set("sales", "elsewhere", { storeId: "s2", updatedAt: toTime(29) });
  });
  const all = await reads.readStoreCollectionBaseline(sales);
  // Two full pages of 25 don't prove the end; the third, empty one does, and the last document
  // stays that of the second.
  expect(all).toMatchObject({ pageCount: 3, readCount: 50, lastDocument: { id: "sale59" } });
  expect(all.rows.at(0)).toEqual({ id: "sale10", storeId: "s1", updatedAt: toTime(10) });
  // The device keeps them: in the SDK's memory, years of sales would be compared with every later answer.
  await expect(getDocFromCache(doc(sales.collectionRef, "sale10"))).rejects.toThrow("cache");

  const pages: number[] = [];
  const onPage = (rows: object[]) => pages.push(rows.length);
  // Minutes 0 to 9 belong to sale30 to sale39, which leaves 40 of 50. Both sale29 and sale59 carry
  // minute 29, and the id decides which comes last.
  const changed = await reads.readStoreCollectionIncremental({ ...sales, updatedSince: toTime(10), onPage });
  expect(changed).toMatchObject({ rows: [], readCount: 40, lastDocument: { id: "sale59" } });
  expect(pages).toEqual([25, 15]);
  await expect(reads.readStoreCollectionIncremental({ ...sales, updatedSince: "" })).rejects.toThrow(
    "firestore-incremental-cursor-required",
  );
  expect(await reads.countStoreDocuments(sales.collectionRef, "s1")).toBe(50);
  // 40 sales of this store, one of another store and one that the cloud never got.
  const ids = [...all.rows.slice(0, 40).map(({ id }) => String(id)), "elsewhere", "unsent"];
  expect(await reads.countKnownDocuments(sales.collectionRef, "s1", ids)).toBe(40);
});

test.each([
  { updates: [toTime(5), toTime(20), "yesterday", undefined], next: toTime(18), case: "two minutes before the newest" },
  { updates: [undefined], next: toTime(28), case: "two minutes before asking, where nothing tells a time" },
  { updates: [toTime(55)], next: toTime(28), case: "never in the future, whatever another clock says" },
])("the next reading of changes starts $case", ({ updates, next }) => {
  // In the first case the two unreadable times count as 0, so 10:20 is the newest and 10:18 the
  // start.
  const rows = updates.map((updatedAt) => ({ updatedAt }));
  expect(reads.getIncrementalCursor(rows, toTime(30))).toBe(next);
});

test("of what buyers send, a store gets its own that is still open, the newest first", async () => {
  await backend.database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    const send = (collection: string, id: string, status: string, minute: number, storeId = "s1") =>
      root.set(collection, id, { ownerUid, storeId, status, updatedAt: toTime(minute) });
    send("public_catalog_orders", "older", "pending", 1);
    send("public_catalog_orders", "newer", "form_pending", 2);
    send("public_catalog_orders", "done", "completed", 3);
    send("public_catalog_orders", "elsewhere", "pending", 4, "s2");
    send("public_customer_forms", "form", "customer_update_request", 1);
    send("public_customer_forms", "imported", "imported", 2);
  });
  const list = async (reading: Promise<{ id?: unknown }[]>) => (await reading).map(({ id }) => id);
  const orders = { collectionRef: publicCatalogOrdersCollection(), ownerUid, storeId: "s1" };
  const forms = { ...orders, collectionRef: publicCustomerFormsCollection() };
  // "done" falls out by its status, "elsewhere" by its store.
  expect(await list(inboxReads.readPendingPublicCatalogOrders(orders))).toEqual(["newer", "older"]);
  expect(await list(inboxReads.readPendingCustomerUpdateRequests(forms))).toEqual(["form"]);
});

test("a device of the staff counts its waiting sales too, though the cloud lacks some and keeps others from it", async () => {
  await cloud((store) => {
    store.set("sales", "sent", { storeId: "s1" });
    store.set("sales", "moved", { storeId: "s2" });
  });
  const { user } = await signInAnonymously(backendAuth);
  await letDeviceIn(backend, { ownerUid, deviceUid: user.uid, storeId: "s1" });
  // Neither "moved" nor "unsent" may make the whole count fail: each just counts as not there.
  expect(await reads.countKnownDocuments(sales.collectionRef, "s1", ["sent", "moved", "unsent"])).toBe(1);
});
