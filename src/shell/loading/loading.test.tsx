// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { disableNetwork, enableNetwork } from "firebase/firestore";
import { act } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

/**
 * The modules below are imported dynamically because a static import would be hoisted above this
 * await and evaluated before the test shop is open.
 */
const { cloud, session } = await openTestShop();
const { ownerUid } = session;
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { getFirestoreDebugMetrics } = await import("../../core/diagnostics/firestoreDebug/metrics");
const { markCollectionStale, readCollectionSyncState, saveCollectionSyncState } = await import(
  "../../local-first/collectionSyncState"
);
const { accountCollection } = await import("../../core/backend/accountPaths");
const { backendDb } = await import("../../core/backend/backendDb");
const { readLocalDb } = await import("../../local-first/localTransaction");
const { enqueueOutboxOperation } = await import("../../local-first/outbox");
const { readStoreCollectionBaseline } = await import("../../local-first/pagedReads");
const { cacheStoreScopedRecords, listCachedKeys, purgeCachedStoreScopedRecords } = await import(
  "../../local-first/recordCache"
);
const { buildLocalSyncMarkerPatch, readLocalSyncModuleMarkers } = await import("../../local-first/sync/moduleMarkers");
const { touchLocalSyncMarkers } = await import("../services/localSyncMarkers");
const { clearProfileInviteSession, readProfileInviteSession, saveProfileInviteSession } = await import(
  "../access/profileInviteSession"
);
const { useCollections } = await import("../state/collections");
const { useNavigation } = await import("../state/navigation");
const { setDeletionPending } = await import("../state/pendingDeletions");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { useStoreMirror } = await import("./cacheMirror");
const { readInTurn } = await import("./refreshCollections");
const { readRefusedStock } = await import("./refusedStock");
const { useLiveStore } = await import("./useLiveStore");
const { useStoreCredit } = await import("./useStoreCredit");
const { useTabCollections } = await import("./useTabCollections");
const { useShownList, useWholeList } = await import("./wholeLists");

const show = prepareTestPage();

/**
 * Mounts the hooks under test together and draws nothing, so the tests look at the state stores
 * and the device's database instead of the page.
 */
function Services() {
  useTabCollections();
  useLiveStore();
  useStoreMirror();
  return null;
}

/**
 * Spread into a record to mark it as changed here and not yet sent. The tests put it on device
 * records that must survive a reading, and on cloud records where it must have no effect.
 */
const pending = { localFirst: { pendingSync: true, status: "pending" } };
const MINUTE_MS = 60_000;
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

/**
 * Gives each row's id with its stock, or its total if it has no stock; a stock of 0 stays 0. Rows
 * aren't filtered by store, so an exact comparison also fails when another store's record slips
 * in.
 */
const listShown = (name: "sales" | "orders" | "inventory") => {
  const rows = useCollections.getState()[name] as { id: string; stock?: unknown; total?: unknown }[];
  return Object.fromEntries(rows.map(({ id, stock, total }) => [id, stock ?? total]));
};

/** What another till has sent, by its own clock. */
const sellElsewhere = (sale: string, stock: number, now = new Date().toISOString()) =>
  cloud((store) => {
    store.set("sales", sale, { storeId: "s1", total: 2_000, updatedAt: now });
    store.merge("inventory", "tea", { stock, updatedAt: now });
    // The marker goes out together with the records and carries the same time. With a late clock,
    // sale, stock and marker are therefore all dated late.
    store.merge("stores", "s1", { ...buildLocalSyncMarkerPatch(["sales", "inventory"], { now }).patch });
  });

setAccountDataOwner(ownerUid);

