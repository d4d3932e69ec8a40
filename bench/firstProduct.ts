/*
 * Measures when the first product photo becomes visible on a slowed phone. Each figure first
 * publishes a catalog from a page of its own, closes that page and then opens the resulting
 * address several times, taking turns with a baseline. The figures by catalog size go through an
 * HTTP/2 host and compare with a page that shows the same photo, while firstSection compares two
 * pages of the same shop straight from the site.
 */
import type { Page } from "playwright-core";
import { openPublicationPage } from "./catalogPublication";
import type { BenchTools, Figure } from "./figure";
import { hostSite } from "./hostedSite";
import { PHONE, SLOWDOWN } from "./timeInteraction";

const ROUNDS = 5;

/** The values that Chromium's developer tools use for a slow mobile connection. */
const SLOW_LINE = { offline: false, latency: 562.5, downloadThroughput: 180_000, uploadThroughput: 84_375 };

const timeFirstProduct = (productCount: number): Figure => ({
  name: `The first of ${productCount.toLocaleString("en")} products on a slow phone and line, against an empty page with its photo, both over HTTP/2`,
  unit: "ms",
  async measure(tools) {
    const shop = await openPublicationPage(tools);
    const { address, photo } = await shop.evaluate(async (count) => {
      const catalog = await window.catalogPublication.stockShelves(count);
      await window.catalogPublication.publish();
      return catalog;
    }, productCount);
    await shop.context().close();
    const times = { ours: [] as number[], baseline: [] as number[] };
    const site = await hostSite(tools.siteUrl);
    // The address is a path, and what is left of it without the prefix is the slug. It becomes the
    // first part of the host name.
    const store = site.getStoreUrl(address.replace("/catalogo/", ""));
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timePhoto(tools, `${store}/`));
      // The photo's address travels inside a query, so it is encoded to keep characters such as &
      // from ending it early.
      times.baseline.push(
        await timePhoto(tools, `${store}/bench/pages/emptyReact.html?photo=${encodeURIComponent(photo)}`),
      );
    }
    await site.close();
    return times;
  },
});

const firstSection: Figure = {
  name: "The first section of an online store on a slow phone and line, against the first product of its catalog",
  unit: "ms",
  async measure(tools) {
    const shop = await openPublicationPage(tools);
    const address = await shop.evaluate(async () => {
      const catalog = await window.catalogPublication.stockShelves(200);
      window.catalogPublication.designOnlineStore(catalog.photo);
      await window.catalogPublication.publish();
      return catalog.address;
    });
    await shop.context().close();
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      // Both pages of a shop share the slug and differ in the prefix, so /catalogo/x becomes
      // /tienda/x.
      times.ours.push(await timePhoto(tools, tools.siteUrl + address.replace("/catalogo/", "/tienda/")));
      times.baseline.push(await timePhoto(tools, tools.siteUrl + address));
    }
    return times;
  },
};

export const firstProducts: Figure[] = [...[200, 5_000].map(timeFirstProduct), firstSection];

/** Returns the time from opening the address to the first visible photo, on a phone that has never visited the site. */
async function timePhoto({ browser }: BenchTools, address: string): Promise<number> {
  const phone = await browser.newContext({ ...PHONE, ignoreHTTPSErrors: true });
  const page = await phone.newPage();
  // The limits have to be set before goto, or the document itself would arrive at full speed.
  await slowDown(page);
  // Waiting only for the commit lets the loop below run while the page is still loading. After a
  // wait for the load event, a photo that showed earlier would get too late a time.
  await page.goto(address, { waitUntil: "commit" });
  const time = await page.evaluate(async () => {
    for (;;) {
      const photo = [...document.images].find(({ src, complete }) => src.includes("inventoryMedia") && complete);
      // Without a photo the defaults give a top equal to innerHeight and a height of 0, so the
      // check fails and the loop tries again in the next frame.
      const { top = innerHeight, height = 0 } = photo?.getBoundingClientRect() ?? {};
      // performance.now() counts from the start of the navigation, so it is already the duration.
      if (height > 0 && top < innerHeight) return performance.now();
      await new Promise(requestAnimationFrame);
    }
  });
  await phone.close();
  return time;
}

async function slowDown(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Network.enable");
  // The protocol takes milliseconds for the latency and bytes per second for the throughput, so
  // 180,000 is 1.44 megabits per second.
  await devTools.send("Network.emulateNetworkConditions", SLOW_LINE);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
}
