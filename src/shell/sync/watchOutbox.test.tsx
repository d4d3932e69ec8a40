/*
 * Checks with a false clock how changes of the outbox are gathered into few looks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { announceOutboxChange } from "../../local-first/outbox";
import { followOutbox } from "./watchOutbox";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("several changes are looked at once, and those made during a slow look after it, with a rest as long", async () => {
  const look = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 1_000)));
  const stop = followOutbox(look);
  announceOutboxChange();
  announceOutboxChange();
  await vi.advanceTimersByTimeAsync(500);
  announceOutboxChange();
  // The first look runs from 200 to 1200 ms. Having taken 1000, it is followed by a rest of 1000,
  // so at 2100 the second is still to come; it begins at 2200.
  await vi.advanceTimersByTimeAsync(1_600);
  expect(look).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(200);
  expect(look).toHaveBeenCalledTimes(2);
  announceOutboxChange();
  stop();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(look).toHaveBeenCalledTimes(2);
});
