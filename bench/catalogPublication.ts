/*
 * Measures how long publishing a large catalog takes, how much it sends and how long it blocks the
 * page. The work runs in a benchmark page through `window.catalogPublication`, while `publish`
 * listens to the requests from outside. The first publication carries the whole catalog and serves
 * as the baseline for the later ones, which follow one changed price each.
 */
import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import type {} from "./pages/catalogPublication";

const MINUTE_MS = 60_000;
/**
 * About 16.7 ms, one frame at 60 per second.
 */
const FRAME_MS = 1_000 / 60;
const CHANGES = 3;

interface Publication {
  durationMs: number;
  sentKilobytes: number;
}

export const catalogPublication: Figure[] = [
  {
    name: "Publishing a catalog of 5,000 products with photos, against the minute that it may take",
    unit: "ms",
    async measure(tools) {
      const [first] = await publish(tools, 0);
      return { ours: [first.durationMs], baseline: [MINUTE_MS] };
    },
  },
  {
    name: "Publishing one changed price among 5,000 products, against publishing them all",
    unit: "ms",
    async measure(tools) {
      // Yields three values for the changes against a single one for the full publication.
      const [first, ...changes] = await publish(tools, CHANGES);
      return { ours: changes.map(({ durationMs }) => durationMs), baseline: [first.durationMs] };
    },
  },
  {
    name: "What is sent to publish one changed price among 5,000 products, against publishing them all",
    unit: "KB",
    async measure(tools) {
      const [first, ...changes] = await publish(tools, CHANGES);
      return { ours: changes.map(({ sentKilobytes }) => sentKilobytes), baseline: [first.sentKilobytes] };
    },
  },
  {
    name: "The longest that a page answers nobody while it publishes 5,000 products, against a frame",
    unit: "ms",
    async measure(tools) {
      const page = await openPublicationPage(tools);
      const ours = [await page.evaluate(() => window.catalogPublication.timeBusiestMoment())];
      await page.context().close();
      return { ours, baseline: [FRAME_MS] };
    },
  },
];

export async function openPublicationPage({ browser, siteUrl }: BenchTools): Promise<Page> {
  // Requests that a service worker answers or makes could escape the page's `requestfinished`
  // events, and so the count of what is sent. Whoever calls this closes the context.
  const device = await browser.newContext({ serviceWorkers: "block" });
  const page = await device.newPage();
  await page.goto(`${siteUrl}/bench/pages/catalogPublication.html`);
  // Waits until the page's script has set the object, which the next step calls.
  await page.waitForFunction(() => "catalogPublication" in window);
  await page.evaluate(() => window.catalogPublication.openStore());
  return page;
}

/** Measures the first publication, and another one after each change. */
async function publish(tools: BenchTools, changes: number): Promise<[Publication, ...Publication[]]> {
  const page = await openPublicationPage(tools);
  const sizes: Promise<number>[] = [];
  page.on("requestfinished", (request) => {
    // The browser gives the size of binary data only in this header.
    sizes.push(request.headerValue("Content-Length").then((length) => Number(length ?? 0)));
  });
  const measure = async (): Promise<Publication> => {
    // Empties the list in place, since the listener above keeps adding to this same array.
    // Otherwise the full publication would count again in each later one.
    sizes.length = 0;
    const durationMs = await page.evaluate(() => window.catalogPublication.publish());
    // The sizes arrive as promises, so they are awaited after the publication and outside its
    // measured duration.
    const sent = await Promise.all(sizes);
    // Counts 1,000 bytes to a kilobyte: requests of 2,000 and 500 bytes give 2.5. One without the
    // header adds 0.
    return { durationMs, sentKilobytes: sent.reduce((total, size) => total + size, 0) / 1_000 };
  };
  const first = await measure();
  const later: Publication[] = [];
  // The page stays the same throughout, so a later publication can build on what the earlier ones
  // left. With 0 changes, only the first is measured.
  while (later.length < changes) {
    await page.evaluate(() => window.catalogPublication.changePrice());
    later.push(await measure());
  }
  await page.context().close();
  return [first, ...later];
}
