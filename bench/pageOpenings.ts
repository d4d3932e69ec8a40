import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import { openLargeStore, openStore, PHONE, SLOWDOWN } from "./timeInteraction";

const ROUNDS = 5;
/** After this time, the device's records are loaded. */
const LOADING_MS = 8_000;

interface OpenedPage {
  name: string;
  button: string;
  /** The selector of an element that is there once people see what they came for. */
  shown: string;
}

const PAGES: OpenedPage[] = [
  { name: "the page of orders", button: "Pedidos", shown: "[data-quorvi-orders-root]" },
  {
    name: "what can be taken out of the finances",
    button: "Finanzas",
    shown: "section[aria-label='Ganancias disponibles']:not(:has([role=status]))",
  },
];

/** Measures the first visit after opening the application each time, since later ones use cached results. */
const timeOpening = (opened: OpenedPage): Figure => ({
  name: `From the press to ${opened.name} on a processor ${SLOWDOWN} times slower, with 50,000 sales, against none`,
  unit: "ms",
  async measure(tools) {
    const openDevice = async (open: (page: Page, tools: BenchTools) => Promise<unknown>) => {
      const page = await (await tools.browser.newContext(PHONE)).newPage();
      await open(page, tools);
      // Not measured, since this longer wait only happens the first time that somebody opens a store.
      await page.getByRole("button", { name: opened.button, exact: true }).click();
      await page.locator(opened.shown).waitFor({ timeout: 120_000 });
      return page;
    };
    const [full, empty] = [await openDevice(openLargeStore), await openDevice(openStore)];
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeFirstVisit(full, tools.siteUrl, opened));
      times.baseline.push(await timeFirstVisit(empty, tools.siteUrl, opened));
    }
    await Promise.all([full, empty].map((page) => page.context().close()));
    return times;
  },
});

export const pageOpenings: Figure[] = PAGES.map(timeOpening);

async function timeFirstVisit(page: Page, siteUrl: string, { button, shown }: OpenedPage): Promise<number> {
  await page.goto(`${siteUrl}/login`);
  const opener = page.getByRole("button", { name: button, exact: true });
  await opener.waitFor();
  await page.waitForTimeout(LOADING_MS);
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
  const time = await opener.evaluate(async (element, selector) => {
    const start = performance.now();
    (element as HTMLElement).click();
    // An element that exists when a frame begins is visible at its end.
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, shown);
  await devTools.detach();
  return time;
}
