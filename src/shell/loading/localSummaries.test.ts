/*
 * Checks that sales and orders recorded on the device end up in the month's sales and the year's
 * finance totals. A record is first written to the local database and then announced, and the
 * counting waits for an idle moment. The tests control that moment: a stubbed requestIdleCallback
 * collects the callbacks until rest() lets them run. Since results arrive later, the expectations
 * poll the summaries' state. The tests sell in different stores, so their totals don't mix.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getLocalPeriodSummary } from "../../local-first/backup/summaryChanges";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { markRestored } from "../../local-first/recordStamps";
import { onLocalOrderCreated, onLocalSaleCreated } from "../actions/localRecords";
import { useLocalSummaries } from "../state/localSummaries";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { refreshLocalSummaries } from "./localSummaries";

const sale = { id: "v1", storeId: "centro", date: new Date().toISOString(), total: 5_000, paymentMethod: "Efectivo" };

let waiting: (() => void)[];

/** The page is busy until the test lets it rest. */
beforeEach(() => {
  waiting = [];
  vi.stubGlobal("requestIdleCallback", (run: () => void) => waiting.push(run));
  useSession.setState({ activeStoreId: "centro" });
});

afterEach(() => {
  resetAccount();
  vi.unstubAllGlobals();
});

/**
 * The stub is replaced before the waiting callbacks run. Otherwise idle time requested later, by
 * work that they start, would only be collected and never run.
 */
function rest(): void {
  vi.stubGlobal("requestIdleCallback", (run: () => void) => setTimeout(run));
  for (const run of waiting) run();
}

/**
 * Stored before it is announced, so the record is there when the counting looks. Selling the same
 * id again as canceled stands for voiding it.
 */
async function sell(fields: Partial<typeof sale> & { status?: string }): Promise<void> {
  const stored = { ...sale, ...fields };
  await putLocalDbRecord("sales", stored);
  onLocalSaleCreated(stored);
}

const expectSales = (totals: object) =>
  vi.waitFor(() => expect(useLocalSummaries.getState().salesMonth?.data).toMatchObject(totals));
const expectFinance = (totals: object) =>
  vi.waitFor(() => expect(useLocalSummaries.getState().financeYear?.data).toMatchObject(totals));

test("what is sold and voided is counted once the page is idle, with what was sold before", async () => {
  // Written without an announcement, so it can only be counted by reading what is stored.
  await putLocalDbRecord("sales", { ...sale, id: "earlier" });
  await sell({ id: "v1" });
  await sell({ id: "v2" });
  await sell({ id: "v1", status: "canceled" });
  expect(await getLocalPeriodSummary("centro", "sales")).toBeNull();
  rest();
  // Three sales of 5,000 were made and v1 was voided. That leaves two sales, one cancellation and
  // 10,000.
  await expectSales({ totalSalesCount: 2, cancelledCount: 1 });
  await expectFinance({ totalRevenue: 10_000 });

  await sell({ id: "v3", total: 7_000 });
  await expectFinance({ totalRevenue: 17_000 });
  await sell({ id: "v3", total: 7_000, status: "canceled" });
  await expectSales({ totalSalesCount: 2, cancelledCount: 2 });
  await expectFinance({ totalRevenue: 10_000 });

  const order = { ...sale, id: "p1", paymentMethod: "Contra entrega", deliveredAt: sale.date };
  await putLocalDbRecord("orders", order);
  onLocalOrderCreated(order);
  const cashOnDeliveryWallet = { with99EnviosDiscount: { balance: 5_000 } };
  await expectFinance({ totalRevenue: 15_000, cashOnDeliveryWallet });
  // Counting anew must give the same totals as the single changes did, without adding the order
  // twice.
  await refreshLocalSummaries();
  await expectFinance({ totalRevenue: 15_000, cashOnDeliveryWallet });
});

test("after the account has gone nothing of it is counted", async () => {
  await sell({ id: "v1", storeId: "sur" });
  resetAccount();
  rest();
  await refreshLocalSummaries({ storeId: "another" });
  expect(await getLocalPeriodSummary("sur", "finance", "year")).toBeNull();
});

test("a voided sale doesn't count again when a backup brings back the copy that once waited", async () => {
  useSession.setState({ activeStoreId: "norte" });
  const sold = { ...sale, id: "n1", storeId: "norte" };
  await putLocalDbRecord("sales", { ...sold, status: "canceled" });
  // The stored sale is canceled and the restored copy says completed; the cancellation wins.
  // "lost" has no stored counterpart, so it alone counts: one sale, 5,000.
  await putLocalDbRecord("salesPending", markRestored({ ...sold, status: "completed" }));
  await putLocalDbRecord("salesPending", markRestored({ ...sold, id: "lost" }));
  rest();
  await refreshLocalSummaries();
  await expectSales({ totalSalesCount: 1, cancelledCount: 1 });
  await expectFinance({ totalRevenue: 5_000 });
});
