import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mergeCloudRows } from "../../local-first/cacheReconciliation";
import { deleteLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { getLocalPeriodSummary } from "../../local-first/periodSummaries/summaryChanges";
import { markRestored } from "../../local-first/recordStamps";
import { useCollections } from "../state/collections";
import { useLocalSummaries } from "../state/localSummaries";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { catchUpLocalSummaries, refreshLocalSummaries } from "./localSummaries";
import { keepSummaries } from "./summaryUpkeep";

const sale = { id: "v1", storeId: "centro", date: new Date().toISOString(), total: 5_000, paymentMethod: "Efectivo" };

let waiting: (() => void)[];
let stop = () => {};

/** The page is busy until the test lets it rest. */
beforeEach(() => {
  waiting = [];
  vi.stubGlobal("requestIdleCallback", (run: () => void) => waiting.push(run));
  useSession.setState({ activeStoreId: "centro" });
});

afterEach(() => {
  stop();
  resetAccount();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function rest(): void {
  vi.stubGlobal("requestIdleCallback", (run: () => void) => setTimeout(run));
  for (const run of waiting) run();
}

const sell = (fields: Partial<typeof sale> & { status?: string }) => putLocalDbRecord("sales", { ...sale, ...fields });
const expectSales = (totals: object) =>
  vi.waitFor(() => expect(useLocalSummaries.getState().salesMonth?.data).toMatchObject(totals));
const expectFinance = (totals: object) =>
  vi.waitFor(() => expect(useLocalSummaries.getState().financeYear?.data).toMatchObject(totals));

test("what is sold, voided and deleted is counted once the page is idle, with what was sold before", async () => {
  await sell({ id: "earlier" });
  stop = keepSummaries("centro");
  await sell({ id: "v1" });
  await sell({ id: "v2" });
  await sell({ id: "v1", status: "canceled" });
  expect(await getLocalPeriodSummary("centro", "sales")).toBeNull();
  rest();
  await expectSales({ totalSalesCount: 2, cancelledCount: 1 });
  await expectFinance({ totalRevenue: 10_000 });

  await sell({ id: "v3", total: 7_000 });
  await expectFinance({ totalRevenue: 17_000 });
  await sell({ id: "v3", total: 7_000, status: "canceled" });
  await expectSales({ totalSalesCount: 2, cancelledCount: 2 });
  await deleteLocalDbRecord("sales", "v2");
  await expectFinance({ totalRevenue: 5_000 });

  const order = { ...sale, id: "p1", paymentMethod: "Contra entrega", deliveredAt: sale.date };
  await putLocalDbRecord("orders", order);
  const cashOnDeliveryWallet = { with99EnviosDiscount: { balance: 5_000 } };
  await expectFinance({ totalRevenue: 10_000, cashOnDeliveryWallet });
  expect(await refreshLocalSummaries()).toBe(true);
  await expectFinance({ totalRevenue: 10_000, cashOnDeliveryWallet });
});

test("what another till has sold counts, also where the page was closed before it was added up", async () => {
  useSession.setState({ activeStoreId: "sur" });
  rest();
  await refreshLocalSummaries();
  const sold = { ...sale, id: "s1", storeId: "sur" };
  await mergeCloudRows("sales", "sur", [sold]);
  await mergeCloudRows("sales", "sur", [{ ...sold, total: 8_000, editedAt: sale.date }]);
  stop = keepSummaries("sur");
  await expectSales({ totalSalesCount: 1, grossSalesAmount: 8_000 });
  await mergeCloudRows("sales", "sur", [{ ...sold, date: "2020-01-01T12:00:00-05:00", total: 8_000 }]);
  await expectSales({ totalSalesCount: 0, grossSalesAmount: 0 });
});

test("what orders had earned before the books were closed is in no sum, also when such an order changes", async () => {
  useSession.setState({ activeStoreId: "este" });
  useCollections.setState({ stores: [{ id: "este" }] });
  rest();
  const order = { ...sale, id: "o1", storeId: "este", createdAt: sale.date };
  await putLocalDbRecord("orders", order);
  stop = keepSummaries("este");
  await expectFinance({ totalRevenue: 5_000 });
  useCollections.setState({ stores: [{ id: "este", financesClosedAt: new Date(Date.now() + 1_000).toISOString() }] });
  await sell({ id: "n1", storeId: "este", total: 300 });
  await expectFinance({ totalRevenue: 300, grossProfit: 300 });
  await putLocalDbRecord("orders", { ...order, total: 8_000, updatedAt: sale.date });
  await sell({ id: "n2", storeId: "este", total: 40 });
  await expectFinance({ totalRevenue: 340 });
});

test("a page that doesn't know its store yet counts on from the closed books: what the carrier handed over then is no balance", async () => {
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
  const collect = (id: string, total: number, deliveredAt: string) => {
    const order = { id, storeId: "rio", total, paymentMethod: "Contra entrega", date: deliveredAt, deliveredAt };
    return putLocalDbRecord("orders", order);
  };
  useSession.setState({ activeStoreId: "rio" });
  useCollections.setState({ stores: [{ id: "rio", financesClosedAt: hoursAgo(1) }] });
  rest();
  await collect("r1", 5_000, hoursAgo(2));
  await refreshLocalSummaries();
  useCollections.setState({ stores: [] });
  await collect("r2", 7_000, hoursAgo(0));
  await catchUpLocalSummaries("rio", "page-opened");
  await expectFinance({ cashOnDeliveryWallet: { with99EnviosDiscount: { balance: 7_000 } } });
});

test("whoever opens the finances gets the stock's value anew, and what else has changed", async () => {
  useSession.setState({ activeStoreId: "lago" });
  rest();
  await sell({ id: "l1", storeId: "lago" });
  await refreshLocalSummaries();
  await putLocalDbRecord("inventory", { id: "pan", storeId: "lago", cost: 700, stock: 3 });
  await sell({ id: "l2", storeId: "lago" });
  expect(await catchUpLocalSummaries("lago", "finances-opened")).toBe(true);
  await expectFinance({ totalRevenue: 10_000, inventoryCapital: 2_100 });
});

test("what was in an account before there was Quorvi is kept as it was last corrected, and goes with the account", async () => {
  useSession.setState({ activeStoreId: "mar" });
  rest();
  await refreshLocalSummaries();
  const account = { storeId: "mar", type: "payment_wallet", movementType: "wallet_config", walletId: "nequi" };
  const setUp = (id: string, openingBalance: number, day: number) =>
    putLocalDbRecord("finances", { ...account, id, openingBalance, updatedAt: `2026-03-0${day}T12:00:00-05:00` });
  const expectKept = async (openingBalances: number) => {
    await catchUpLocalSummaries("mar", "page-opened");
    await expectFinance({ openingBalances });
  };
  await setUp("nequi", 950_000, 1);
  await expectKept(950_000);
  // Older versions added a record with each change.
  await setUp("nequi-2", 900_000, 2);
  await expectKept(900_000);
  await deleteLocalDbRecord("finances", "nequi-2");
  await deleteLocalDbRecord("finances", "nequi");
  await expectKept(0);
});

test("what can be taken out is all there again once a clock is right that a power cut had set back by years", async () => {
  useSession.setState({ activeStoreId: "isla" });
  rest();
  await sell({ id: "i1", storeId: "isla" });
  await refreshLocalSummaries();
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2019-01-01T08:00:00-05:00") });
  await sell({ id: "i2", storeId: "isla", date: new Date().toISOString() });
  await catchUpLocalSummaries("isla", "page-opened");
  vi.useRealTimers();
  await catchUpLocalSummaries("isla", "page-opened");
  await expectFinance({ totalRevenue: 5_000, availableProfit: 10_000 });
});

test("on a new phone, what the first sales add up to isn't taken for the store's money while thousands of others wait", async () => {
  useSession.setState({ activeStoreId: "valle" });
  rest();
  await sell({ id: "first", storeId: "valle" });
  stop = keepSummaries("valle");
  await expectFinance({ totalRevenue: 5_000 });
  const isBehind = () => useLocalSummaries.getState().isBehind;
  await vi.waitFor(() => expect(isBehind()).toBe(false));
  const page = Array.from({ length: 250 }, (_, index) => ({ ...sale, id: `more-${index}`, storeId: "valle" }));
  await mergeCloudRows("sales", "valle", page);
  expect(isBehind()).toBe(true);
  await catchUpLocalSummaries("valle", "finances-opened");
  expect(isBehind()).toBe(false);
  await expectFinance({ totalRevenue: 251 * 5_000 });
});

test("after the account has gone nothing of it is counted", async () => {
  stop = keepSummaries("oeste");
  await sell({ id: "v1", storeId: "oeste" });
  resetAccount();
  rest();
  expect(await refreshLocalSummaries({ storeId: "another" })).toBe(true);
  expect(await getLocalPeriodSummary("oeste", "finance", "year")).toBeNull();
});

test("a voided sale doesn't count again when a backup brings back the copy that once waited", async () => {
  useSession.setState({ activeStoreId: "norte" });
  const sold = { ...sale, id: "n1", storeId: "norte" };
  await putLocalDbRecord("sales", { ...sold, status: "canceled" });
  await putLocalDbRecord("salesPending", markRestored({ ...sold, status: "completed" }));
  await putLocalDbRecord("salesPending", markRestored({ ...sold, id: "lost" }));
  rest();
  await refreshLocalSummaries();
  await expectSales({ totalSalesCount: 1, cancelledCount: 1 });
  await expectFinance({ totalRevenue: 5_000 });
});