beforeEach(async () => {
  // What the last test's page was still reading ends before the device is emptied. The account is another by the next turn.
  const names = ["inventory", "sales", "orders", "layaways", "finances", "customers"] as const;
  // These readings are asked for before the account is reset and awaited after it. Only then is
  // the device emptied, so none of them can write into the next test's data.
  const lastReadings = names.map((name) => readInTurn(name, "s1"));
  resetAccount();
  await Promise.all(lastReadings);
  await purgeCachedStoreScopedRecords("s1");
  await cloud((store) => {
    // Only these three collections are emptied in the cloud. What a test writes to layaways,
    // finances or customers is still there for the tests after it.
    for (const name of ["sales", "orders", "inventory"]) for (const [id] of store.list(name)) store.delete(name, id);
    store.set("stores", "s1", { name: "La Esquina" });
    store.set("inventory", "tea", { storeId: "s1", stock: 8, updatedAt: minutesAgo(60) });
    store.set("sales", "first", { storeId: "s1", total: 1_000, updatedAt: minutesAgo(60) });
    // Belongs to store s2. No test expects it, so it shows up as a failure wherever a reading of
    // s1 takes too much.
    store.set("sales", "elsewhere", { storeId: "s2", total: 1_000, updatedAt: minutesAgo(60) });
  });
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }] });
  useNavigation.setState({ activeTab: "pos" });
  useSession.setState({
    authUser: { uid: ownerUid, email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    activeStoreId: "s1",
  });
});

test("a sale of another till shows by itself, with its stock, also when that till's clock is late", async () => {
  show(<Services />);
  await expect.poll(() => listShown("sales")).toEqual({ first: 1_000 });
  // Waits until the first reading of sales is noted on the device. The next sale then has to
  // arrive as news, not as part of that reading.
  await expect.poll(() => readCollectionSyncState("s1", "sales")).not.toBeNull();
  // Kept to compare by identity at the end: an equal copy would fail toBe, because a new object
  // makes those who select the store draw again.
  const [store] = useCollections.getState().stores;

  await sellElsewhere("second", 7);
  await expect.poll(() => listShown("sales")).toEqual({ first: 1_000, second: 2_000 });
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 7 });
  // This sale is dated half an hour before the one already shown, and the stock's date goes back
  // with it. The 6 must still replace the 7, so the newest date alone can't decide.
  await sellElsewhere("late", 6, minutesAgo(30));
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 6 });
  // The pages that read the store's settings aren't drawn again for it.
  expect(useCollections.getState().stores[0]).toBe(store);
});

test("a device without room shows what other tills have sold, and keeps it once it has some", async () => {
  // Puts "first" on the device while there is still room, so that later only the second sale is
  // lacking there.
  expect(await readInTurn("sales", "s1")).toBe(true);
  await sellElsewhere("second", 7);
  // Replaced on the prototype, so each put into any object store throws, while reads and the cloud
  // go on working.
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  const isRead = await readInTurn("sales", "s1");
  put.mockRestore();
  expect(isRead).toBe(true);
  expect(listShown("sales")).toEqual({ first: 1_000, second: 2_000 });
  // The second sale is in memory but not on the device. The failed write must not make the next
  // reading believe that it has this sale, or it would never be stored.
  expect(await listCachedKeys("sales", "s1")).toEqual(["first"]);
  await readInTurn("sales", "s1");
  expect(await listCachedKeys("sales", "s1")).toEqual(["first", "second"]);
});

test("whoever works here has at once the rights that another device gives them, and a deleted colleague is gone", async () => {
  const luis = { id: "luis", storeId: "s1", name: "Luis", role: "sales" } as const;
  // Rosa exists only in memory and has no document in the cloud. The exact comparison below
  // therefore also checks that she is removed.
  useCollections.setState({ profiles: [luis, { ...luis, id: "rosa" }] });
  show(<Services />);
  await cloud((store) => {
    store.set("profiles", "luis", { storeId: "s1", name: "Lucho", role: "sales", permissions: ["finances"] });
    // A change of profiles is announced under "settings" here. The profile's own document doesn't
    // carry the news in this test.
    store.merge("stores", "s1", { ...buildLocalSyncMarkerPatch(["settings"]).patch });
  });
  await expect
    .poll(() => useCollections.getState().profiles)
    .toEqual([{ ...luis, name: "Lucho", permissions: ["finances"] }]);
});

