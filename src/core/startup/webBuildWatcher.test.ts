// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startWebBuildWatcher } from "./webBuildWatcher";

/**
 * Both ids are twelve hexadecimal digits, the shortest that fetchDeployedBuildId accepts; a
 * shorter one would be read as no id.
 */
const OWN = "aaaaaaaaaaaa";
const NEWER = "bbbbbbbbbbbb";
/**
 * Keeps the query as it was at the moment of the call, so the tests compare text instead of a URL
 * object.
 */
const replace = vi.fn((address: URL) => address.search);
const ask = vi.fn<() => Promise<Response>>();

beforeEach(() => {
  vi.useFakeTimers();
  // A body can be read only once, so each call makes its own Response. Set anew for each test
  // because clearAllMocks forgets calls but leaves implementations.
  ask.mockImplementation(async () => Response.json({ buildId: NEWER }));
  vi.stubGlobal("fetch", ask);
  vi.stubGlobal("location", { href: "https://quorvi.test/login?open=pos", replace });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

async function watch(canRefresh = (): boolean => true) {
  const stop = startWebBuildWatcher({ buildId: OWN, canRefresh });
  // Lets the first check run through its promises without using up any of the interval.
  await vi.advanceTimersByTimeAsync(0);
  return stop;
}

test("a page that stands open at the sign-in changes to the site's newest build, once", async () => {
  const stop = await watch();
  expect(replace.mock.results.map(({ value }) => value)).toEqual([`?open=pos&quorviLoginBuild=${NEWER}`]);
  stop();
  // The server went on sending the old files.
  vi.stubGlobal("location", { href: `https://quorvi.test/login?quorviLoginBuild=${NEWER}`, replace });
  // This page's address names the newest build already, so the watcher asks a second time but
  // doesn't reload.
  (await watch())();
  expect([ask, replace].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
});

// The id in capitals counts as none, since the pattern takes lower-case digits alone.
test.each([
  { answer: "its own id", response: () => Response.json({ buildId: OWN }) },
  { answer: "no id", response: () => Response.json({ buildId: NEWER.toUpperCase() }) },
  { answer: "a page", response: () => new Response("<html></html>", { headers: { "Content-Type": "text/html" } }) },
  { answer: "a failure", response: () => Response.json({ buildId: NEWER }, { status: 500 }) },
])("it stays where the site answers $answer, and asks again with the next sign of life", async ({ response }) => {
  ask.mockImplementation(async () => response());
  const stop = await watch();
  window.dispatchEvent(new Event("focus"));
  // The focus at 0 ms comes too early and is dropped, not kept for later. At 15,000 ms the
  // interval is exactly over, and the next focus asks.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(ask).toHaveBeenCalledTimes(1);
  window.dispatchEvent(new Event("focus"));
  await vi.advanceTimersByTimeAsync(0);
  stop();
  window.dispatchEvent(new Event("focus"));
  expect([ask, replace].map(({ mock }) => mock.calls.length)).toEqual([2, 0]);
});

test("it stays while somebody is signing in, also if they have begun since it asked", async () => {
  // The first true lets the question go out; the false after it holds back the reload when the
  // answer is there.
  const canRefresh = vi.fn(() => false).mockReturnValueOnce(true);
  (await watch(canRefresh))();
  expect([ask, replace].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
});
