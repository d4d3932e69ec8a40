// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { paintStartupShell } from "./startupShell";

/**
 * Shared by all the tests, as it takes the place of the page's own reload in each of them.
 */
const reload = vi.fn();

/** The page of a build, under a worker that gives this answer, or none. */
async function openPage({ answer }: { answer?: boolean }) {
  // The answer goes back through the first port handed over with the message. Without an answer
  // the port stays silent, and the one who asks has to give up by its own time limit.
  const postMessage = vi.fn((_: object, [port]: MessagePort[] = []) => {
    if (answer !== undefined) port?.postMessage(answer);
  });
  // The worker in charge and the active one share a single `postMessage`, so `hearMessages` gives
  // both the questions and the notes, in order.
  const serviceWorker = { controller: { postMessage }, ready: Promise.resolve({ active: { postMessage } }) };
  Object.defineProperty(navigator, "serviceWorker", { configurable: true, value: serviceWorker });
  vi.stubGlobal("location", { reload });
  vi.stubEnv("VITE_BUILD_ID", "aaaaaaaaaaaa");
  // The module is loaded anew for each page, after the build's name has been set; a copy kept from
  // an earlier test could hold an older one.
  vi.resetModules();
  return { ...(await import("./buildStart")), hearMessages: () => postMessage.mock.calls.map(([message]) => message) };
}

beforeEach(() => {
  // Only these four are faked, so promises go on by themselves between the steps.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  document.body.innerHTML = "<div id=root></div>";
});
afterEach(() => {
  Reflect.deleteProperty(navigator, "serviceWorker");
  window.__quorviPublicStartupRouteKind = undefined;
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The mock outlives each test, so calls left over from one would be counted in the next.
  reload.mockClear();
});

// The note is due at 5,000 ms: closing at 4,999 clears its timer, and the further minute shows
// that nothing comes late.
test.each([
  { standsMs: 5_000, messages: [{ type: "QUORVI_BUILD_STARTED", buildId: "aaaaaaaaaaaa" }] },
  { standsMs: 4_999, messages: [] },
])("the worker hears $messages.length times of a store that stands open for $standsMs ms", async (opening) => {
  const { noteBuildStart, hearMessages } = await openPage({});
  const close = noteBuildStart();
  await vi.advanceTimersByTimeAsync(opening.standsMs);
  close();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(hearMessages()).toEqual(opening.messages);
});

// Two events, one message: the second comes after closing, when the listener is gone. Closing at
// once also keeps the note of a started build from being sent.
test("while the store stands open, the worker hears when the line is back", async () => {
  const { noteBuildStart, hearMessages } = await openPage({});
  const close = noteBuildStart();
  window.dispatchEvent(new Event("online"));
  close();
  window.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(0);
  expect(hearMessages()).toEqual([{ type: "QUORVI_FETCH_SCREENS", buildId: "aaaaaaaaaaaa" }]);
});

test.each(["installing", "waiting"])("a newer worker that is %s hears of the start", async (state) => {
  const { noteBuildStart, hearMessages } = await openPage({});
  const postMessage = vi.fn();
  // `ready` gives the same object each time, so the newer worker added here is the one found when
  // the timer fires. The active one must then hear nothing.
  Object.assign(await navigator.serviceWorker.ready, { [state]: { postMessage } });
  noteBuildStart();
  await vi.advanceTimersByTimeAsync(5_000);
  expect([postMessage.mock.calls.length, hearMessages().length]).toEqual([1, 0]);
});

// Only an answer of true brings a reload. The buyer's page has that answer waiting too, but
// returns before it asks.
test.each([
  { worker: "has a build that starts", answer: true, reloads: 1 },
  { worker: "has no other build", answer: false, reloads: 0 },
  { worker: "is an older one, and silent", reloads: 0 },
  { worker: "has one, but the page is a buyer's", answer: true, isPublic: true, reloads: 0 },
])("a page that can't start is loaded again $reloads times where the worker $worker", async (page) => {
  if (page.isPublic) window.__quorviPublicStartupRouteKind = "catalog";
  const { giveWayToLastBuild } = await openPage(page);
  const givesWay = giveWayToLastBuild();
  // A silent worker is given up after 2,000 ms. With faked timers that time has to be moved on
  // before the result is awaited, or the test would hang.
  if (page.answer === undefined) await vi.advanceTimersByTimeAsync(2_000);
  expect(await givesWay).toBe(page.reloads > 0);
  expect(reload).toHaveBeenCalledTimes(page.reloads);
});

// The count grows by one a second and has to reach 30. A page drawn at 29,000 ms has 29 at most,
// and the next tick finds the shell gone; a hidden page stays at 0.
test.each([
  { page: "stays empty", failures: 1 },
  { page: "stays empty in another tab's shadow", isHidden: true, failures: 0 },
  { page: "draws something at last", drawsAfterMs: 29_000, failures: 0 },
])("a build whose page $page has failed $failures times", async ({ isHidden = false, drawsAfterMs, failures }) => {
  vi.spyOn(document, "hidden", "get").mockReturnValue(isHidden);
  const { giveWayAfterEmptyStart, hearMessages } = await openPage({ answer: false });
  paintStartupShell("Abriendo tu negocio...");
  giveWayAfterEmptyStart();
  if (drawsAfterMs) setTimeout(() => document.getElementById("root")?.replaceChildren("Ventas"), drawsAfterMs);
  // Four times the limit, so a timer that went on after the first failure would show as more than
  // one message.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(hearMessages()).toHaveLength(failures);
});
