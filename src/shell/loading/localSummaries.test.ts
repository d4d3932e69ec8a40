import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getLocalPeriodSummary } from "../../local-first/backup/summaryChanges";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { onLocalOrderCreated, onLocalSaleCreated } from "../actions/localRecords";
import { useLocalSummaries } from "../state/localSummaries";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";
import { refreshLocalSummaries } from "./localSummaries";

const sale = { id: "v1", storeId: "centro", date: new Date().toISOString(), total: 5_000, paymentMethod: "Efectivo" };

let idle: (() => void)[];

/** The page is idle when the test says so. */
beforeEach(() => {
  idle = [];
  vi.stubGlobal("requestIdleCallback", (run: () => void) => idle.push(run));
  useSession.setState({ activeStoreId: "centro" });
});

afterEach(() => {
  resetAccount();
  vi.unstubAllGlobals();
});

async function rest(count: number): Promise<void> {
  for (let run = 0; run < count; run++) {
    await vi.waitFor(() => expect(idle).not.toEqual([]));
    idle.shift()?.();
  }
}

const readSales = () => useLocalSummaries.getState().salesMonth?.data;

test("what is sold and voided is counted when the page is idle, and what waits is counted in turn", async () => {
  onLocalSaleCreated(sale);
  onLocalSaleCreated({ ...sale, id: "v2" });
  onLocalSaleCreated({ ...sale, status: "canceled" } as typeof sale);
  expect(await getLocalPeriodSummary("centro", "sales")).toBeNull();
  await rest(3);
  await vi.waitFor(() => expect(readSales()).toMatchObject({ totalSalesCount: 1, cancelledCount: 1 }));
  expect(useLocalSummaries.getState().financeYear?.data).toMatchObject({ totalRevenue: 5_000 });

  const order = { ...sale, id: "p1", paymentMethod: "Contra entrega", deliveredAt: sale.date };
  await putLocalDbRecord("orders", order);
  onLocalOrderCreated(order);
  await rest(1);
  const wallet = { with99EnviosDiscount: { balance: 5_000 } };
  await vi.waitFor(() =>
    expect(useLocalSummaries.getState().financeYear?.data).toMatchObject({ cashOnDeliveryWallet: wallet }),
  );

  // Nobody has stored the sales on the device: added up anew, only the order is there.
  vi.stubGlobal("requestIdleCallback", (run: () => void) => setTimeout(run));
  void refreshLocalSummaries();
  await vi.waitFor(() =>
    expect(useLocalSummaries.getState()).toMatchObject({
      rebuilding: false,
      financeYear: { data: { totalRevenue: 5_000, cashOnDeliveryWallet: wallet } },
    }),
  );
});

test("after the account has gone nothing of it is counted", async () => {
  onLocalSaleCreated({ ...sale, storeId: "sur" });
  resetAccount();
  await rest(1);
  void refreshLocalSummaries({ storeId: "other" });
  await rest(1);
  expect(await getLocalPeriodSummary("sur", "sales")).toBeNull();
});
