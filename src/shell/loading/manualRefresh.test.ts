// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { openTestShop } from "../../local-first/testing/openTestShop";

/**
 * Runs the manual refresh, the recovery from the cloud, the app update and the finance refresh
 * against a test shop, with fake-indexeddb as the device's database. The modules under test are
 * imported only once openTestShop has resolved, so whatever it sets up is there when they are
 * evaluated. The tests share one cloud, one session and the app's global stores, and the hook
 * before each test puts these back to a known start. A test then changes the cloud or the session,
 * runs a refresh, and looks at its result, the device's keys and the notice shown.
 */
const { cloud, session } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { putLocalDbRecord } = await import("../../local-first/localDatabase");
const { listCachedKeys, purgeCachedStoreScopedRecords } = await import("../../local-first/recordCache");
const { showNotification, useNotices } = await import("../services/notices");
const { useCollections } = await import("../state/collections");
const { useManualRefresh, useCloudRecovery } = await import("../state/dataRefresh");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { refreshFinanceData } = await import("./financeRefresh");
const { refreshCustomOrders } = await import("./refreshCustomOrders");
const { recoverFromCloud, refreshLists, refreshLocalData } = await import("./manualRefresh");
const { describeRemovals } = await import("./removals");
const { runAppUpdate } = await import("../updates/runAppUpdate");

// One test swaps this owner for another to make the readings fail, and must put it back, since
// nothing else here sets it again.
setAccountDataOwner(session.ownerUid);
const updatedAt = new Date(Date.now() - 3_600_000).toISOString();
/**
 * Maps each list to the id of its one record. The order of the keys counts: listDevice answers in
 * it, and the first test compares that answer with the values here.
 */
const records = {
  inventory: "tea",
  customers: "ana",
  orders: "o1",
  sales: "s1",
  finances: "f1",
  layaways: "l1",
  imports: "i1",
} as const;

// Empties the device but writes the cloud's records again, which brings back one that an earlier
// test deleted there, such as the sale.
beforeEach(async () => {
  resetAccount();
  await purgeCachedStoreScopedRecords("s1");
  await cloud((store) => {
    store.set("stores", "s1", { name: "La Esquina" });
    for (const [name, id] of Object.entries(records)) store.set(name, id, { storeId: "s1", updatedAt });
  });
  // A refresh ends early without an active store or a network, so this also undoes a test that
  // left the session offline.
  useSession.setState({
    authUser: { uid: session.ownerUid, email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    activeStoreId: "s1",
  });
});

const listDevice = () =>
  Promise.all(
    Object.keys(records).map(async (name) => {
      const keys = await listCachedKeys(name as "sales", "s1");
      // A key is the store and the id joined by a colon: "s1:tea" becomes "tea". Replacing a
      // string touches its first match only, so the sale, whose id equals the store's, goes from
      // "s1:s1" to "s1" and not to nothing.
      return keys.map((key) => key.replace("s1:", ""));
    }),
  );
/**
 * The whole state as text, so that a message is found wherever the state keeps it.
 */
const listNotices = () => JSON.stringify(useNotices.getState());

test("an empty device gets all of the store back, and the person hears it when they have asked", async () => {
  expect(await recoverFromCloud({ notify: true })).toMatchObject({ lastResult: "success", failures: [] });
  expect(await listDevice()).toEqual(Object.values(records).map((id) => [id]));
  // No reason was passed, so the default one stays in the state after the run.
  expect(useCloudRecovery.getState()).toMatchObject({ running: false, reason: "cache-empty-auto" });
  expect(localStorage.getItem(`quorvi-cloud-recovery-at:${session.ownerUid}:s1`)).toBeTruthy();
  expect(listNotices()).toContain("Datos recuperados desde la nube sin tocar datos remotos.");
});

test("a refresh tells how far it is, and what others have deleted", async () => {
  // The device must hold the sale first: a deletion in the cloud is only reported for a record
  // that was here.
  await refreshLocalData({ notify: false });
  await cloud((store) => store.delete("sales", "s1"));
  // A set keeps the order in which steps first came, and state changes that leave the step as it
  // was add nothing.
  const steps = new Set<string>();
  const stop = useManualRefresh.subscribe(({ step }) => steps.add(step));
  // Not awaited on purpose: the call marks itself as running before its first pause, so the second
  // call already finds it so and returns at once.
  const running = refreshLocalData();
  expect(await refreshLocalData()).toMatchObject({ status: "running" });
  expect(await running).toMatchObject({
    status: "success",
    remoteDeletionReports: [{ collectionName: "sales", count: 1 }],
  });
  stop();
  // Nothing waits to be sent here. Otherwise "Subiendo pendientes locales" would come second and
  // move the others down.
  expect([...steps].slice(0, 5)).toEqual([
    ...["Preparando actualizacion", "Buscando lo que cambió", "Tienda y permisos", "Inventario", "clientes"],
  ]);
  expect(listNotices()).toContain("Sincronización aplicada: 1 dato(s) borrado(s)");

  await cloud((store) => store.delete("orders", "o1"));
  await refreshCustomOrders();
  expect(listNotices()).toContain("Encargos actualizados. 1 pedido(s) borrado(s)");
});

test("who presses 'Actualizar app' reads what others have deleted, also what went by itself before, once", async () => {
  await refreshLocalData({ notify: false });
  await cloud((store) => {
    store.delete("sales", "s1");
    store.delete("customers", "ana");
  });
  // This finds the deleted sale without telling anybody. The customer is left for the update to
  // find, and its message adds both up: 1 + 1 = 2.
  await refreshLists("s1", ["sales"], { detectRemoteDeletions: true });
  await runAppUpdate();
  const told = () => useNotices.getState().notification?.msg;
  expect(told()).toMatch(/^Quorvi ya esta actualizado\. Sincronización aplicada: 2 dato\(s\) borrado\(s\)/);
  // The removals have been told by now, so the second update falls back to its plain message.
  await runAppUpdate();
  expect(told()).toMatch(/fueron comprobados y actualizados\.$/);
  // The device keeps no more of them.
  expect(describeRemovals(300)).toMatch(/^Sincronización aplicada: 300 .* recuperar los últimos 120 en Administración/);
});

test("whoever signs in while another account's refresh ends hears nothing of it", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const running = refreshLocalData();
  // Changes the account epoch while the refresh is under way, so the notices and state changes it
  // still sends are dropped.
  resetAccount();
  useNotices.setState({ notification: null });
  await running;
  expect(useNotices.getState().notification).toBeNull();
  // The end of the old refresh never reached this state: it is the reset that cleared the running
  // flag, and no result was written after it.
  expect(useManualRefresh.getState()).toMatchObject({ running: false, lastResult: "" });
});

