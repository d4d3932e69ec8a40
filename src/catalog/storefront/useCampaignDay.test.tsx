/*
 * Checks with a faked clock and time zone that the campaign day turns at midnight in Bogota, not
 * in Madrid.
 */
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { getLocalDateKey } from "../../pos/promotions/promotionCampaigns";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCampaignDay } from "./useCampaignDay";

const show = prepareTestPage();
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

let day = "";
function Catalog() {
  day = getLocalDateKey(new Date(useCampaignDay(true)));
  return null;
}

test("whoever sends a gift from abroad has the campaigns of the day that it is at the store", () => {
  vi.stubEnv("TZ", "Europe/Madrid");
  // It is 23:30:20 on 30 May in Bogota, but 06:30:20 on 31 May in Madrid. Midnight follows 29 min
  // 40 s later.
  vi.useFakeTimers({ now: Date.parse("2026-05-31T04:30:20.000Z") });
  show(<Catalog />);
  expect(day).toBe("2026-05-30");
  act(() => vi.advanceTimersByTime(29 * 60_000));
  expect(day).toBe("2026-05-30");
  act(() => vi.advanceTimersByTime(60_000));
  expect(day).toBe("2026-05-31");
});
