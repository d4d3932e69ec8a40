import { afterEach, beforeEach, expect, test, vi } from "vitest";

const request = { url: `${location.origin}/login`, method: "GET", mode: "navigate" };
const script = { url: `${location.origin}/assets/Sale-1.js`, method: "GET", mode: "cors" };
const fetchPage = vi.fn();
const keep = vi.fn(async () => {});
const open = async () => ({ put: keep });
const stored = new Response("stored");

beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal("__APP_ASSETS__", []);
  vi.stubGlobal("fetch", fetchPage);
  vi.stubGlobal("caches", { match: async (file: unknown) => (file === script ? undefined : stored), open });
  await import("./offlineWorker");
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  keep.mockClear();
});

/** What the page gets for this request, after as long as a person should wait. */
async function ask(asked: typeof request): Promise<string | undefined> {
  const respondWith = vi.fn<(response: Promise<Response>) => void>();
  self.dispatchEvent(Object.assign(new Event("fetch"), { request: asked, respondWith }));
  await vi.advanceTimersByTimeAsync(4_000);
  return (await respondWith.mock.calls[0]?.[0])?.clone().text();
}

const never = new Promise<Response>(() => {});

test.each([
  { network: "answers", answer: Promise.resolve(new Response("fresh")), page: "fresh" },
  { network: "has a broken server", answer: Promise.resolve(new Response("", { status: 503 })), page: "stored" },
  { network: "doesn't answer in time", answer: never, page: "stored" },
])("where the network $network, the page is the $page one", async ({ answer, page }) => {
  fetchPage.mockReturnValue(answer);
  expect(await ask(request)).toBe(page);
});

test.each([
  { contentType: "text/javascript", isKept: true },
  // Sites answer with their page where a file is missing, as during a deployment.
  { contentType: "text/html; charset=utf-8", isKept: false },
])("a script that comes as $contentType is kept for later: $isKept", async ({ contentType, isKept }) => {
  fetchPage.mockResolvedValue(new Response("new", { headers: { "Content-Type": contentType } }));
  expect(await ask(script)).toBe("new");
  expect(keep).toHaveBeenCalledTimes(isKept ? 1 : 0);
});
