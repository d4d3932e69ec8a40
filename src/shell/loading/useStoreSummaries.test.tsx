// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createLocalPeriodSummary, type PeriodType } from "../../local-first/backup/periodSummaries";
import { saveLocalSummaries } from "../../local-first/backup/summaryRebuild";
import type { SummaryTotals } from "../../local-first/backup/summaryTotals";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { useStoreSummaries } from "./useStoreSummaries";

const show = prepareTestPage();
// Runs even if the test fails halfway, so the faked clock can't leak into another one.
afterEach(() => vi.useRealTimers());

function Shell() {
  useStoreSummaries();
  return null;
}

const summarize = (
  storeId: string,
  module: string,
  periodType: PeriodType,
  periodKey: string,
  data: SummaryTotals,
) => ({
  ...createLocalPeriodSummary({ storeId, module, periodType, periodKey }),
  data,
});

const getState = () => {
  const { financeYear, salesMonth } = useLocalSummaries.getState();
  return [financeYear?.data.totalRevenue, salesMonth?.data.totalSalesCount];
};

test("a store shows its own sums, of the month and the year that it is", async () => {
  // Only the date and intervals are faked: setTimeout stays real, since expect.poll needs it to
  // try again. Month 11 is December, so the clock stands two minutes before the new year.
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"], now: new Date(2026, 11, 31, 23, 58) });
  await saveLocalSummaries([
    summarize("centro", "finance", "year", "2026", { totalRevenue: 9_000 }),
    summarize("centro", "sales", "month", "2026-12", { totalSalesCount: 3 }),
    summarize("sur", "finance", "year", "2026", { totalRevenue: 100 }),
  ]);
  useSession.setState({ activeStoreId: "centro" });
  show(<Shell />);
  await expect.poll(getState).toEqual([9_000, 3]);
  act(() => useSession.setState({ activeStoreId: "sur" }));
  // Checked without polling: the effect clears the sums within act, before those of the other
  // store have been read.
  expect(getState()).toEqual([undefined, undefined]);
  // No sales summary was saved for this store, so its count stays undefined.
  await expect.poll(getState).toEqual([100, undefined]);

  // Somebody has sold since midnight, and nobody has added it up.
  await saveCollectionSyncState("sur", "sales", { baselineComplete: true });
  await putLocalDbRecord("sales", { id: "v1", storeId: "sur", date: "2027-01-01T00:01:00", total: 500 });
  // Moves the clock from 23:58 to 00:03, into January 2027. The new month runs the effect again,
  // which finds no finance summary for 2027 but a complete baseline, and so adds up the stored
  // records: one sale of 500.
  act(() => vi.advanceTimersByTime(5 * 60_000));
  await expect.poll(getState).toEqual([500, 1]);
});
