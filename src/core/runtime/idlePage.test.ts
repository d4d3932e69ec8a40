import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { expectFirstScreen, noteFirstScreen, waitForIdlePage } from "./idlePage";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function beginLaterWork(): Promise<() => boolean> {
  let hasBegun = false;
  void waitForIdlePage({ limitMs: 1_000, fallbackMs: 10 }).then(() => {
    hasBegun = true;
  });
  await vi.advanceTimersByTimeAsync(500);
  return () => hasBegun;
}

test("what can come later waits for the first screen, and no longer than it may", async () => {
  expectFirstScreen();
  const isImpatientWorkBegun = await beginLaterWork();
  expect(isImpatientWorkBegun()).toBe(false);
  await vi.advanceTimersByTimeAsync(501);
  expect(isImpatientWorkBegun()).toBe(true);

  const isWorkBegun = await beginLaterWork();
  expect(isWorkBegun()).toBe(false);
  noteFirstScreen();
  await vi.advanceTimersByTimeAsync(1);
  expect(isWorkBegun()).toBe(true);
  expect((await beginLaterWork())()).toBe(true);
});
