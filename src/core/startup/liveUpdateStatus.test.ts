/*
 * Pins down how the status of a live update is read: how far the download has come, whether an
 * offered build beats the installed one, when it may be activated unasked, and how the wait for a
 * download ends. The first three are tables of plain objects given to functions that keep no
 * state. The last runs the polling loop on fake time, so that its intervals and limits pass
 * without real waiting.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  canAutoActivateLiveUpdate,
  getLiveUpdateProgressPercent,
  isLiveUpdateNewerThanBundle,
  waitForLiveUpdateDownload,
} from "./liveUpdateStatus";

// The first source that gives a number wins: reported progress, then the share of bytes, then the
// signs of a finished download. A total of 0 gives way to sizeBytes, so 512 of 1,024 is 50. With 0
// of 0 the division gives NaN, which counts as unknown. A progress of null counts as 0, because
// Number(null) is 0, and so outweighs downloaded.
test.each([
  { status: { downloadedBytes: 512, totalBytes: 2_048 }, percent: 25 },
  { status: { downloadedBytes: 512, totalBytes: 0, sizeBytes: 1_024 }, percent: 50 },
  { status: { downloadedBytes: 0, totalBytes: 0 }, percent: null },
  { status: { progress: 130 }, percent: 100 },
  { status: { progress: null, downloaded: true }, percent: 0 },
  { status: { downloaded: true }, percent: 100 },
  { status: { pendingVersion: "b2" }, percent: 100 },
  { status: {}, percent: null },
  { status: null, percent: null },
])("$status has come to $percent %", ({ status, percent }) => {
  expect(getLiveUpdateProgressPercent(status)).toBe(percent);
});

describe("an offered build against the one that came with the installation, of 1 September", () => {
  const offered = { updateAvailable: true, buildId: "new", createdAt: "2026-09-02" };

  // Dates decide last. The same id, compared after trimming, rules a build out; a running live
  // update makes the offer newer whatever its date; a missing date doesn't hold it back.
  test.each([
    { case: "a later one", status: offered, isNewer: true },
    { case: "an earlier one", status: { ...offered, createdAt: "2026-08-31" }, isNewer: false },
    { case: "one without a date", status: { ...offered, createdAt: undefined }, isNewer: true },
    { case: "the same one", status: { ...offered, buildId: " bundled " }, isNewer: false },
    {
      case: "an earlier one, while a live update runs",
      status: { ...offered, createdAt: "2026-08-31", activeVersion: "b1" },
      isNewer: true,
    },
    { case: "none", status: { ...offered, updateAvailable: false }, isNewer: false },
  ])("$case: newer is $isNewer", ({ status, isNewer }) => {
    const bundle = { bundledBuildId: "bundled", bundledBuildDate: "2026-09-01" };
    expect(isLiveUpdateNewerThanBundle({ status, ...bundle })).toBe(isNewer);
  });
});

// The first two rows are two ways to report a waiting build. The next three each add one obstacle
// to it, so dropping that single condition fails its row.
test.each([
  { situation: { status: { pendingVersion: "b2" } }, may: true },
  { situation: { status: { status: "pending" } }, may: true },
  { situation: { status: { pendingVersion: "b2", downloadPending: true } }, may: false },
  { situation: { status: { pendingVersion: "b2" }, userNavigated: true }, may: false },
  { situation: { status: { pendingVersion: "b2" }, activationStarted: true }, may: false },
  { situation: { status: {} }, may: false },
])("with $situation, activating it unasked is $may", ({ situation, may }) => {
  expect(canAutoActivateLiveUpdate(situation)).toBe(may);
});

describe("waiting for a download", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  const downloading = { status: "downloading" };

  test("tells each status and ends with the one that no longer downloads", async () => {
    const answers = [{ downloadPending: true, progress: 60 }, { pendingVersion: "b2" }];
    const told = vi.fn();
    const wait = waitForLiveUpdateDownload({
      initialStatus: downloading,
      // After two answers the list is empty, and a third question would get null and fail the
      // wait. So the loop must stop at the first status that no longer downloads.
      getStatus: async () => answers.shift() ?? null,
      onStatus: told,
    });
    await vi.runAllTimersAsync();
    expect(await wait).toEqual({ pendingVersion: "b2" });
    expect(told.mock.calls.flat()).toEqual([
      downloading,
      { downloadPending: true, progress: 60 },
      { pendingVersion: "b2" },
    ]);
  });

  // The endless download is asked about 1,715 times: at 700 ms each that makes 1,200,500 ms, the
  // first check past the limit of 20 minutes. The shell that hangs is given up by the limit for a
  // single answer.
  test.each([
    { shell: "downloads for ever", getStatus: async () => downloading, failure: "live-update-download-timeout" },
    { shell: "answers nothing", getStatus: async () => null, failure: "live-update-status-unavailable" },
    { shell: "hangs", getStatus: () => new Promise<never>(() => {}), failure: "live-update-status-unavailable" },
  ])("fails when the shell $shell", async ({ getStatus, failure }) => {
    const wait = waitForLiveUpdateDownload({ initialStatus: downloading, getStatus });
    // Attached before the timers run, because the wait fails while they do, and a rejection
    // without a handler would be reported as an error of its own.
    const outcome = expect(wait).rejects.toThrow(failure);
    await vi.runAllTimersAsync();
    await outcome;
  });
});
