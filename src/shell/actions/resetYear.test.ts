import "fake-indexeddb/auto";
import { onSnapshot } from "firebase/firestore";
import { beforeEach, expect, test, vi } from "vitest";
import { ListenStream } from "../../../backend/firestore/listenStream";
import { readStoredZip } from "../../core/runtime/testing/readStoredZip";
import type { FinanceShell } from "../../finance/panel/financePanel";
import { openTestShop } from "../../local-first/testing/openTestShop";

const saved = vi.hoisted(() => ({ filename: "", blob: new Blob() }));
vi.mock("../../core/native/nativeFileDownloads", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  saveBlobFileToDownloads: async (file: typeof saved) => {
    Object.assign(saved, file);
    return { saved: true, native: true };
  },
}));

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { accountDoc } = await import("../../core/backend/accountPaths");
const { mergeFinanceSalesAndPaidOrders } = await import("../../core/rules/financeRecords");
const { dropClosedOrderMoney } = await import("../../core/rules/closedBooks");
const { workAtOnce } = await import("../../core/runtime/slices");
const { compareAccounts } = await import("../../finance/panel/accountsBalance");
const { createFinanceReader } = await import("../../finance/panel/financeReader");
const { exportYearCloseWorkbook } = await import("../../finance/yearClose/exportYear");
const { deleteLocalDbRecord, listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");
const { createOutboxOperation } = await import("../../local-first/outbox");
const { getTurnCash } = await import("../../finance/drawer/turnCash");
const { useNotices } = await import("../services/notices");
const { canReachCloud } = await import("../state/cloudSession");
const { useCollections } = await import("../state/collections");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { resetYearOfStore } = await import("./resetYear");

const uid = session.ownerUid;
const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
const lastMay = { storeId: "s1", createdAt: "2026-05-04T15:00:00.000Z", date: "2026-05-04T15:00:00.000Z" };
const cash = {
  ...lastMay,
  paymentMethod: "Efectivo",
  items: [{ name: "Jabón", cost: 3_000, price: 5_000, quantity: 1 }],
};
const sales = [
  { ...cash, id: "v1", orderNumber: "QV-1", total: 5_000 },
  { ...cash, id: "v2", orderNumber: "QV-2", total: 5_000, orderId: "o2" },
  { ...cash, id: "open", orderNumber: "QV-3", total: 9_000, paymentMethod: "Contra entrega" },
];
const orders = [
  { ...cash, id: "o2", orderNumber: "QV-2", total: 5_000, saleId: "v2" },
  { ...cash, id: "cake", orderNumber: "QV-4", total: 80_000, paymentStatus: "partial" },
];
const account = { ...lastMay, id: "bank", type: "payment_wallet", walletId: "bank", walletName: "Nequi" };
const forCake = { orderId: "cake", category: "made_to_order_down_payment", financeDirection: "income" };
const finances = [
  account,
  { ...lastMay, id: "taken", type: "profit", amount: 1_000, note: "Arriendo" },
  { ...lastMay, ...forCake, id: "advance", type: "capital", amount: 40_000 },
];
/** Never sent: only this device has it. */
const paidDebt = { ...lastMay, id: "debt", type: "profit", amount: 700, note: "Pago de deuda", localOnly: true };

beforeEach(async () => {
  resetAccount();
  setAccountDataOwner(uid);
  const stores = [{ id: "s1", name: "La Esquina" }];
  useCollections.setState({ stores, profiles: [ana], sales, orders, finances: [...finances, paidDebt] });
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    selectedProfile: ana,
    isOnline: true,
  });
  for (const { id } of await listLocalDbRecords<{ id: string }>("sales")) await deleteLocalDbRecord("sales", id);
  await putLocalDbRecords("sales", sales);
  await putLocalDbRecords("orders", orders);
  await putLocalDbRecords("finances", [...finances, paidDebt]);
  await cloud((store) => {
    for (const [name, rows] of Object.entries({ stores, sales, orders, finances })) {
      for (const [id] of store.list(name)) store.delete(name, id);
      for (const row of rows) store.set(name, row.id, { ...row });
    }
  });
});

const listCloudIds = (name: string) =>
  cloud((store) =>
    store
      .list(name)
      .map(([id]) => id)
      .sort(),
  );
const getHeldIds = (name: "sales" | "orders" | "finances") => useCollections.getState()[name].map(({ id }) => id);
const listDeviceIds = async (name: "sales" | "finances") => (await listLocalDbRecords(name)).map(({ id }) => id);
const getNotice = () => useNotices.getState().notification?.msg;

