/*
 * Compares when the site's first page and an empty page first show content. The two take turns,
 * and each value comes from a new browser context with an empty cache. The time is the entry's
 * startTime, which the browser counts from the start of the navigation.
 */
import type { Browser } from "playwright-core";
import type { Figure } from "./figure";

const ROUNDS = 9;

export const firstPaint: Figure = {
  name: "First paint of the first page against an empty page",
  async measure({ browser, siteUrl }) {
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeFirstPaint(browser, siteUrl));
      times.baseline.push(await timeFirstPaint(browser, `${siteUrl}/bench/pages/empty.html`));
    }
    return times;
  },
};

/** Each time on a device that has never seen the page. */
async function timeFirstPaint(browser: Browser, url: string): Promise<number> {
  const device = await browser.newContext();
  const page = await device.newPage();
  await page.goto(url);
  const paint = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // goto returns after the load event, when the paint has usually happened already. buffered
        // hands such an earlier entry to the observer all the same.
        new PerformanceObserver((list) => {
          const entry = list.getEntriesByName("first-contentful-paint")[0];
          if (entry) resolve(entry.startTime);
        }).observe({ type: "paint", buffered: true });
      }),
  );
  await device.close();
  return paint;
}
