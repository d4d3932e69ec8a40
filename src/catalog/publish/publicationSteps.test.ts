/*
 * Checks on a fake clock how publication steps treat slow, silent and failing tasks. Each test
 * starts its steps first and then advances the clock, because a step's timer only exists once it
 * runs.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { PublishObserver } from "./publication";
import { createPublicationSteps } from "./publicationSteps";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Longer than the minute that one photo takes, so each report arrives in time to restart the
 * timer.
 */
const LIMIT_MS = 90_000;
const event = { phase: "watermark", percent: 1, message: "" } as const;

/** Marks one photo each minute until all are done, or until nobody waits any more. */
async function markPhotos(count: number, { signal, onProgress }: PublishObserver): Promise<number> {
  let marked = 0;
  while (marked < count && !signal?.aborted) {
    await new Promise((resolve) => setTimeout(resolve, 60_000));
    marked++;
    onProgress?.(event);
  }
  return marked;
}

test("a step may take as long as it gets on, and one that hangs ends, with all that it would still do", async () => {
  const steps = createPublicationSteps();
  const marking = steps.run("snapshot-upload", (observer) => markPhotos(300, observer), LIMIT_MS);
  // These five hours are 200 times the limit, so the step would be cancelled if progress didn't
  // restart its timer.
  await vi.advanceTimersByTimeAsync(300 * 60_000);
  expect(await marking).toBe(300);

  let signal: AbortSignal | undefined;
  const hanging = steps.run("snapshot-upload", (observer) => {
    signal = observer.signal;
    return new Promise(() => {});
  });
  // The expectation is attached before the clock moves, or the rejection would at first have no
  // handler. Without a limit of its own, this step ends after the default 25 seconds.
  const outcome = expect(hanging).rejects.toThrow("catalog-publish-timeout:snapshot-upload");
  await vi.advanceTimersByTimeAsync(25_000);
  await outcome;
  expect(signal?.aborted).toBe(true);
});

test("what may wait is noted, and what may not ends the publication", async () => {
  const hang = () => new Promise<never>(() => {});
  const fail = () => Promise.reject(Object.assign(new Error("Not now."), { code: "permission-denied" }));
  const own = createPublicationSteps();
  expect(await own.runSoft("legacy-index", fail)).toBeUndefined();
  // The error's code is noted rather than its message.
  expect(own.pending).toEqual(["permission-denied"]);

  const invited = createPublicationSteps({ isDelegated: true });
  const unconfirmed = [own, invited].map((steps) => steps.runConfirmed("canonical-published", hang));
  const outcomes = Promise.allSettled(unconfirmed);
  await vi.advanceTimersByTimeAsync(25_000);
  expect(await outcomes).toMatchObject([{ status: "rejected" }, { status: "fulfilled" }]);
  expect(invited.pending).toEqual(["canonical-published"]);
  // Being invited only excuses a timeout. A refusal still ends the publication.
  await expect(invited.runConfirmed("canonical-published", fail)).rejects.toThrow("Not now.");
});
