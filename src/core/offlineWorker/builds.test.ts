/*
 * Plays updates, openings and failures of builds on a simulated device and checks which build's
 * page opens. Before each test OLD is deployed, installed, opened and reported as started, so
 * there is a build to fall back on. `deploy` changes what the site offers, `update` runs the
 * worker's install and activate, and `openShop` opens the page and tells the worker that it
 * started, unless asked not to. The clock is simulated, since the choice between builds rests on
 * the times in their notes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { OfflineDevice } from "./testing/offlineDevice";

const OLD = "aaaaaaaaaaaa";
const NEW = "bbbbbbbbbbbb";
/**
 * What the site answers for an address it doesn't have: a page with status 200, which can't be
 * told from a script by its status.
 */
const sitePage = () => new Response("<html>", { headers: { "Content-Type": "text/html" } });
/**
 * A function rather than one shared response, because a response body can be read only once.
 */
const script = (text = "script") => new Response(text, { headers: { "Content-Type": "text/javascript" } });

let device: OfflineDevice;

/** The site has this build from now on, and nothing of the one before. */
function deploy(buildId: string): void {
  // With the earlier build's files gone from the site, they can come only from what the device has
  // stored.
  device.site.clear();
  device.page = `<meta name="quorvi-build" content="${buildId}">`;
  const [firstScreens, otherScreens] = [[`/assets/sale-${buildId}.js`], [`/assets/admin-${buildId}.js`]];
  const invoiceReader = [`/assets/pdf-${buildId}.js`];
  // The list that the worker reads to learn what a build consists of. The three groups are kept
  // apart because they are stored on different conditions.
  device.site.set("/app-files.json", () => Response.json({ buildId, firstScreens, otherScreens, invoiceReader }));
  for (const address of [...firstScreens, ...otherScreens, ...invoiceReader]) device.site.set(address, () => script());
  for (const name of ["manifest", "manifest-chats"]) device.site.set(`/${name}.webmanifest`, () => script());
  device.site.set("/quorvi-public-startup.js?v=2026-09-03-stable-v1", () => script());
  for (const name of ["pwa-icon-192", "pwa-icon-512", "pwa-icon-maskable-192", "pwa-icon-maskable-512"]) {
    device.site.set(`/${name}-v10.png`, () => script());
  }
  for (const name of ["apple-touch-icon-v10", "chat-icon-192-v5", "chat-icon-512-v5", "chat-favicon-64-v5"]) {
    device.site.set(`/${name}.png`, () => script());
  }
  for (const address of ["/favicon.ico", "/icons/whatsapp-round.png"]) device.site.set(address, () => script());
}

/**
 * The order matters: activation follows a finished install, and an install that fails throws here
 * before the new worker takes over.
 */
async function update(buildId: string): Promise<void> {
  await device.start(buildId);
  await device.dispatch("install");
  await device.dispatch("activate");
}

/** The build that opens; without `starts` the store doesn't. */
async function openShop({ starts = true } = {}): Promise<string | undefined> {
  // Reads the id from the page's meta tag; undefined if no page came or it has no tag.
  const buildId = /content="(.+?)"/.exec((await device.open("/login")) ?? "")?.[1];
  // A second passes before the start is noted. Two builds with the same start time couldn't be put
  // in order, because the search for the last one asks for a strictly later time.
  vi.setSystemTime(Date.now() + 1_000);
  if (starts) await device.tell({ type: "QUORVI_BUILD_STARTED", buildId });
  return buildId;
}

