/*
 * Makes two figures for each address in the list: the time to the first paint and the compressed
 * size of what the page loads. Both compare with the same empty React page, and every measurement
 * runs in a new browser context from onNewDevice. Paint times vary, so they are taken in
 * alternating rounds, while the size is measured once.
 */
import { gzipSync } from "node:zlib";
import type { Browser, Page } from "playwright-core";
import type { Figure } from "./figure";

const ROUNDS = 9;
const BASELINE = "/bench/pages/emptyReact.html";

/** Addresses that people open on a device that has never seen Quorvi. */
const SCREENS = [
  { screen: "privacy page", address: "/privacidad" },
  { screen: "public catalog", address: "/catalogo/la-esquina" },
  { screen: "sign-in page", address: "/login" },
];

export const firstScreens: Figure[] = SCREENS.flatMap(({ screen, address }): Figure[] => [
  {
    name: `First paint of the ${screen} against an empty React page`,
    unit: "ms",
    async measure({ browser, siteUrl }) {
      const times = { ours: [] as number[], baseline: [] as number[] };
      for (let round = 0; round < ROUNDS; round++) {
        times.ours.push(await onNewDevice(browser, (page) => timeFirstPaint(page, siteUrl + address)));
        times.baseline.push(await onNewDevice(browser, (page) => timeFirstPaint(page, siteUrl + BASELINE)));
      }
      return times;
    },
  },
  {
    name: `Page, code and style of the ${screen}, compressed, against an empty React page`,
    unit: "KB",
    async measure({ browser, siteUrl }) {
      return {
        ours: [await onNewDevice(browser, (page) => weighTexts(page, siteUrl + address))],
        baseline: [await onNewDevice(browser, (page) => weighTexts(page, siteUrl + BASELINE))],
      };
    },
  },
]);

async function onNewDevice<Result>(browser: Browser, use: (page: Page) => Promise<Result>): Promise<Result> {
  // A service worker could answer requests itself or fetch files in the background, which would
  // change both the times and the sizes.
  const device = await browser.newContext({ serviceWorkers: "block" });
  const result = await use(await device.newPage());
  await device.close();
  return result;
}

export async function timeFirstPaint(page: Page, url: string): Promise<number> {
  await page.goto(url);
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => {
          const entry = list.getEntriesByName("first-contentful-paint")[0];
          if (entry) resolve(entry.startTime);
        }).observe({ type: "paint", buffered: true });
      }),
  );
}

async function weighTexts(page: Page, url: string): Promise<number> {
  const texts: Promise<Buffer>[] = [];
  // The listener has to be in place before goto, since it misses responses that have already
  // arrived.
  page.on("response", (response) => {
    const isText = ["document", "script", "stylesheet"].includes(response.request().resourceType());
    // Images, fonts and files from other origins do not count. The bodies are kept as promises
    // because nobody waits for a listener, and they are awaited together later.
    if (isText && response.url().startsWith(new URL(url).origin)) texts.push(response.body());
  });
  // networkidle waits until the network has been quiet for half a second, so scripts that other
  // scripts load are counted too.
  await page.goto(url, { waitUntil: "networkidle" });
  // body() returns the decoded content, so compressing it here makes the sizes independent of what
  // the server does. Each file is compressed by itself, and 30,720 bytes in total come out as 30
  // KB.
  const sizes = (await Promise.all(texts)).map((text) => gzipSync(text).length);
  return sizes.reduce((sum, size) => sum + size, 0) / 1024;
}
