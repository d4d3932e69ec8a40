/*
 * Tests the service worker where pages alone can't do the work: on a push with several windows
 * open, and on a visit without a network. The first test delivers a push, simulates the tap and
 * checks which window reacts. The second serves a store from a local server, has the worker keep
 * the catalog, shuts the server down and expects the same content again. Functions passed to
 * evaluate run in the page or the worker, so they can use nothing from this module.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { BrowserContext } from "playwright-core";
import { expect, inject, onTestFinished, vi } from "vitest";
import { test } from "./browserTest";
import { deliverPush, SOON } from "./deliverPush";
import { passOnHeaders } from "./passOnHeaders";

test("a push tells of an order, and its tap opens the order in the shop's window, not in a catalog's", async ({
  openDevice,
}) => {
  const device = await openDevice({ serviceWorkers: "allow", permissions: ["notifications"] });
  const shop = await device.newPage();
  await shop.goto("/login");
  await shop.evaluate(() => navigator.serviceWorker.ready);
  // The catalog's window is opened last, so a worker that simply took the newest window would fail
  // the test.
  await (await device.newPage()).goto("/catalogo/la-esquina");

  const readNotices = async () => {
    const notices = await (await navigator.serviceWorker.ready).getNotifications();
    return notices.map(({ title, data }) => [title, data.url]);
  };
  // The worker adds the push's type to its route: "/?open=orders" becomes
  // "/?open=orders&notificationType=orders".
  const target = new URL("/?open=orders&notificationType=orders", shop.url()).href;
  const push = { notification: { title: "Pedido nuevo" }, data: { type: "orders", route: "/?open=orders" } };
  const checkNotice = async () => expect(await shop.evaluate(readNotices)).toEqual([["Pedido nuevo", target]]);
  await deliverPush(shop, push, () => vi.waitFor(checkNotice, SOON));

  // Listens before the tap, or the event would be missed. The title carries the result to where
  // the test can read it.
  await shop.evaluate(() => {
    addEventListener("quorvi:notification-navigation-pending", (tap) => {
      document.title = (tap as CustomEvent).detail.intent.data.open;
    });
  });
  await tapNotice(device);
  await expect.poll(() => shop.title()).toBe("orders");
  // Still two windows: the tap used the shop's and opened no third.
  expect(device.pages()).toHaveLength(2);
});

test("a catalog that was installed opens without a network, with its products and the photos that have room", async ({
  openDevice,
}) => {
  // One photo is exactly as large as offlineMediaLimitBytes below. Of the three photos, 3,000,000
  // bytes in all, only one has room, hence a cachedMediaCount of 1 and limited.
  const photo = Buffer.alloc(1_000_000);
  const store = await serveStore({
    "/__quorvi/catalog-snapshots/pan-del-barrio/manifest.json": JSON.stringify({ chunks: [{ index: 0 }] }),
    "/__quorvi/catalog-snapshots/pan-del-barrio/chunks/products-000.json": JSON.stringify(["Pan campesino"]),
    "/bread.jpg": photo,
    "/milk.jpg": photo,
    "/cheese.jpg": photo,
  });
  const device = await openDevice({ baseURL: store.url, serviceWorkers: "allow" });
  const page = await device.newPage();
  await page.goto("/");
  await page.evaluate(() => navigator.serviceWorker.ready);
  const content = await page.locator("main").innerText();
  expect(await page.evaluate(prepareCatalog)).toMatchObject({ totalMediaCount: 3, cachedMediaCount: 1, limited: true });

  store.server.close();
  // close() only refuses new connections. Those that the browser keeps open could still bring
  // answers, so they are ended as well.
  store.server.closeAllConnections();
  // This address isn't among the routeUrls, which hold only "/", and still has to show the same
  // content.
  await page.goto("/pan");
  await expect.poll(() => page.locator("main").innerText()).toBe(content);
  const readProducts = async () => {
    const products = await fetch("/__quorvi/catalog-snapshots/pan-del-barrio/chunks/products-000.json");
    return products.json();
  };
  expect(await page.evaluate(readProducts)).toEqual(["Pan campesino"]);
});

/**
 * Simulates a press on a notice, since scripts can't press notices of the system. For the worker there is no
 * difference.
 */
async function tapNotice(device: BrowserContext): Promise<void> {
  await device.serviceWorkers()[0]?.evaluate(async () => {
    const { registration } = globalThis as unknown as { registration: ServiceWorkerRegistration };
    const [notification] = await registration.getNotifications();
    // A plain event has neither a notification nor waitUntil, which the worker's listener gets
    // from a real press, so both are added by hand.
    dispatchEvent(Object.assign(new Event("notificationclick"), { notification, waitUntil: () => {} }));
  });
}

/** Sends the request that the catalog's page makes once it is loaded. */
function prepareCatalog(): Promise<unknown> {
  // One port goes to the worker with the request and its answer comes back through the other, so
  // it can't be confused with other messages.
  const { port1, port2 } = new MessageChannel();
  const answer = new Promise((resolve) => {
    port1.onmessage = ({ data }) => resolve(data);
  });
  const assets = performance.getEntriesByType("resource").map(({ name }) => name);
  const request = {
    type: "PREPARE_PUBLIC_CATALOG_OFFLINE",
    cacheProfile: "installed",
    routeUrls: ["/"],
    shellUrls: assets.filter((address) => new URL(address).pathname.startsWith("/assets/")),
    snapshotUrls: ["/__quorvi/catalog-snapshots/pan-del-barrio/manifest.json"],
    mediaUrls: ["/bread.jpg", "/milk.jpg", "/cheese.jpg"],
    requiredMediaUrls: ["/bread.jpg"],
    offlineMediaLimitBytes: 1_000_000,
  };
  void navigator.serviceWorker.ready.then(({ active }) => active?.postMessage(request, [port2]));
  return answer;
}

/**
 * Serves a store's own host: the files of its catalog, and otherwise the application. No other test has a store of this
 * name: its catalog would appear here, with whatever that test changes.
 */
async function serveStore(files: Record<string, string | Buffer>): Promise<{ url: string; server: Server }> {
  const answer = async ({ url = "/" }: IncomingMessage, response: ServerResponse) => {
    const file = files[url];
    if (file) return response.end(file);
    const answer = await fetch(new URL(url, inject("siteUrl")));
    response.writeHead(answer.status, passOnHeaders(answer));
    response.end(Buffer.from(await answer.arrayBuffer()));
  };
  // A failed request breaks the connection, so the browser sees an error instead of waiting for an
  // answer.
  const server = createServer((request, response) => void answer(request, response).catch(() => response.destroy()));
  onTestFinished(() => void server.close());
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  // Browsers lead names below localhost to the own machine, so the store is told by its host
  // without any DNS entry. Port 0 above lets the system pick a free one.
  return { url: `http://pan-del-barrio.quorvi.localhost:${port}`, server };
}