test("what another device deleted goes here too, whatever still waits here to be sent", async () => {
  // One record is known only here, the other also exists in the cloud with a different total. Both
  // wait to be sent, so 5,000 stays although the cloud lacks it, and 6,000 stays although the
  // cloud says 7,000.
  await cacheStoreScopedRecords("sales", "s1", [
    { id: "unsent", total: 5_000, ...pending },
    { id: "changed", total: 6_000, ...pending },
  ]);
  await cloud((store) => store.set("sales", "changed", { storeId: "s1", total: 7_000, updatedAt: minutesAgo(60) }));
  show(<Services />);
  await expect.poll(() => listShown("sales")).toEqual({ first: 1_000, unsent: 5_000, changed: 6_000 });
  // A first round of news has to arrive before the deletion, which shows that the page is already
  // following the store by then.
  await sellElsewhere("second", 7);
  await expect.poll(() => listShown("sales")).toHaveProperty("second");
  await cloud((store) => {
    // A deleted record leaves no newer date behind that a search for changes could find. The
    // marker merged along with it is the only hint that something happened to the sales.
    store.delete("sales", "first");
    store.merge("stores", "s1", { ...buildLocalSyncMarkerPatch(["sales"]).patch });
  });
  await expect.poll(() => listShown("sales")).toEqual({ second: 2_000, unsent: 5_000, changed: 6_000 });
});

test("of many records, one that is deleted soon after they were read goes too", async () => {
  await cloud((store) => {
    for (let sale = 0; sale < 150; sale++) store.set("sales", `many-${sale}`, { storeId: "s1", total: sale });
  });
  show(<Services />);
  await expect.poll(() => listShown("sales")).toHaveProperty("many-149");
  // The rows show before the reading is noted as done. Without this wait the deletion could fall
  // into the reading itself, and the test would check something else.
  await expect.poll(() => readCollectionSyncState("s1", "sales")).not.toBeNull();
  await cloud((store) => {
    store.delete("sales", "many-7");
    store.merge("stores", "s1", { ...buildLocalSyncMarkerPatch(["sales"]).patch });
  });
  await expect.poll(() => listShown("sales")).not.toHaveProperty("many-7");
});

/** Whatever the device wants to note meanwhile has to wait, as on a phone that is short of breath. */
const keepDatabaseBusy = (durationMs: number) =>
  readLocalDb(["settings"], async (transaction) => {
    // An IndexedDB transaction stays open as long as it has requests to answer. Asking for the
    // keys over and over holds this one for about durationMs, and writes to the same object store
    // queue behind it.
    const end = Date.now() + durationMs;
    while (Date.now() < end) await transaction.listKeys("settings");
  });

test("what this device has sent isn't read again, however busy it is", async () => {
  show(<Services />);
  await expect.poll(() => readCollectionSyncState("s1", "orders")).not.toBeNull();
  // The state of sales before this device announces its own change. If that announcement were
  // taken for somebody else's, sales would be read again and this state would differ at the end.
  const readingOfSales = await readCollectionSyncState("s1", "sales");
  // The device's own marker goes out while its database is held for 600 ms, so whatever it has to
  // note about that marker is delayed.
  await Promise.all([touchLocalSyncMarkers(["sales"]), keepDatabaseBusy(600)]);
  const { patch, markers } = buildLocalSyncMarkerPatch(["inventory"]);
  await cloud((store) => store.merge("stores", "s1", { ...patch }));
  // Inventory's marker serves as the sign that the news has been dealt with. Only after that does
  // an unchanged state of sales prove anything; earlier it might just not have been touched yet.
  await expect.poll(() => readLocalSyncModuleMarkers("s1")).toMatchObject(markers);
  expect(await readCollectionSyncState("s1", "sales")).toEqual(readingOfSales);
});

