import { expect, onTestFinished, test, vi } from "vitest";
import { compareCloudTime, getCloudTime, renewCloudTime, watchClock } from "./cloudTime";

const getIdToken = vi.fn();
const user = { getIdToken, toJSON: () => ({ stsTokenManager: pass }) };

const DAY_MS = 86_400_000;
let pass = {};

/** A pass that the device got while its clock was ahead by so much. */
function takePass(aheadMs: number): void {
  const expiresAt = Math.round(Date.now() / 1000) * 1000;
  pass = { accessToken: `.${btoa(JSON.stringify({ exp: expiresAt / 1000 }))}.`, expirationTime: expiresAt + aheadMs };
}
function getCorrection(): number {
  // Asked for first: a millisecond that passes in between would otherwise make it -0, which isn't 0 to a test.
  const cloudTime = Date.parse(getCloudTime());
  return Math.round((Date.now() - cloudTime) / DAY_MS);
}

test("a clock that was set right isn't corrected any more, and one that is right asks nothing", async () => {
  takePass(2 * DAY_MS);
  compareCloudTime(user);
  getIdToken.mockRejectedValueOnce(new Error("no line"));
  await renewCloudTime();
  expect(getCorrection()).toBe(2);
  getIdToken.mockImplementationOnce(async () => takePass(0));
  await renewCloudTime();
  expect(getCorrection()).toBe(0);
  await renewCloudTime();
  expect(getIdToken).toHaveBeenCalledTimes(2);
});

test("a device whose clock is off renews its pass at the start and when somebody sets the clock, not before each sale", async () => {
  vi.resetModules();
  const { compareCloudTime, getCloudTime, renewCloudTime } = await import("./cloudTime");
  vi.useFakeTimers({ now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  getIdToken.mockReset().mockImplementation(async () => takePass(31_000));
  takePass(31_000);
  const sell = async () => {
    compareCloudTime(user);
    await renewCloudTime();
    await vi.advanceTimersByTimeAsync(60_000);
  };
  for (let sale = 1; sale <= 3; sale++) await sell();
  expect(getIdToken).toHaveBeenCalledTimes(1);
  expect(Date.now() - Date.parse(getCloudTime())).toBeGreaterThan(30_000);

  vi.setSystemTime(Date.now() - 31_000);
  getIdToken.mockRejectedValueOnce(new Error("no line")).mockImplementation(async () => takePass(0));
  for (let sale = 1; sale <= 3; sale++) await sell();
  expect(getIdToken).toHaveBeenCalledTimes(3);
  expect(Date.parse(getCloudTime())).toBe(Date.now());
});

test("what is written at once is dated right, too, as soon as somebody has set the clock right", async () => {
  vi.useFakeTimers({ now: Date.now() + 2 * DAY_MS });
  onTestFinished(() => void vi.useRealTimers());
  getIdToken.mockReset().mockImplementation(async () => takePass(0));
  takePass(2 * DAY_MS);
  compareCloudTime(user);
  // A browser calls the timers of a hidden window once a minute.
  const { setInterval } = globalThis;
  const callTimer = vi.spyOn(globalThis, "setInterval").mockImplementation((look) => setInterval(look, 60_000));
  onTestFinished(() => callTimer.mockRestore());
  onTestFinished(watchClock());
  await vi.advanceTimersByTimeAsync(180_000);
  expect(getIdToken).not.toHaveBeenCalled();
  vi.setSystemTime(Date.now() - 2 * DAY_MS);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(getCorrection()).toBe(0);
});
