/*
 * Runs the retrying download on a fake clock and checks both how it ends and exactly how long it
 * waited. Each case lists the answers in the order in which the attempts receive them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { downloadGuideWithRetries } from "./downloadGuideWithRetries";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pdf = new Blob(["%PDF-"]);
const refuse = (status: number) => async (): Promise<Blob> => {
  throw Object.assign(new Error(`status ${status}`), { details: { providerStatus: status } });
};
/**
 * Never settles, so only a time limit in the tested code can end the attempt.
 */
const hang = () => new Promise<Blob>(() => {});
const deliver = async () => pdf;

// When it fails twice, the third answer would succeed but is never asked for: the outcome is the
// second error, status 500, after a single wait of 400 ms.
test.each([
  { when: "it passes by itself", answers: [refuse(503), deliver], takesMs: 400, ends: pdf },
  { when: "the carrier is busy", answers: [refuse(429), deliver], takesMs: 2_000, ends: pdf },
  { when: "it fails twice", answers: [refuse(503), refuse(500), deliver], takesMs: 400, ends: "status 500" },
  { when: "it can't work", answers: [refuse(404), deliver], takesMs: 0, ends: "status 404" },
  { when: "nobody answers", answers: [hang, deliver], takesMs: 60_000, ends: "guide_batch_download_timeout" },
])("a download when $when", async ({ answers, takesMs, ends }) => {
  const startedAt = Date.now();
  const download = () => (answers.shift() ?? hang)();
  // The catch is attached before the timers run, so a rejection during them is already handled and
  // becomes a message to compare.
  const outcome = downloadGuideWithRetries(download).catch((error: Error) => error.message);
  await vi.runAllTimersAsync();
  expect([await outcome, Date.now() - startedAt]).toEqual([ends, takesMs]);
});