test("what the cloud doesn't know yet stays as it is here, also when all is read", async () => {
  // Three cases against a cloud that has "paid" at 9,000 and "theirs" at 4,000. "new" waits and
  // stays, "paid" waits and keeps its 0, and "gone" doesn't wait and isn't in the cloud, so it
  // goes. "theirs" is added.
  await cacheStoreScopedRecords("orders", "s1", [
    { id: "new", total: 3_000, ...pending },
    { id: "paid", total: 0, ...pending },
    { id: "gone", total: 1_000 },
  ]);
  await cacheStoreScopedRecords("inventory", "s1", [{ id: "tea", stock: 5 }]);
  // Tea carries no mark of its own. It is the waiting sale's plan that names it, and this keeps
  // the stock of 5 here against the 8 in the cloud. Rice is in no plan and comes as it is.
  const payload = { inventoryPlan: [{ productId: "tea" }] };
  await enqueueOutboxOperation({ storeId: "s1", entityType: "sale", entityId: "sold", payload });
  await cloud((store) => {
    store.set("orders", "paid", { storeId: "s1", total: 9_000, updatedAt: minutesAgo(1) });
    store.set("orders", "theirs", { storeId: "s1", total: 4_000, updatedAt: minutesAgo(1) });
    store.set("inventory", "rice", { storeId: "s1", stock: 2, updatedAt: minutesAgo(1) });
  });
  useNavigation.setState({ activeTab: "orders" });
  show(<Services />);
  await expect.poll(() => listShown("orders")).toEqual({ new: 3_000, paid: 0, theirs: 4_000 });
  act(() => useNavigation.setState({ activeTab: "inventory" }));
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 5, rice: 2 });
});

test("nobody keeps this device from the cloud's news by a mark of what waits here, written into a record there", async () => {
  const clientMutationId = "theirs";
  const localFirst = { ...pending.localFirst, clientMutationId };
  // An earlier version has taken the mark over.
  await cacheStoreScopedRecords("inventory", "s1", [{ id: "tea", stock: 9, localFirst }]);
  await cloud((store) => {
    store.merge("inventory", "tea", { localFirst });
    store.merge("sales", "first", { localOnly: true, pendingSync: true, syncStatus: "pending" });
    store.merge("stores", "s1", { catalogCategories: [{ id: "drinks", ...pending }, { id: "sweets" }] });
  });
  show(<Services />);
  const listCategories = () => useCollections.getState().stores[0]?.catalogCategories;
  await expect.poll(listCategories).toMatchObject([{ id: "drinks" }, { id: "sweets" }]);
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 8 });
  await expect.poll(() => listShown("sales")).toEqual({ first: 1_000 });
  await cloud((store) => {
    store.merge("sales", "first", { total: 500, updatedAt: new Date().toISOString() });
    // "drinks" carried the mark when it was read. It must still vanish here once the cloud's list
    // no longer has it.
    store.merge("stores", "s1", { catalogCategories: [{ id: "sweets" }] });
  });
  await sellElsewhere("second", 7);
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 7 });
  await expect.poll(() => listShown("sales")).toEqual({ first: 500, second: 2_000 });
  expect(listCategories()).toEqual([{ id: "sweets" }]);
  // The mutation id is kept although the mark holds nothing back; only the waiting is ignored, not
  // the whole of localFirst.
  expect(useCollections.getState().inventory).toMatchObject([{ localFirst: { clientMutationId } }]);
});

test("who opens the page of orders first has all that it lists, and what its steps move", async () => {
  await cloud((store) => {
    for (const name of ["layaways", "finances", "customers"]) store.set(name, "one", { storeId: "s1" });
  });
  useNavigation.setState({ activeTab: "orders" });
  show(<Services />);
  const listFound = () => {
    const { inventory, layaways, finances, customers } = useCollections.getState();
    return [inventory, layaways, finances, customers].map((rows) => rows.length);
  };
  // One of each: tea from the set-up and the three written above. The counts are exact and the
  // cloud's layaways aren't emptied between tests, so a test that adds a layaway has to come after
  // this one.
  await expect.poll(listFound).toEqual([1, 1, 1, 1]);
});

