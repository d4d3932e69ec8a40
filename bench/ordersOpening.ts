import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import { openLargeStore, openStore, PHONE, SLOWDOWN } from "./timeInteraction";

const ROUNDS = 5;
/** By then the device's records are read. */
const LOADING_MS = 8_000;

/** Each time the first visit since the application was opened: the next ones find what was worked out. */
export const ordersOpening: Figure = {
  name: `From the press to the page of orders on a processor ${SLOWDOWN} times slower, with 50,000 sales, against none`,
  unit: "ms",
  async measure(tools) {
    const [full, empty] = [await openDevice(tools, openLargeStore), await openDevice(tools, openStore)];
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeFirstVisit(full, tools.siteUrl));
      times.baseline.push(await timeFirstVisit(empty, tools.siteUrl));
    }
    await Promise.all([full, empty].map((page) => page.context().close()));
    return times;
  },
};

async function openDevice(tools: BenchTools, open: (page: Page, tools: BenchTools) => Promise<unknown>): Promise<Page> {
  const page = await (await tools.browser.newContext(PHONE)).newPage();
  await open(page, tools);
  await page.getByRole("button", { name: "Pedidos", exact: true }).waitFor();
  return page;
}

async function timeFirstVisit(page: Page, siteUrl: string): Promise<number> {
  await page.goto(`${siteUrl}/login`);
  const orders = page.getByRole("button", { name: "Pedidos", exact: true });
  await orders.waitFor();
  await page.waitForTimeout(LOADING_MS);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
  const time = await orders.evaluate(async (button) => {
    const start = performance.now();
    (button as HTMLElement).click();
    // What is there when a frame begins is to be seen at its end.
    while (!document.querySelector("[data-quorvi-orders-root]")) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
  await devTools.detach();
  return time;
}
