import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import type {} from "./pages/queuedSales";

const SALES = 1000;
const SALES_IN_A_PASS = 20;
const FRAME_MS = 1_000 / 60;

export const queuedSales: Figure[] = [
  {
    name: "Sending 1,000 queued sales, 20 at a time, against the same writes with the bare SDK",
    unit: "ms",
    async measure(tools) {
      const page = await openPage(tools, SALES);
      const times = { ours: [] as number[], baseline: [] as number[] };
      for (let sent = 0; sent < SALES; sent += SALES_IN_A_PASS) {
        times.ours.push(await page.evaluate(() => window.queuedSales.timeOurs()));
        times.baseline.push(await page.evaluate(() => window.queuedSales.timeBare()));
      }
      await page.context().close();
      return times;
    },
  },
  {
    name: "The longest that a store of 50,000 sales answers nobody while it sends queued sales, against a frame",
    unit: "ms",
    async measure(tools) {
      const passes = 15;
      const page = await openPage(tools, passes * SALES_IN_A_PASS);
      const ours: number[] = [];
      while (ours.length < passes) ours.push(await page.evaluate(() => window.queuedSales.timeBusiestMoment()));
      await page.context().close();
      return { ours, baseline: [FRAME_MS] };
    },
  },
];

async function openPage({ browser, siteUrl }: BenchTools, saleCount: number): Promise<Page> {
  const device = await browser.newContext({ serviceWorkers: "block" });
  const page = await device.newPage();
  await page.goto(`${siteUrl}/bench/pages/queuedSales.html`);
  await page.waitForFunction(() => "queuedSales" in window);
  await page.evaluate((count) => window.queuedSales.fill(count), saleCount);
  return page;
}