test("the page of orders, opened again, reads what has changed and not all that the store ever had", async () => {
  await cloud((store) => store.set("orders", "old", { storeId: "s1", total: 5_000, updatedAt: minutesAgo(60) }));
  useNavigation.setState({ activeTab: "orders" });
  show(<Services />);
  await expect.poll(() => readCollectionSyncState("s1", "orders")).toMatchObject({ baselineComplete: true });
  const first = await readCollectionSyncState("s1", "orders");
  act(() => useNavigation.setState({ activeTab: "crm" }));
  // No marker is merged with this order, so it has to be found by the page's own reading when it
  // opens again.
  await cloud((store) => store.set("orders", "new", { storeId: "s1", total: 6_000, updatedAt: minutesAgo(0) }));
  act(() => useNavigation.setState({ activeTab: "orders" }));
  // A new incremental time shows that the second visit did read. The unchanged full time below
  // shows that it didn't read everything again.
  await expect
    .poll(async () => (await readCollectionSyncState("s1", "orders"))?.lastIncrementalSyncAt)
    .not.toBe(first?.lastIncrementalSyncAt);
  expect(listShown("orders")).toEqual({ old: 5_000, new: 6_000 });
  expect(await readCollectionSyncState("s1", "orders")).toMatchObject({ lastFullSyncAt: first?.lastFullSyncAt });
});

test("what somebody is deleting doesn't come back while the device's list is still read", async () => {
  await cacheStoreScopedRecords("sales", "s1", [
    { id: "first", total: 1_000 },
    { id: "kept", total: 2_000, ...pending },
  ]);
  // Set before the page mounts, so that the device's list is read with the deletion already under
  // way.
  setDeletionPending("sales", "first", true);
  show(<Services />);
  // "kept" exists only on the device, so its appearance proves that the device's list was read.
  // Without this wait, "first" might be missing just because nothing had arrived yet.
  await expect.poll(() => Object.keys(listShown("sales"))).toContain("kept");
  expect(listShown("sales")).not.toHaveProperty("first");
});

test("a reading that comes when another account is open takes nothing of the last one's from the device", async () => {
  // The record has no mark of waiting. If the empty answer were taken as the store's whole list,
  // it would be removed like "gone" in the test of orders above.
  await cacheStoreScopedRecords("sales", "theirs", [{ id: "offline", total: 1_000 }]);
  // This account's cloud knows nothing of that store.
  await readInTurn("sales", "theirs");
  expect(await listCachedKeys("sales", "theirs")).toEqual(["offline"]);
});

test("a product follows the other tills again when the cloud has refused its sale", async () => {
  await cacheStoreScopedRecords("inventory", "s1", [{ id: "rice", stock: 5 }]);
  await cloud((store) => store.set("inventory", "rice", { storeId: "s1", stock: 2, updatedAt: minutesAgo(60) }));
  const payload = { inventoryPlan: [{ productId: "rice" }] };
  // The same kind of waiting sale keeps tea's stock at 5 in an earlier test. With the status
  // "conflict" it no longer protects the product, and rice goes from 5 to the cloud's 2.
  const metadata = { status: "conflict" };
  await enqueueOutboxOperation({ storeId: "s1", entityType: "sale", entityId: "refused", payload, metadata });
  await readRefusedStock("s1");
  // Tea is in the cloud too but isn't in the refused plan, so it must not appear: just the
  // products of such sales are read.
  expect(listShown("inventory")).toEqual({ rice: 2 });
});

test("a device of the staff opens without a network as the store was last, not as it was when it was let in", async () => {
  const invited = { inviteId: "i1", ownerUid, storeId: "s1", profileId: "luis" };
  saveProfileInviteSession({ ...invited, store: { id: "s1", name: "El Faro" } });
  const { savedAt } = readProfileInviteSession() ?? {};
  show(<Services />);
  // The stored name changes from El Faro to La Esquina while savedAt stays as it was, so bringing
  // the store up to date doesn't make the invitation look newer.
  const kept = { savedAt, store: { name: "La Esquina" } };
  await expect.poll(readProfileInviteSession).toMatchObject(kept);
  // The set-up doesn't clear this session, so the test has to do it.
  clearProfileInviteSession();
});

/**
 * Returns what brings it back, at the latest when the test ends. The SDK must not be told twice: it would open a second
 * stream beside the first, and break at the next answer.
 */