function exportYear() {
  const { sales: storeSales, orders: storeOrders, finances: storeFinances, stores } = useCollections.getState();
  const shell = {
    data: { storeSales, storeOrders, storeFinances, activeInventory: [] },
    settings: {
      activeStoreId: "s1",
      countryCode: "CO",
      currencyCode: "COP",
      restaurantMode: false,
      cashOnDeliveryAutoDiscount99Envios: true,
      financesClosedAt: String(stores[0]?.financesClosedAt ?? ""),
    },
    actions: { canReachCloud: () => canReachCloud() },
  };
  return exportYearCloseWorkbook(shell as unknown as FinanceShell);
}

async function readSavedSheet(number: number): Promise<string> {
  const files = await readStoredZip(saved.blob);
  return files.find(({ name }) => name === `xl/worksheets/sheet${number}.xml`)?.text ?? "";
}

/** What the page still counts. */
function listCountedIds() {
  const { sales: held, orders: heldOrders, stores } = useCollections.getState();
  const counted = mergeFinanceSalesAndPaidOrders(held, dropClosedOrderMoney(heldOrders, stores[0]?.financesClosedAt));
  return counted.map(({ id }) => id);
}

test("what the workbook holds goes everywhere; accounts, what is open and what another till sold meanwhile stay", async () => {
  const { year } = await exportYear();
  expect(saved.filename).toBe(`Quorvi_Cierre_${new Date().getFullYear()}.xlsx`);
  expect(await readSavedSheet(13)).toContain("Pago de deuda");
  await cloud((store) => store.set("sales", "late", { ...sales[0], id: "late", orderNumber: "QV-9" }));

  expect(await resetYearOfStore(year)).toBe(true);
  expect(getNotice()).toBe("Año cerrado y datos reseteados.");
  expect([await listCloudIds("sales"), await listCloudIds("finances")]).toEqual([
    ["late", "open"],
    ["advance", "bank"],
  ]);
  expect([await listDeviceIds("sales"), await listDeviceIds("finances")]).toEqual([["open"], ["advance", "bank"]]);
  expect([getHeldIds("sales"), getHeldIds("finances")]).toEqual([["open"], ["bank", "advance"]]);
  expect(getHeldIds("orders")).toEqual(["o2", "cake"]);
  expect(listCountedIds()).toEqual([]);
  const store = await cloud((stored) => stored.get("stores", "s1"));
  expect(store).toMatchObject({
    financesClosedAt: year.exportedAt,
    localSync: { modules: { sales: { reason: "year-close" }, finances: { reason: "year-close" } } },
  });
});

test("what is sold while the workbook is being made is of the next year, with its order", async () => {
  const soon = { createdAt: new Date(Date.now() + 60_000).toISOString() };
  await cloud((store) => {
    store.set("sales", "v3", { ...cash, ...soon, id: "v3", orderNumber: "QV-5", total: 5_000, orderId: "o3" });
    store.set("orders", "o3", { ...cash, ...soon, id: "o3", orderNumber: "QV-5", total: 5_000, saleId: "v3" });
  });
  const { year } = await exportYear();
  expect(await readSavedSheet(5)).not.toContain("QV-5");
  expect(await resetYearOfStore(year)).toBe(true);
  expect(await listCloudIds("sales")).toEqual(["open", "v3"]);
});

test("nothing goes while the device has something that the cloud lacks, without a line, or for a cashier", async () => {
  const { year } = await exportYear();
  const waiting = createOutboxOperation({ storeId: "s1", entityType: "sale", operationType: "create" });
  await putLocalDbRecords("outbox", [{ ...waiting, status: "conflict" }]);
  expect(await resetYearOfStore(year)).toBe(false);
  expect(getNotice()).toMatch(/^Hay cambios de este dispositivo/);
  await deleteLocalDbRecord("outbox", waiting.clientMutationId);

  useSession.setState({ isOnline: false });
  expect(await resetYearOfStore(year)).toBe(false);
  expect(getNotice()).toMatch(/^Sin conexión a internet/);
  const { year: ownYear } = await exportYear();
  useSession.setState({ isOnline: true });
  expect(await resetYearOfStore(ownYear)).toBe(false);
  expect(getNotice()).toMatch(/^El Excel se generó sin conexión/);
  useSession.setState({ selectedProfile: { ...ana, id: "luis", role: "sales", isOwner: false } });
  expect(await resetYearOfStore(year)).toBe(false);
  expect(getNotice()).toBe("Solo el administrador puede cerrar el año.");
  expect([await listCloudIds("sales"), getHeldIds("sales")]).toEqual([
    ["open", "v1", "v2"],
    ["v1", "v2", "open"],
  ]);
  expect(await cloud((store) => store.get("stores", "s1"))).not.toHaveProperty("financesClosedAt");
});

