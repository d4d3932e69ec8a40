import { beforeEach, expect, test, vi } from "vitest";
import { createSyncLoop, type PassCounts, type SyncRun } from "./syncLoop";

const nothing = { synced: 0, failed: 0, conflicts: 0, skipped: 0 };
let waiting: string[] = [];
let runs: SyncRun[] = [];

const runPass = vi.fn<() => Promise<PassCounts>>();
const openLoop = () => createSyncLoop({ listUnsent: async () => waiting, runPass, onRunEnd: (run) => runs.push(run) });

async function failPass(): Promise<PassCounts> {
  return { ...nothing, failed: 1 };
}

async function sendTwenty(): Promise<PassCounts> {
  return { ...nothing, synced: waiting.splice(0, 20).length };
}

beforeEach(() => {
  vi.useFakeTimers();
  waiting = ["sale-1"];
  runs = [];
  runPass.mockReset().mockImplementation(sendTwenty);
});

test("a long queue goes up pass after pass, without a pause, and is told of once", async () => {
  waiting = Array.from({ length: 1_000 }, (_, index) => `sale-${index}`);
  openLoop().sendNow();
  await vi.advanceTimersByTimeAsync(100);
  expect(runPass).toHaveBeenCalledTimes(50);
  expect(runs).toEqual([{ ...nothing, synced: 1_000, isForPerson: false }]);
});

test("what doesn't move is tried less and less often, and a new change soon again", async () => {
  runPass.mockImplementation(failPass);
  openLoop().sendNow();
  const triesAfter = async (seconds: number) => {
    runPass.mockClear();
    await vi.advanceTimersByTimeAsync(seconds * 1_000 + 10);
    return runPass.mock.calls.length;
  };
  expect(await triesAfter(0)).toBe(1);
  expect([await triesAfter(1.8), await triesAfter(5), await triesAfter(15), await triesAfter(15)]).toEqual([
    1, 1, 1, 1,
  ]);
  expect(await triesAfter(14)).toBe(0);
  waiting = ["sale-1", "sale-2"];
  expect([await triesAfter(1), await triesAfter(1.8)]).toEqual([1, 1]);
});

test("a sale made while another is on its way goes right after it", async () => {
  const loop = openLoop();
  runPass.mockImplementationOnce(async () => {
    loop.sendNow();
    return failPass();
  });
  loop.sendNow();
  await vi.advanceTimersByTimeAsync(10);
  expect(runs).toEqual([{ ...nothing, synced: 1, isForPerson: false }]);
});

test("a device that can't read its own changes tries again", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  runPass.mockRejectedValueOnce(new Error("database closed"));
  openLoop().sendForPerson();
  await vi.advanceTimersByTimeAsync(10);
  expect(runs).toEqual([{ ...nothing, failed: 1, isForPerson: true }]);
  await vi.advanceTimersByTimeAsync(1_800);
  expect(waiting).toEqual([]);
});

test("a device that can't note what has arrived pauses before it sends that again", async () => {
  runPass.mockResolvedValue({ ...nothing, synced: 1 });
  openLoop().sendNow();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(runPass).toHaveBeenCalledOnce();
});

test("a loop that was stopped starts nothing any more, also when it was looking for what waits", async () => {
  const loop = openLoop();
  loop.sendSoon();
  loop.stop();
  loop.sendNow();
  const looking = openLoop();
  looking.sendNow();
  looking.stop();
  await vi.runAllTimersAsync();
  expect(runPass).not.toHaveBeenCalled();
});
