/*
 * Checks the rule that a single job holds the place until it is cleared by its own id, and how its
 * progress is trimmed for showing. The job lives in the module, so the tests share it.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  clearGuideJobProgress,
  dismissGuideJobProgress,
  getGuideJobProgress,
  hasGuideJobProgress,
  startGuideJobProgress,
  subscribeGuideJobProgress,
  updateGuideJobProgress,
} from "./guideJobProgress";

// Both tests leave this job running, and while it does, no other could start.
afterEach(() => void clearGuideJobProgress("guides-1"));

test("one job runs at a time, also when its notice was hidden", () => {
  const listener = vi.fn();
  const unsubscribe = subscribeGuideJobProgress(listener);
  expect(startGuideJobProgress("guides-1")).toBe(true);
  expect([dismissGuideJobProgress("guides-1"), dismissGuideJobProgress("guides-1")]).toEqual([true, false]);
  expect(startGuideJobProgress("guides-2")).toBe(false);
  expect(updateGuideJobProgress("guides-2", { percent: 50 })).toBe(false);
  expect(clearGuideJobProgress("guides-2")).toBe(false);
  expect(hasGuideJobProgress()).toBe(true);
  // Two calls match the start and the first dismissal; the refused attempts in between tell the
  // listener nothing.
  expect(listener).toHaveBeenCalledTimes(2);

  expect(clearGuideJobProgress("guides-1")).toBe(true);
  unsubscribe();
  expect(startGuideJobProgress("guides-1")).toBe(true);
  // Clearing made the third call, and the new start comes after unsubscribing.
  expect(listener).toHaveBeenCalledTimes(3);
});

test.each([
  { percent: 250, shown: 100 },
  { percent: -3, shown: 0 },
  { percent: Number.NaN, shown: 0 },
  { percent: 49.6, shown: 50 },
])("$percent percent shows as $shown, and a long message is cut", ({ percent, shown }) => {
  startGuideJobProgress("guides-1");
  updateGuideJobProgress("guides-1", { percent, message: "g".repeat(300) });
  expect(getGuideJobProgress()).toMatchObject({ percent: shown, message: "g".repeat(180) });
});