test("a workbook from a clock that was ahead closes nothing of what is still to be sold", async () => {
  const { year } = await exportYear();
  const exportedAt = new Date(Date.now() + 3_600_000).toISOString();
  expect(await resetYearOfStore({ ...year, exportedAt })).toBe(false);
  expect(getNotice()).toMatch(/: exporta de nuevo\.$/);
  expect(await listCloudIds("sales")).toEqual(["open", "v1", "v2"]);
});

test("a sale that another till has voided since isn't deleted as it was before", async () => {
  const { year } = await exportYear();
  await cloud((store) => store.update("sales", "v1", { status: "canceled", updatedAt: new Date().toISOString() }));
  expect(await resetYearOfStore(year)).toBe(false);
  expect(getNotice()).toMatch(/^Alguien cambió ventas/);
  expect(await listCloudIds("sales")).toEqual(["open", "v1", "v2"]);
  expect(await resetYearOfStore((await exportYear()).year)).toBe(true);
});

test("a close that broke off goes on with a new workbook, and counts nothing again", async () => {
  const { year } = await exportYear();
  const gone = year.records.filter(({ id }) => id === "v2");
  await resetYearOfStore({ ...year, records: gone });
  expect(listCountedIds()).toEqual(["v1"]);

  const next = await exportYear();
  const salesSheet = await readSavedSheet(5);
  expect([salesSheet.includes("QV-1"), salesSheet.includes("QV-2")]).toEqual([true, false]);
  expect(await resetYearOfStore(next.year)).toBe(true);
  expect(await listCloudIds("sales")).toEqual(["open"]);
  expect(listCountedIds()).toEqual([]);
});

test("a drawer that has given back money in the old year goes on lacking it in the new one", async () => {
  const base = { storeId: "s1", profileId: "rosa", baseAmount: 90_000 };
  const yesterday = { ...base, status: "closed", startTime: "2026-05-04T13:00:00Z", endTime: "2026-05-04T23:00:00Z" };
  const today = { ...base, status: "open", startTime: "2026-05-05T13:00:00Z" };
  const canceledAt = "2026-05-05T14:00:00Z";
  const returned = { ...cash, shiftId: "t1", total: 46_400, status: "canceled", canceledAt, updatedAt: canceledAt };
  await cloud((store) => {
    store.set("shifts", "t1", yesterday);
    store.set("shifts", "t2", today);
    store.set("sales", "returned", { ...returned });
    for (const [id, amount] of [
      ["reduced", -600],
      ["raised", 1_000],
    ] as const) {
      const cashChanges = [{ amount, changedAt: canceledAt }];
      store.set("sales", id, { ...cash, shiftId: "t1", total: 5_000, cashChanges, updatedAt: canceledAt });
    }
    // A restaurant's guests had paid before anybody opened a turn.
    const cashChanges = [{ amount: -400, changedAt: canceledAt, shiftId: "t2" }];
    store.set("sales", "at-table", { ...cash, shiftId: "general", total: 5_000, cashChanges, updatedAt: canceledAt });
    const rent = {
      type: "profit",
      amount: 2_000,
      walletId: "cash",
      shiftId: "t2",
      date: canceledAt,
      updatedAt: canceledAt,
    };
    store.set("finances", "rent", { storeId: "s1", ...rent });
  });
  const countDrawer = async () => {
    const [allSales = [], shifts = [], storeFinances = []] = await cloud((store) =>
      ["sales", "shifts", "finances"].map((name) => store.list(name).map(([id, row]) => ({ ...row, id }))),
    );
    const turn = shifts.find(({ id }) => id === "t2") ?? expect.unreachable();
    return getTurnCash(turn, { storeSales: allSales, allSales, orders: [], layaways: [], storeFinances, shifts });
  };
  const before = await countDrawer();
  expect(before).toMatchObject({ cashSales: 1_000, cashRefunds: 47_400, paidOut: 2_000, expectedCash: 41_600 });
  for (const _ of ["this year", "an empty one after it"]) {
    expect(await resetYearOfStore((await exportYear()).year)).toBe(true);
    expect(await countDrawer()).toEqual(before);
  }
  expect(await listCloudIds("sales")).toEqual(["open"]);
});