async function loseNetwork(): Promise<() => Promise<void>> {
  let isLost = true;
  const findNetwork = async () => {
    if (isLost) await enableNetwork(backendDb);
    isLost = false;
  };
  // Registered before the network goes, so it comes back even if a later step of the test fails.
  onTestFinished(findNetwork);
  await disableNetwork(backendDb);
  return findNetwork;
}

test("a page whose records couldn't be read tries again by itself", async () => {
  const problem = vi.spyOn(console, "warn").mockImplementation(() => {});
  const findNetwork = await loseNetwork();
  show(<Services />);
  // The warning is silenced and also used as the signal that a reading has really failed. Only
  // then is the network brought back, and nothing is mounted or opened again, so the retry must
  // come from the page.
  await expect.poll(() => problem.mock.calls.flat().join()).toContain("Error refreshing feature inventory");
  problem.mockRestore();
  await findNetwork();
  await expect.poll(() => listShown("inventory")).toEqual({ tea: 8 });
});

const Credit = () => {
  useStoreCredit();
  return null;
};

test("whoever has a weak line at the start is still told of store credit that is due", async () => {
  useCollections.setState({ stores: [{ id: "s1", fiadosEnabled: true, businessType: "retail" }] });
  await cloud((store) => store.set("layaways", "owed", { storeId: "s1", total: 90, updatedAt: minutesAgo(60) }));
  const problem = vi.spyOn(console, "warn").mockImplementation(() => {});
  const findNetwork = await loseNetwork();
  show(<Credit />);
  await expect.poll(() => problem.mock.calls.flat().join()).toContain("Error refreshing feature layaways");
  problem.mockRestore();
  await findNetwork();
  // Checks for this one id rather than the whole list, since layaways that an earlier test wrote
  // are still in the cloud.
  await expect.poll(() => useCollections.getState().layaways.map(({ id }) => id)).toContain("owed");
});

test("support sees how much of a page the device had itself, and what the cloud was asked for", async () => {
  await cacheStoreScopedRecords("sales", "s1", [{ id: "first", total: 1_000 }]);
  const log = vi.spyOn(console, "info").mockImplementation(() => {});
  // Without debugging switched on, countCopyRead returns at once and there would be nothing to
  // count.
  localStorage.setItem("QUORVI_DEBUG_FIRESTORE", "true");
  localStorage.setItem("quorviDebugBoot", "1");
  show(<Services />);
  const { localFirstTotals, listenerTotals } = getFirestoreDebugMetrics();
  // The device has one sale but has never read the whole list. So isFresh is false, the count is
  // 1, and the result is "stale" rather than "miss".
  await expect.poll(() => localFirstTotals["sales:sales:s1"]).toMatchObject({ stale: 1, recordsLoaded: 1 });
  await expect.poll(() => listenerTotals["feature-refresh:pos:s1:sales"]).toMatchObject({ estimatedReads: 1 });
  expect(log.mock.calls.flat()).toContain("feature local-first loading");

  // With the baseline complete and just saved, the next page that reads sales finds the copy
  // fresh, which counts as a hit.
  await expect.poll(() => readCollectionSyncState("s1", "sales")).toMatchObject({ baselineComplete: true });
  act(() => useNavigation.setState({ activeTab: "crm" }));
  await expect.poll(() => localFirstTotals["sales:sales:s1"]).toMatchObject({ hits: 1 });
  localStorage.clear();
  log.mockRestore();
});

test("without a connection nothing counts as read", async () => {
  await loseNetwork();
  // Must reject instead of returning nothing: an empty answer would look just like a store without
  // sales, and its records would seem to be deleted.
  const reading = readStoreCollectionBaseline({ collectionRef: accountCollection("sales"), storeId: "s1" });
  await expect(reading).rejects.toMatchObject({ code: "unavailable" });
});

