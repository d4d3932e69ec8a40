import type { Page } from "playwright-core";
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { switchesOf } from "../backend/testing/switches";
import { answerInvitations } from "../tests/answeredInvitations";
import { signIn } from "../tests/signIn";
import type { BenchTools, Figure } from "./figure";
import { timeFirstPaint } from "./firstScreens";
import { SLOWDOWN } from "./timeInteraction";

const ROUNDS = 9;
const STORES = [
  { size: "the sample store", products: 0, sales: 0 },
  { size: "20,000 products and 5,000 sales", products: 20_000, sales: 5_000 },
];
/** The device as it is every morning: it has the files and the store's records, and somebody is still signed in. */
const COUNTER = { locale: "es-CO", serviceWorkers: "allow", viewport: { width: 1280, height: 800 } } as const;
const FIRST_PRODUCT = "[data-quorvi-pos-products] [aria-label^='Agregar ']";

export const tillStart: Figure[] = STORES.map((store) => ({ ...store, slowdown: 1 }))
  .concat(STORES.map((store) => ({ ...store, slowdown: SLOWDOWN })))
  .map(({ size, products, sales, slowdown }) => ({
    name: `From a reload to a till that can sell, with ${size}${slowdown > 1 ? `, on a processor ${slowdown} times slower` : ""}, against an empty React page`,
    unit: "ms",
    async measure(tools) {
      const page = await openWarmTill(tools, { products, sales });
      const devTools = await page.context().newCDPSession(page);
      await devTools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
      const times = { ours: [] as number[], baseline: [] as number[] };
      for (let round = 0; round < ROUNDS; round++) {
        times.ours.push(await timeTill(page, tools.siteUrl));
        times.baseline.push(await timeFirstPaint(page, `${tools.siteUrl}/bench/pages/emptyReact.html`));
      }
      await page.context().close();
      return times;
    },
  }));

async function timeTill(page: Page, siteUrl: string): Promise<number> {
  await page.goto(`${siteUrl}/login`, { waitUntil: "commit" });
  const isShown = (product: string) => document.querySelector(product) && performance.now();
  return Number(await (await page.waitForFunction(isShown, FIRST_PRODUCT)).jsonValue());
}

async function openWarmTill(tools: BenchTools, records: { products: number; sales: number }): Promise<Page> {
  const { browser, siteUrl, backendUrl, database } = tools;
  const owner = { name: "Ana Torres", email: `${crypto.randomUUID()}@quorvi.test` };
  await switchesOf({ url: backendUrl }).addSampleStore(owner);
  const device = await browser.newContext(COUNTER);
  await answerInvitations(device);
  const page = await device.newPage();
  await page.goto(`${siteUrl}/login`);
  await page.evaluate(() => navigator.serviceWorker.ready);
  await signIn(page, owner);
  const readUid = () => localStorage.getItem("quorvi:local-boot-last-uid:v1");
  const uid = String(await (await page.waitForFunction(readUid)).jsonValue());
  await page.goto("about:blank");
  await database.change((draft) => fillCloud(new PlainDocuments(draft, accountDataPath(uid)), records));
  await page.goto(`${siteUrl}/login`);
  await page.waitForFunction(holdsRecords, records, { timeout: 0, polling: 500 });
  return page;
}

function fillCloud(account: PlainDocuments, { products, sales }: { products: number; sales: number }): void {
  const [store] = account.list("stores");
  const stamp = { storeId: store?.[0], createdAt: new Date().toISOString(), updatedAt: new Date().toISOString() };
  const describe = (number: number) => ({ id: `product-${number}`, name: `Café de origen ${number}`, price: 18_500 });
  for (let number = 0; number < products; number++) {
    account.set("inventory", `product-${number}`, { ...stamp, ...describe(number), stock: 12 });
  }
  for (let number = 0; number < sales; number++) {
    const date = new Date(Date.now() - number * 600_000).toISOString();
    const items = [{ ...describe(number % 100), quantity: 1 }];
    const sale = { orderNumber: `QV-${number}`, paymentMethod: "Efectivo", total: 18_500, items };
    account.set("sales", `sale-${number}`, { ...stamp, ...sale, id: `sale-${number}`, date });
  }
}

/** Returns true when everything from the cloud is in the device's database. */
async function holdsRecords({ products, sales }: { products: number; sales: number }): Promise<boolean> {
  const opening = indexedDB.open("quorvi-local-first");
  await new Promise((resolve) => opening.addEventListener("success", resolve));
  const database = opening.result;
  const reading = database.transaction(["inventory", "sales"]);
  const counts = ["inventory", "sales"].map((name) => reading.objectStore(name).count());
  await new Promise((resolve) => reading.addEventListener("complete", resolve));
  database.close();
  const [heldProducts = 0, heldSales = 0] = counts.map(({ result }) => result);
  return heldProducts > products && heldSales >= sales;
}