test("the new year begins with what a courier still has and is owed, also where its close broke off, and only once", async () => {
  const shipping = { enabled: true, amount: 7_000, providerAmount: 7_000 };
  const atDoor = { ...lastMay, paymentMethod: "Contra entrega", status: "completed", deliveredAt: lastMay.date };
  const door = {
    ...atDoor,
    id: "door",
    total: 97_000,
    shipping,
    items: [{ price: 90_000, cost: 50_000, quantity: 1 }],
  };
  const brought = { ...cash, id: "brought", total: 12_000, shipping, shiftId: "turn" };
  const scope = { ...lastMay, direction: "debit" };
  const received = { ...scope, id: "received", financeScope: "cash_on_delivery_wallet", amount: 30_000 };
  const paid = { ...scope, financeScope: "store_delivery_wallet", amount: 10, walletId: "cash" };
  await cloud((store) => {
    store.set("orders", door.id, { ...door });
    store.set("sales", brought.id, { ...brought });
    store.set("shifts", "turn", { storeId: "s1", status: "open" });
    store.set("finances", received.id, { ...received, arrivalWalletId: "cash" });
    // More than the cloud deletes at once.
    for (let payment = 1; payment <= 400; payment++) store.set("finances", `paid-${payment}`, { ...paid });
  });
  const readBalances = async () => {
    const lists = await cloud((store) =>
      ["sales", "orders", "finances"].map((name) => store.list(name).map(([id, row]) => ({ ...row, id }))),
    );
    const [storeSales = [], storeOrders = [], storeFinances = []] = lists;
    const closedAt = String((await cloud((store) => store.get("stores", "s1")))?.financesClosedAt ?? "");
    const shop = { activeInventory: [], countryCode: "CO", autoDiscount99Envios: true, closedAt };
    const records = { storeSales, storeOrders, storeFinances, ...shop };
    return compareAccounts(workAtOnce(createFinanceReader().read(records)));
  };
  const open = { collected: 67_000, forCouriers: 10_000 };
  const before = await readBalances();
  expect(before).toMatchObject(open);

  await cloud((store) => store.set("finances", "mistake", { ...paid, amount: 9_000 }));
  const { year: withMistake } = await exportYear();
  await cloud((store) => store.delete("finances", "mistake"));
  expect(await resetYearOfStore(withMistake)).toBe(false);
  expect(getNotice()).toMatch(/^Alguien cambió ventas/);

  const [{ year }, { year: ofOtherDevice }] = [await exportYear(), await exportYear()];
  const [first = []] = year.settledGroups;
  const broken = { ...year, records: [], settledGroups: [first] };
  for (const _ of ["broken off", "tried again where its answer was lost"]) {
    useCollections.setState({ finances: [], shifts: [] });
    expect(await resetYearOfStore(broken)).toBe(true);
    expect(getHeldIds("finances")).toContain(year.openings[0]?.id);
    expect(useCollections.getState().shifts).toMatchObject([{ id: "turn", closedYearSales: { cash: 12_000 } }]);
    expect(await readBalances()).toMatchObject({ ...open, difference: before.difference });
  }
  expect(await listCloudIds("finances")).toHaveLength(400 + finances.length + 1 - first.length + year.openings.length);
  expect(await resetYearOfStore(ofOtherDevice)).toBe(false);
  expect(getNotice()).toMatch(/^Alguien cambió ventas/);
  for (const _ of ["the rest of the old year", "a year in which nothing was settled"]) {
    expect(await resetYearOfStore((await exportYear()).year)).toBe(true);
    expect(await readBalances()).toMatchObject({ ...open, inAccounts: 40_000, available: 40_000 + 57_000 });
  }
});

test("a device that hasn't heard of the last closing carries over what couriers are owed only once", async () => {
  const shipping = { enabled: true, amount: 7_000, providerAmount: 7_000 };
  await cloud((store) => {
    store.update("sales", "v2", { shipping });
    store.update("orders", "o2", { shipping });
  });
  // It follows the store's record, and hears late.
  await new Promise((resolve) => onSnapshot(accountDoc("stores", "s1"), resolve, () => {}));
  vi.spyOn(ListenStream.prototype, "showCommit").mockReturnValue();
  for (const _ of ["this device", "one that was asleep"]) {
    useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }] });
    expect(await resetYearOfStore((await exportYear()).year)).toBe(true);
    const openings = (await cloud((store) => store.list("finances"))).filter(([, { movementType }]) => movementType);
    expect(openings).toMatchObject([[expect.any(String), { amount: 7_000, direction: "credit" }]]);
  }
});