test("without a network, or when a list can't be read, the copy stays", async () => {
  // Fills the device, so that the last check can show that the failed readings took nothing away.
  await recoverFromCloud();
  useSession.setState({ isOnline: false });
  expect(await refreshLocalData()).toMatchObject({ status: "offline" });
  expect(listNotices()).toContain("Sin conexion. Tus datos locales siguen disponibles.");
  expect(await recoverFromCloud()).toBeNull();

  useSession.setState({ isOnline: true });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const otherAccount = "somebody-else";
  // The lists can't be read under this owner, while the session still looks signed in and online,
  // so the refresh starts and fails list by list.
  setAccountDataOwner(otherAccount);
  const { status, failures } = await refreshLocalData();
  // Put back before the checks, since one that fails would leave the wrong owner to the tests that
  // follow.
  setAccountDataOwner(session.ownerUid);
  expect(status).toBe("partial");
  expect(failures.map(({ module }) => module)).toContain("sales");
  const msg = "Datos locales actualizados con algunos módulos pendientes.";
  expect(useNotices.getState().notification).toMatchObject({ msg, type: "warning" });
  expect((await listDevice()).flat()).toHaveLength(Object.keys(records).length);
});

test("whoever refreshes the finances gets the sale of finished work that never had one, once", async () => {
  const cake = { storeId: "s1", orderNumber: "Q-7", status: "pending", total: 50_000, updatedAt };
  const paid = { paymentMethod: "Efectivo", paymentStatus: "paid" };
  // Finished and paid, but no sale belongs to it: that is what the finance refresh has to make up
  // for.
  const customOrder = { enabled: true, statusId: "done", isCompleted: true, completedAt: "2026-01-10T12:00:00.000Z" };
  await cloud((store) => store.set("orders", "cake", { ...cake, ...paid, customOrder }));
  useNotices.setState({ notification: null });
  await refreshFinanceData();
  expect(listNotices()).toContain("Finanzas actualizadas. Se recuperaron 1 encargo.");
  // The sale's id is built from the order's, "cake", so the same order leads to the same sale.
  expect(await cloud((store) => store.get("sales", "custom-order-sale-cake"))).toMatchObject({ total: 50_000 });
  // The sale exists now, so nothing is recovered and the message comes without a number.
  await refreshFinanceData();
  expect(useNotices.getState().notification?.msg).toBe("Finanzas actualizadas.");
  // The page refreshes them by itself, while somebody may read the answer to their press.
  showNotification("Imagen copiada.");
  await refreshFinanceData();
  expect(useNotices.getState().notification?.msg).toBe("Imagen copiada.");
});

test("without a network the finances say nothing, unless an order was joined with its sale", async () => {
  useSession.setState({ isOnline: false });
  useNotices.setState({ notification: null });
  await refreshFinanceData();
  expect(useNotices.getState().notification).toBeNull();

  const customOrder = { enabled: true, statusId: "done", isCompleted: true };
  const cake = { id: "cake", storeId: "s1", status: "pending", total: 50_000, paymentStatus: "paid", customOrder };
  await putLocalDbRecord("orders", cake);
  // The sale names the order, but the order doesn't name the sale. Joining the two needs only what
  // is on the device, so it works offline and is worth a notice.
  useCollections.setState({ orders: [cake], sales: [{ id: "v1", storeId: "s1", orderId: "cake", total: 50_000 }] });
  await refreshFinanceData();
  expect(useNotices.getState().notification?.msg).toBe("Finanzas actualizadas. Se recuperaron 1 encargo.");
});

test("a refresh whose sums couldn't be kept doesn't pass for a whole one", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // Kept from before the replacement, which calls it for the other object stores.
  const { put } = IDBObjectStore.prototype;
  // A plain function and not an arrow, because `this` tells which object store is being written.
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, record) {
    // Only the summaries are refused. The lists are still stored, which is why the summary is the
    // single failure.
    if (this.name === "local_summaries") throw new DOMException("No room", "QuotaExceededError");
    return put.call(this, record);
  });
  expect((await refreshLocalData()).failures.map(({ module }) => module)).toEqual(["local-summary"]);
  expect(await recoverFromCloud()).toMatchObject({ lastResult: "partial", failures: [{ module: "local-summary" }] });
  await refreshFinanceData();
  expect(useNotices.getState().notification?.msg).toBe("No se pudo actualizar finanzas");
  // The prototype is shared by every object store, so the replacement would outlast this test.
  full.mockRestore();
});