beforeEach(async () => {
  // Just the date and the timeouts are simulated, so that the tests can step over the page's time
  // limit and the day that a failure lasts.
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  device = new OfflineDevice();
  device.openWindowAt("/login", { runsShell: true, hearsPushes: true });
  deploy(OLD);
  await update(OLD);
  await openShop();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

// In the first case the old worker fetches the new page; in the second the new worker takes over
// before its page was ever opened. The takeover is then later than OLD's start, so NEW opens.
test.each([
  { update: "opened from the site", prepare: () => openShop() },
  { update: "whose worker has taken over", prepare: () => update(NEW) },
])("a new build $update opens without a network from then on", async ({ prepare }) => {
  deploy(NEW);
  await prepare();
  device.isOnline = false;
  expect(await openShop()).toBe(NEW);
  // A script outside the first screens has to be there too, not just what the build needs to
  // start.
  expect(await (await device.ask(`/assets/admin-${NEW}.js`))?.text()).toBe("script");
});

test("without a network the build opens that was open last, also under the worker of one that was passed over", async () => {
  deploy(NEW);
  // NEW takes over but is never opened. The newest build starts a second later, so its start
  // outweighs the takeover and it stays the one that opens offline.
  await update(NEW);
  const newest = "cccccccccccc";
  deploy(newest);
  expect(await openShop()).toBe(newest);
  device.isOnline = false;
  expect(await openShop()).toBe(newest);
});

// Three ways to lose a file: the site's page in place of the script, a broken connection, and a
// full device. Each must leave OLD in use and make the install fail.
test.each([
  { fault: "is missing", answer: sitePage },
  { fault: "breaks off", answer: () => Promise.reject(new TypeError("Failed to fetch")) },
  { fault: "finds no room", isFull: true },
])("a build of which a file $fault neither opens nor installs", async ({ answer = script, isFull = false }) => {
  deploy(NEW);
  device.site.set(`/assets/sale-${NEW}.js`, answer);
  device.isFull = isFull;
  expect(await openShop({ starts: false })).toBe(OLD);
  await expect(update(NEW)).rejects.toThrow();
  // The same build id is deployed again with its files intact. The failed attempt must leave
  // nothing behind that keeps it from opening.
  deploy(NEW);
  device.isFull = false;
  expect(await openShop()).toBe(NEW);
});

test("what the page has just loaded isn't downloaded a second time, unless the browser holds that it is missing", async () => {
  deploy(NEW);
  const [sale, admin] = [`/assets/sale-${NEW}.js`, `/assets/admin-${NEW}.js`];
  // The browser holds a good copy of one script, a stored 404 for the other and an outdated file
  // list. The first is reused, the second is fetched from the site again, and the old list must
  // not be believed.
  device.browserCache.set(sale, () => script()).set(admin, () => new Response("", { status: 404 }));
  device.browserCache.set("/app-files.json", () => Response.json({ buildId: OLD }));
  await update(NEW);
  expect([sale, admin].map((address) => device.fetched.includes(address))).toEqual([false, true]);
  device.isOnline = false;
  expect(await (await device.ask(admin))?.text()).toBe("script");
});

test("what an earlier worker kept in a missing script's place is never run", async () => {
  const address = `/assets/sale-${NEW}.js`;
  // Caches are keyed by the full address, so this entry matches the new script by name though it
  // holds a page.
  device.caches.set("quorvi-shell-earlier", new Map([[location.origin + address, sitePage()]]));
  deploy(NEW);
  await update(NEW);
  device.isOnline = false;
  expect(await (await device.ask(address))?.text()).toBe("script");
});

test("a screen that a lost line kept from coming is fetched when the line is back", async () => {
  deploy(NEW);
  const address = `/assets/admin-${NEW}.js`;
  // The broken script isn't one of the first screens, so the build still opens and starts without
  // it.
  device.site.set(address, () => Promise.reject(new TypeError("Failed to fetch")));
  await openShop();
  device.site.set(address, () => script());
  await device.tell({ type: "QUORVI_FETCH_SCREENS", buildId: NEW });
  device.isOnline = false;
  expect(await (await device.ask(address))?.text()).toBe("script");
});

// The presence of the invoice cache alone decides whether the large files are fetched.
test.each([
  { device: "where invoices are read", caches: ["quorvi-invoice-ocr-tesseract-7.0.0-spa-v1"], answer: "script" },
  { device: "nowhere else", caches: [], answer: undefined },
])("the large files that read invoices come with an update $device", async ({ caches, answer }) => {
  for (const name of caches) device.caches.set(name, new Map());
  deploy(NEW);
  await openShop();
  device.isOnline = false;
  // Offline, a file that isn't stored may reject or give nothing; both end as undefined.
  const stored = await device.ask(`/assets/pdf-${NEW}.js`)?.catch(() => undefined);
  expect(await stored?.text()).toBe(answer);
});

test("where the site is out of order, the shop opens from the device", async () => {
  // An error status on the page counts as the site being down, so the stored page is used instead
  // of the error text.
  device.site.set("/login", () => new Response("Site Not Found", { status: 404 }));
  expect(await openShop()).toBe(OLD);
});

test("where the browser can't read its caches, the shop opens from the site", async () => {
  // Each way into the caches is refused, so the stored page can't be looked up either and the
  // site's own answer has to be passed on.
  const refuse = () => Promise.reject(new DOMException("Unexpected internal error", "UnknownError"));
  vi.stubGlobal("caches", { open: refuse, match: refuse, keys: refuse });
  expect(await device.open("/login")).toContain(OLD);
  expect(await (await device.ask(`/assets/sale-${OLD}.js`))?.text()).toBe("script");
});

test("on a slow line the old build opens, and the new one when its files are here", async () => {
  deploy(NEW);
  // Filled in when the script is requested, so the test decides when the file arrives.
  let arrive = (_: Response) => {};
  device.site.set(`/assets/sale-${NEW}.js`, () => new Promise((resolve) => (arrive = resolve)));
  const opened = openShop();
  // 4000 ms is the page's whole time limit. The opening isn't awaited before this, as it would
  // wait for a clock that nobody moves.
  await vi.advanceTimersByTimeAsync(4_000);
  arrive(script());
  expect(await opened).toBe(OLD);
  // The late file was still stored in the background, so the next opening finds the build whole.
  expect(await openShop()).toBe(NEW);
});

describe("a build that says that it can't start", () => {
  const fail = (buildId: string) => device.tell({ type: "QUORVI_BUILD_FAILED", buildId });

  test.each([
    { network: "with", isOnline: true },
    { network: "without", isOnline: false },
  ])("gives way for a day to the last one that did, $network a network", async (connection) => {
    deploy(NEW);
    await update(NEW);
    Object.assign(device, connection);
    // Evaluated from left to right: the build opens first, then reports its failure. The true in
    // the answer means that another build opens from now on.
    expect([await openShop({ starts: false }), await fail(NEW)]).toEqual([NEW, [true]]);
    expect([await openShop(), await openShop()]).toEqual([OLD, OLD]);
    // Together with the seconds from each opening, this puts the failure more than a day back, so
    // NEW is tried again.
    vi.setSystemTime(Date.now() + 24 * 60 * 60_000);
    expect(await openShop()).toBe(NEW);
    // NEW has started by now, so a later failure report changes nothing and it keeps opening.
    expect([await fail(NEW), await openShop()]).toEqual([[false], NEW]);
  });

  test("isn't offered as an update, and the next one opens", async () => {
    deploy(NEW);
    await openShop({ starts: false });
    await fail(NEW);
    await expect(update(NEW)).rejects.toThrow("build-does-not-start-here");
    const ask = (buildId: string) => device.tell({ type: "QUORVI_BUILD_QUESTION", buildId });
    // The worker answers false for the build that failed and true for OLD, which has started here.
    expect([await ask(NEW), await ask(OLD)]).toEqual([[false], [true]]);
    // A failure is noted for one id, so a build with another id starts without it.
    const mended = "cccccccccccc";
    deploy(mended);
    expect(await openShop()).toBe(mended);
  });

  test("opens where there is no other", async () => {
    // Takes away OLD's files and its notes together, so no build that ever started is left to
    // stand in.
    device.caches.clear();
    expect([await openShop({ starts: false }), await fail(OLD), await openShop()]).toEqual([OLD, [false], OLD]);
  });
});

test("however often a new build is reloaded before it shows anything, it stays", async () => {
  deploy(NEW);
  const openings = [];
  // Neither a start nor a failure is reported, and reloading by itself must not count as either.
  for (let opening = 0; opening < 4; opening++) openings.push(await openShop({ starts: false }));
  expect(openings).toEqual([NEW, NEW, NEW, NEW]);
});

test("an update deletes the builds before the last one that started, and no photo or catalog", async () => {
  const lasting = [
    "quorvi-inventory-media-v1",
    "quorvi-public-catalog-data-quorvi-sw-2026-09-07-public-catalog-cache-v6",
    "quorvi-public-catalog-media-quorvi-sw-2026-09-07-public-catalog-cache-v6",
    "quorvi-invoice-ocr-tesseract-7.0.0-spa-v1",
    "another-application",
  ];
  // The last two names are expected to go: one in spite of its capital letter, the other because
  // its version isn't the current one. "another-application" stays, as it isn't the shop's.
  for (const name of [...lasting, "Quorvi-Other", "quorvi-public-catalog-data-v5"]) device.caches.set(name, new Map());
  for (const buildId of [NEW, "cccccccccccc"]) {
    deploy(buildId);
    await update(buildId);
    await openShop();
  }
  // Two shells are left: the newest and the one that had started last when it took over. OLD's is
  // deleted.
  const shells = [NEW, "cccccccccccc"].map((buildId) => `quorvi-shell-quorvi-sw-build-${buildId}`);
  expect([...device.caches.keys()].sort()).toEqual([...lasting, ...shells].sort());
});

test("a store's own host brings buyers no page and no code that they haven't opened", async () => {
  // Changed after the setup has run on the default host, so only NEW is installed as a store's
  // host would install it.
  vi.stubGlobal("location", new URL("https://la-esquina.quorvi.localhost"));
  await update(NEW);
  const stored = device.listStored(`quorvi-shell-quorvi-sw-build-${NEW}`);
  // Proves that the install stored something, since the next check would also pass on an empty
  // cache.
  expect(stored).toContain("/manifest.webmanifest");
  expect(stored.filter((address) => /^\/(index.html|assets\/.*)?$/.test(address))).toEqual([]);
});
