import type { Figure } from "./figure";
import type {} from "./pages/saleCommit";

const ROUNDS = 25;

const SHOPS = [
  { shop: "a store with 200 products", products: 200, sales: 0 },
  { shop: "20,000 products and 50,000 sales", products: 20_000, sales: 50_000 },
];

export const saleCommit: Figure[] = SHOPS.map(({ shop, products, sales }) => ({
  name: `Charging 20 lines in ${shop}, against a bare transaction with the same records`,
  unit: "ms",
  async measure({ browser, siteUrl }) {
    const device = await browser.newContext({ serviceWorkers: "block" });
    const page = await device.newPage();
    await page.goto(`${siteUrl}/bench/pages/saleCommit.html`);
    await page.waitForFunction(() => "saleCommit" in window);
    await page.evaluate((shop) => window.saleCommit.fill(shop.products, shop.sales), { products, sales });
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await page.evaluate(() => window.saleCommit.timeOurs()));
      times.baseline.push(await page.evaluate(() => window.saleCommit.timeBare()));
    }
    await device.close();
    return times;
  },
}));