/** What a component says, one after another, from now on. */
function noteTexts(): Set<string | null> {
  const seen = new Set<string | null>();
  // The observer runs after a batch of changes, so it notes the text that the batch leaves behind.
  // The set keeps each text once, in order of first appearance.
  new MutationObserver(() => seen.add(document.body.textContent)).observe(document.body, {
    subtree: true,
    characterData: true,
    childList: true,
  });
  // Outside an act environment React draws on its own schedule. The passing texts then reach the
  // page and can be noted.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  return seen;
}

const Sales = () => useWholeList("sales", "s1");

test("a device that is new to the store says that sales are missing, until it has read them all", async () => {
  useSession.setState({ isOnline: false });
  show(<Sales />);
  const seen = noteTexts();
  await expect.poll(() => document.body.textContent).toBe("partial");
  useSession.setState({ isOnline: true });
  await expect.poll(() => document.body.textContent).toBe("whole");
  // Compares the order too: going from "partial" straight to "whole", or showing "whole" too
  // early, fails.
  expect([...seen]).toEqual(["partial", "arriving", "whole"]);
  expect(listShown("sales")).toEqual({ first: 1_000 });
});

/**
 * Puts the number of rows and the state of the list into one text. A moment in which the list is
 * called whole while still empty is thus seen as "0 whole".
 */
const Products = () => {
  const inventory = useCollections((collections) => collections.inventory);
  return `${inventory.length} ${useShownList("inventory", "s1")}`;
};

test("a new shop is said to be empty once the cloud has said so, and at once without a network", async () => {
  await cloud((store) => store.delete("inventory", "tea"));
  const seen = noteTexts();
  show(<Products />);
  await expect.poll(() => document.body.textContent).toBe("0 whole");
  expect([...seen]).toContain("0 arriving");
  useSession.setState({ isOnline: false });
  // Another key makes React mount the component anew, so nothing that it remembered from before
  // can supply the answer.
  show(<Products key="next visit" />);
  await expect.poll(() => document.body.textContent).toBe("0 whole");
});

test("a list that was empty when this device last looked isn't said to be empty while the cloud has records for it", async () => {
  // The device notes a complete reading from ten hours ago and holds no products, while the cloud
  // has tea. Trusting that note would show "0 whole" before the answer arrives.
  await saveCollectionSyncState("s1", "inventory", { baselineComplete: true, lastFullSyncAt: minutesAgo(600) });
  await markCollectionStale("s1", "inventory");
  const seen = noteTexts();
  show(<Products />);
  await expect.poll(() => document.body.textContent).toBe("1 whole");
  expect([...seen]).not.toContain("0 whole");
});

test("a list that was said to be empty isn't on its way again whenever another one was read", async () => {
  await cloud((store) => store.delete("inventory", "tea"));
  const seen = noteTexts();
  show(<Products />);
  await expect.poll(() => document.body.textContent).toBe("0 whole");
  // Forgets the texts of the first load, so that the final comparison covers just what follows.
  seen.clear();
  await markCollectionStale("s1", "inventory");
  await readInTurn("orders", "s1");
  await cloud((store) => store.set("inventory", "tea", { storeId: "s1", stock: 8, updatedAt: minutesAgo(1) }));
  await readInTurn("inventory", "s1");
  await expect.poll(() => document.body.textContent).toBe("1 whole");
  // The step from "0 whole" must go directly to "1 whole". A "0 arriving" after the reading of
  // orders would be noted here and fail.
  expect([...seen]).toEqual(["1 whole"]);
});

test("a device that nobody can sign in on doesn't wait for its lists for ever", async () => {
  // Only setTimeout is faked, and it also moves along with real time. Everything else keeps its
  // normal pace while the test can jump over the long wait.
  vi.useFakeTimers({ toFake: ["setTimeout"], shouldAdvanceTime: true });
  useSession.setState({ authUser: null });
  noteTexts();
  show(<Products />);
  await vi.waitFor(() => expect(document.body.textContent).toBe("0 arriving"));
  // Without a user the answer never comes. After this jump the list must be called partial, not
  // whole, since the cloud was never heard.
  vi.advanceTimersByTime(30_000);
  await vi.waitFor(() => expect(document.body.textContent).toBe("0 partial"));
});
