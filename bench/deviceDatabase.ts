/*
 * Compares two ways of reading from the device's database, both run by functions that a bench page
 * puts on the window. The data is filled in once and outlasts the reloads, because a single page,
 * and so a single browser context, serves the whole run.
 */
import type { Figure } from "./figure";
import type {} from "./pages/deviceDatabase";

const ROUNDS = 15;

export const deviceDatabase: Figure = {
  name: "What the first screen reads, among 20,000 products and 50,000 sales, against bare IndexedDB with nothing else",
  unit: "ms",
  async measure({ browser, siteUrl }) {
    const page = await browser.newPage();
    const open = async () => {
      await page.goto(`${siteUrl}/bench/pages/deviceDatabase.html`);
      // The global comes from the page's own script, and calling it any earlier would fail.
      await page.waitForFunction(() => "deviceDatabase" in window);
    };
    await open();
    await page.evaluate(() => window.deviceDatabase.fill());

    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      // Each measurement has a page of its own, since opening the database is part of the waiting time.
      await open();
      times.ours.push(await page.evaluate(() => window.deviceDatabase.timeOurs()));
      await open();
      times.baseline.push(await page.evaluate(() => window.deviceDatabase.timeBare()));
    }
    await page.close();
    return times;
  },
};
