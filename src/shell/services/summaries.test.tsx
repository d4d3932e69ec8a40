// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useLocalSummaries } from "../state/localSummaries";
import { useSession } from "../state/session";
import { useLocalSummaryUpkeep } from "./summaries";

const show = prepareTestPage();
afterEach(() => vi.useRealTimers());

function Shell() {
  useLocalSummaryUpkeep();
  return null;
}

const getSums = () => {
  const { financeYear, salesMonth } = useLocalSummaries.getState();
  return [financeYear?.data.totalRevenue, salesMonth?.data.totalSalesCount];
};

test("a store shows its own sums, of the month and the year that it is", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"], now: new Date(2026, 11, 31, 23, 58) });
  await putLocalDbRecord("sales", { id: "c1", storeId: "centro", date: "2026-12-31T12:00:00", total: 9_000 });
  await putLocalDbRecord("sales", { id: "s1", storeId: "sur", date: "2026-11-30T12:00:00", total: 100 });
  useSession.setState({ activeStoreId: "centro" });
  show(<Shell />);
  await expect.poll(getSums).toEqual([9_000, 1]);
  act(() => useSession.setState({ activeStoreId: "sur" }));
  expect(getSums()).toEqual([undefined, undefined]);
  await expect.poll(getSums).toEqual([100, undefined]);

  act(() => vi.advanceTimersByTime(5 * 60_000));
  await putLocalDbRecord("sales", { id: "s2", storeId: "sur", date: "2027-01-01T00:01:00", total: 500 });
  await expect.poll(getSums).toEqual([500, 1]);
});
