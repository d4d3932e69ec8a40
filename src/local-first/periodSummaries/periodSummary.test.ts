import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { LocalPeriodSummary } from "./periodSummary";
import type { SummaryRules } from "./summaryRebuild";

async function openDevice() {
  vi.resetModules();
  const modules = await Promise.all([
    import("./summaryChanges"),
    import("./summaryRebuild"),
    import("./periodSummary"),
    import("./countingState"),
    import("../localDatabase"),
    import("../recordCache"),
  ]);
  const [changes, rebuild, periods, counting, database, cache] = modules;
  return { ...changes, ...rebuild, ...periods, ...counting, ...database, ...cache };
}

let device: Awaited<ReturnType<typeof openDevice>>;

beforeEach(async () => {
  vi.stubEnv("TZ", "America/Bogota");
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-31T23:40:00-05:00") });
  vi.stubGlobal("indexedDB", new IDBFactory());
  device = await openDevice();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

const storeId = "centro";
/** In Greenwich it is the next year already. */
const date = "2026-12-31T23:30:00-05:00";
const items = [{ id: "arroz", quantity: 2, cost: 1_000 }];
const sale = { id: "v1", storeId, date, total: 5_000, paymentMethod: "Efectivo", status: "completed", items };

const write = (store: "sales" | "orders" | "finances", record: { id: string; [field: string]: unknown }) =>
  device.cacheStoreScopedRecord(store, storeId, record);

async function countNotes(): Promise<void> {
  const { keys } = await device.readUncountedChanges(storeId);
  await device.countNotedChanges(storeId, keys, ({ id }) => String(id).replace("sales-", "orders-"));
}

const readYear = async (module: string) =>
  (await device.getLocalPeriodSummary(storeId, module, "year", "2026"))?.data ?? {};

test("a sale counts once in its day, month and year, with its last amounts", async () => {
  await device.rebuildLocalSummaries(storeId, rules);
  for (const change of [{}, { note: "Regalo" }, { total: 7_000, paymentMethod: "Nequi" }]) {
    await write("sales", { ...sale, ...change });
    await countNotes();
  }
  const { "centro:finance:year:2026": finance, ...periods } = await listTotals();
  expect(Object.keys(periods).sort()).toEqual([
    "centro:sales:day:2026-12-31",
    "centro:sales:month:2026-12",
    "centro:sales:year:2026",
  ]);
  for (const totals of Object.values(periods)) {
    expect(totals).toMatchObject({ totalSalesCount: 1, grossSalesAmount: 7_000, estimatedProfit: 5_000 });
    expect(totals).toHaveProperty("paymentMethodBreakdown", { Nequi: 7_000 });
  }
  expect(finance).toMatchObject({ totalRevenue: 7_000, availableProfit: 5_000 });
});

test.each(["canceled", "anulado", "Anulada", "reversed"])(
  "a sale that becomes «%s» gives back what it gave, and counts as nothing else, also when all is added up anew",
  async (status) => {
    await device.rebuildLocalSummaries(storeId, rules);
    for (const change of [{}, { status }, { status, note: "Se equivocó" }]) {
      await write("sales", { ...sale, ...change });
      await countNotes();
    }
    const day = { cancelledCount: 1 };
    const totals = {
      "centro:sales:day:2026-12-31": day,
      "centro:sales:month:2026-12": day,
      "centro:sales:year:2026": day,
    };
    expect(await listTotals()).toEqual(totals);
    await device.rebuildLocalSummaries(storeId, rules);
    expect(await listTotals()).toEqual(totals);
  },
);

test("an order that becomes a sale earns once", async () => {
  await device.rebuildLocalSummaries(storeId, rules);
  const order = { ...sale, id: "p1", status: "pending", paymentStatus: "paid" };
  await write("orders", order);
  await countNotes();
  expect(await readYear("finance")).toMatchObject({ totalRevenue: 5_000 });
  await write("orders", { ...order, saleId: "v1", status: "delivered" });
  await write("sales", sale);
  await countNotes();
  expect(await readYear("finance")).toMatchObject({ totalRevenue: 5_000 });
  expect(await readYear("orders")).toMatchObject({ totalOrders: 1, pendingOrders: 0, completedOrders: 1 });
});

test("an order that goes on after its sale was voided counts itself, until it is void as well", async () => {
  await device.rebuildLocalSummaries(storeId, rules);
  const order = { ...sale, id: "orders-1", saleId: "sales-1", paymentStatus: "paid" };
  const sold = { ...sale, id: "sales-1" };
  const earns = { totalRevenue: 5_000, grossProfit: 3_000, availableProfit: 3_000, availableCapital: 2_000 };
  await write("orders", order);
  await write("sales", sold);
  await countNotes();
  expect(await readYear("finance")).toMatchObject(earns);
  await write("sales", { ...sold, status: "canceled" });
  await countNotes();
  expect(await readYear("finance")).toMatchObject(earns);
  await device.rebuildLocalSummaries(storeId, rules);
  expect(await readYear("finance")).toMatchObject(earns);
  await write("orders", { ...order, status: "canceled" });
  await countNotes();
  expect(await readYear("finance")).toMatchObject({ totalRevenue: 0, availableProfit: 0, availableCapital: 0 });
});

test("what was taken on credit last year is earned when it is paid off, and until then what was paid can be taken out", async () => {
  await device.rebuildLocalSummaries(storeId, rules);
  const order = { ...sale, id: "p1", date: "2025-12-20T12:00:00-05:00", paymentMethod: "Fiado", status: "con_saldo" };
  await write("orders", { ...order, layawayPaidAmount: 1_500, layawayRemainingBalance: 3_500 });
  await countNotes();
  expect(await readYear("finance")).toMatchObject({ availableCapital: 1_500 });
  const paidAt = "2026-12-31T20:00:00-05:00";
  await write("orders", { ...order, layawayPaidAmount: 5_000, layawayRemainingBalance: 0, paidAt, updatedAt: paidAt });
  await countNotes();
  const available = { availableProfit: 3_000, availableCapital: 2_000 };
  expect(await readYear("finance")).toMatchObject({ totalRevenue: 5_000, grossProfit: 3_000, ...available });
  const month = await device.getLocalPeriodSummary(storeId, "orders", "month", "2026-12");
  expect(month?.data).toMatchObject({ countedRevenue: 5_000, countedProfit: 3_000 });
});

test("what was paid on credit without a network counts, also when all is added up anew", async () => {
  const order = { ...sale, id: "p1", paymentMethod: "Fiado", status: "con_saldo", updatedAt: date };
  await device.putLocalDbRecord("ordersPending", { ...order, layawayPaidAmount: 0, layawayRemainingBalance: 5_000 });
  const paid = { layawayPaidAmount: 1_500, layawayRemainingBalance: 3_500, updatedAt: "2026-12-31T23:35:00-05:00" };
  await write("orders", { ...order, ...paid });
  await device.rebuildLocalSummaries(storeId, rules);
  expect(await readYear("finance")).toMatchObject({ availableCapital: 1_500 });
});

test.each([
  { finance: { type: "profit", financeDirection: "income" }, totals: { incomeProfit: 900, availableProfit: 900 } },
  { finance: { type: "capital" }, totals: { withdrawalsCapital: 900, availableCapital: -900, takenCapital: 900 } },
  { finance: { type: "Gasto fijo" }, totals: { expenses: 900, availableProfit: -900 } },
  { finance: { type: "abono" }, totals: { withdrawalsProfit: 900, availableProfit: -900 } },
  { finance: { type: "payment_wallet" }, totals: undefined },
  { finance: { type: "profit", financeScope: " Cash_on_delivery_wallet" }, totals: undefined },
])("a movement of $finance counts as $totals", async ({ finance, totals }) => {
  await device.rebuildLocalSummaries(storeId, rules);
  await write("finances", { id: "f1", date: "2026-12-31", amount: 900, ...finance });
  await countNotes();
  expect((await listTotals())["centro:finance:year:2026"]).toEqual(totals);
});

test("a withdrawal of last year that is corrected in this one changes what can be taken out now", async () => {
  const withdrawal = { id: "w1", type: "profit", date: "2025-12-20T12:00:00-05:00" };
  await write("finances", { ...withdrawal, amount: 900 });
  await device.rebuildLocalSummaries(storeId, rules);
  expect(await readYear("finance")).toMatchObject({ availableProfit: -900 });
  await write("finances", { ...withdrawal, amount: 700, updatedAt: "2026-12-31T20:00:00-05:00" });
  await countNotes();
  expect(await readYear("finance")).toMatchObject({ availableProfit: -700 });
});

test("summaries that two windows change at once lose nothing", async () => {
  await device.rebuildLocalSummaries(storeId, rules);
  const sell = async (number: number) => {
    await write("sales", { ...sale, id: `v${number}` });
    await countNotes();
  };
  await Promise.all(Array.from({ length: 20 }, (_, number) => sell(number)));
  expect(await readYear("sales")).toMatchObject({ totalSalesCount: 20, grossSalesAmount: 100_000 });
});

const rules: SummaryRules = {
  dedupeByOrderNumber: (records) => [...records],
  summarizeCashOnDeliveryWallets: (orders) => ({ orders: orders.length }),
  // biome-ignore lint/correctness/useYield: there is nothing to wait for
  *sumFinances({ orders }) {
    return { summedOrders: orders.length };
  },
  getStockValue: ({ cost, stock }) => Number(cost) * Number(stock),
};

/** The totals of each period, without what is left of fractions and of those that are back at nothing. */
async function listTotals() {
  const summaries = await device.listLocalDbRecords<LocalPeriodSummary>("local_summaries", ({ data }) => Boolean(data));
  const totals = summaries.map(({ key, data }) => {
    const { lastSaleAt, summedOrders, inventoryCapital, cashOnDeliveryWallet, ...amounts } = data;
    const present = Object.entries(amounts).filter(([, amount]) => amount && JSON.stringify(amount) !== "{}");
    return [key, Object.fromEntries(present)] as const;
  });
  return Object.fromEntries(totals.filter(([, data]) => Object.keys(data).length > 0));
}

test("whatever happens to records, and while all is added up: the summaries say what adding up says", async () => {
  let seed = 20261231;
  const draw = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  const pick = <Item>(items: readonly Item[]) => items[draw(items.length)] as Item;
  const days = ["2026-03-07", "2026-03-08", "2026-04-01", "2025-12-31"].map((day) => `${day}T12:00:00-05:00`);
  let time = 0;
  const change = async () => {
    const store = pick(["sales", "sales", "orders", "finances"] as const);
    const number = draw(30);
    const id = `${store}-${number}`;
    if (draw(10) === 0) return device.deleteLocalDbRecord(store, id);
    const kind =
      store === "finances" ? { type: pick(["profit", "gasto"]), amount: 700 } : { total: pick([100, 2_500]) };
    const status = pick(["completed", "completed", "pending", "canceled"]);
    const credit = { layawayRemainingBalance: pick([0, 40]), layawayPaidAmount: 60, paidAt: pick(days) };
    const paid = {
      paymentMethod: pick(["Efectivo", "Nequi", "Fiado"]),
      paymentStatus: "paid",
      status,
      items,
      ...credit,
      ...(store === "orders" && { saleId: pick(["", `sales-${number}`]) }),
    };
    const updatedAt = new Date(Date.UTC(2026, 5) + ++time).toISOString();
    return device.cacheStoreScopedRecord(store, storeId, { id, date: pick(days), updatedAt, ...kind, ...paid });
  };
  await change();
  await device.rebuildLocalSummaries(storeId, rules);
  for (let round = 0; round < 12; round++) {
    for (let count = 0; count < 15; count++) await change();
    if (round % 4 === 3) {
      const rebuilding = device.rebuildLocalSummaries(storeId, rules);
      for (let count = 0; count < 15; count++) await change();
      await rebuilding;
    }
    await countNotes();
  }
  const kept = await listTotals();
  await device.rebuildLocalSummaries(storeId, rules);
  expect(kept).toEqual(await listTotals());
});

test("a sale that its summary has long forgotten moves to another day, and goes", async () => {
  await device.cacheStoreScopedRecord("sales", storeId, sale);
  await device.rebuildLocalSummaries(storeId, rules);
  const forget = ({ entityIndex, ...summary }: LocalPeriodSummary) => ({ ...summary, entityIndex: {} });
  for (const { key } of await device.listLocalDbRecords<LocalPeriodSummary>("local_summaries", ({ data }) => !!data)) {
    await device.updateLocalDbRecord("local_summaries", key, forget);
  }
  await device.cacheStoreScopedRecord("sales", storeId, { ...sale, date: "2026-11-05", total: 6_000 });
  await countNotes();
  const readMonth = async (month: string) =>
    (await device.getLocalPeriodSummary(storeId, "sales", "month", month))?.data.grossSalesAmount;
  expect([await readMonth("2026-12"), await readMonth("2026-11")]).toEqual([0, 6_000]);
  expect(await readYear("sales")).toMatchObject({ totalSalesCount: 1, grossSalesAmount: 6_000 });
  await device.deleteLocalDbRecord("sales", sale.id);
  await countNotes();
  expect(await readYear("sales")).toMatchObject({ totalSalesCount: 0, grossSalesAmount: 0 });
  expect(await readYear("finance")).toMatchObject({ totalRevenue: 0 });
});

test.each([undefined, 2])("what an older version has added up by rules %s is added up anew", async (older) => {
  await device.rebuildLocalSummaries(storeId, rules);
  expect(await device.readUncountedChanges(storeId)).toMatchObject({ isWhole: true });
  await device.updateLocalDbRecord("local_summaries", `counting:${storeId}`, (state) => ({
    ...state,
    rules: older,
  }));
  expect(await device.readUncountedChanges(storeId)).toMatchObject({ isWhole: false });
});

test("a record that counts as old is noted like any other, but not when it is only marked so", async () => {
  await device.cacheStoreScopedRecord("sales", storeId, sale);
  await device.rebuildLocalSummaries(storeId, rules);
  await device.markStoreScopedRecordsStale("sales", storeId);
  expect(await device.readUncountedChanges(storeId)).toMatchObject({ keys: [] });
  const stale = await device.getLocalDbRecord("sales", sale.id);
  await device.deleteLocalDbRecord("sales", sale.id);
  await countNotes();
  await device.putLocalDbRecord("sales", { ...stale });
  await countNotes();
  expect(await readYear("sales")).toMatchObject({ totalSalesCount: 1 });
});

test("a rebuild counts what the device holds, each record once, and waiting changes before their copies", async () => {
  await device.putLocalDbRecords("sales", [
    sale,
    { ...sale, id: "v2", total: 3_000 },
    { ...sale, storeId: "sur", id: "x" },
  ]);
  await device.putLocalDbRecord("salesPending", { ...sale, total: 6_000 });
  await device.putLocalDbRecord("finances", { id: "f1", storeId, date, type: "gasto", amount: 400 });
  await device.putLocalDbRecord("inventory", { id: "arroz", storeId, cost: 1_000, stock: 8 });
  const summaries = await device.rebuildLocalSummaries(storeId, rules);
  expect(summaries).toHaveLength(6);
  expect(await readYear("sales")).toMatchObject({ totalSalesCount: 2, grossSalesAmount: 9_000 });
  expect(await readYear("finance")).toMatchObject({
    totalRevenue: 9_000,
    totalCost: 4_000,
    grossProfit: 5_000,
    expenses: 400,
    availableProfit: 4_600,
    availableCapital: 4_000,
    inventoryCapital: 8_000,
    summedOrders: 0,
    cashOnDeliveryWallet: { orders: 0 },
  });
});

test("a summary remembers its last 20 records and 180 changes", () => {
  const summary = device.createLocalPeriodSummary({ storeId, module: "sales", periodType: "year", periodKey: "2026" });
  for (let number = 0; number < 700; number++) {
    const entry = {
      ...summary,
      entityKey: `sale:${number}`,
      version: "1",
      mutationId: `m${number}`,
      data: { count: 1 },
    };
    device.applySummaryContribution(summary, entry as never);
  }
  expect(summary.data).toEqual({ count: 700 });
  expect(Object.keys(device.trimSummary(summary).entityIndex)).toHaveLength(20);
  expect(summary.entityIndex).toHaveProperty(["sale:680"]);
  expect(summary.appliedMutationIds).toHaveLength(180);
  expect(summary.appliedMutationIds[0]).toBe("m520");
});
