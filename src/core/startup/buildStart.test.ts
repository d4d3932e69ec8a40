import { afterEach, expect, test, vi } from "vitest";

const reload = vi.fn();

/** The page of a build, under a worker that gives this answer, or none. */
async function openPage({ answer }: { answer?: boolean }) {
  const postMessage = vi.fn((_: object, [port]: MessagePort[] = []) => {
    if (answer !== undefined) port?.postMessage(answer);
  });
  Object.assign(navigator, {
    serviceWorker: { controller: { postMessage }, ready: Promise.resolve({ active: { postMessage } }) },
  });
  vi.stubGlobal("location", { reload });
  vi.stubEnv("VITE_BUILD_ID", "aaaaaaaaaaaa");
  vi.resetModules();
  return { ...(await import("./buildStart")), postMessage };
}

afterEach(() => {
  Reflect.deleteProperty(navigator, "serviceWorker");
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.useRealTimers();
  reload.mockClear();
});

test("the worker hears which build has started, and whether the shop runs there", async () => {
  const { noteBuildStart, postMessage } = await openPage({});
  noteBuildStart({ runsShell: true });
  const message = { type: "QUORVI_BUILD_STARTED", buildId: "aaaaaaaaaaaa", runsShell: true };
  await expect.poll(() => postMessage.mock.calls).toEqual([[message]]);
});

test.each([
  { worker: "has a build that starts", answer: true, reloads: 1 },
  { worker: "has no other build", answer: false, reloads: 0 },
  { worker: "is an older one, and silent", reloads: 0 },
])("a page that can't start is loaded again $reloads times where the worker $worker", async ({ answer, reloads }) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { giveWayToLastBuild } = await openPage({ answer });
  const givesWay = giveWayToLastBuild();
  if (answer === undefined) await vi.advanceTimersByTimeAsync(2_000);
  expect(await givesWay).toBe(reloads > 0);
  expect(reload).toHaveBeenCalledTimes(reloads);
});
