/*
 * Checks that a failed optional write holds back later ones only when its error points to an
 * overloaded cloud, and that the hold ends by itself. Storage is cleared before each case, since a
 * pause left there would silence the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isCloudWritePaused, runNonCriticalWrite } from "./nonCriticalWrites";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  warn.mockClear();
});
afterEach(() => vi.useRealTimers());

test.each([
  ["asks for patience", () => Promise.reject(new Error("Quota exceeded.")), true],
  ["can't be reached", () => Promise.reject({ code: "unavailable" }), true],
  ["never answers", () => new Promise(() => {}), true],
  ["refuses one write", () => Promise.reject({ code: "permission-denied" }), false],
])("when the cloud %s, other unneeded writes wait: %s", async (_, write, isPaused) => {
  runNonCriticalWrite("profile presence", write);
  await vi.advanceTimersByTimeAsync(7_000);
  expect(warn).toHaveBeenCalledWith("profile presence skipped:", expect.anything());
  expect(isCloudWritePaused()).toBe(isPaused);

  const nextWrite = vi.fn(() => Promise.resolve());
  runNonCriticalWrite("user repair", nextWrite);
  // The write that never answers fails at 7,000 ms, so its pause ends exactly here, at 607,000 ms.
  // Held-back writes are dropped, not queued: the count stays 0.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(nextWrite).toHaveBeenCalledTimes(isPaused ? 0 : 1);
  expect(isCloudWritePaused()).toBe(false);
});
