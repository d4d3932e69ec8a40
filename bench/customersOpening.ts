/*
 * Times the customers page from the press that opens it to its first drawn row, with many
 * customers and with few. Each value comes from a new browser context, which loads the kit, closes
 * the page, picks the size and only then opens the page again. The two sizes take turns in every
 * round.
 */
import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import { openKit, PHONE, SLOWDOWN } from "./timeInteraction";

const ROUNDS = 5;

/** Measures the first visit after opening the application each time, since later ones use cached results. */
export const customersOpening: Figure = {
  name: `From the press to the list of 20,000 customers on a processor ${SLOWDOWN} times slower, against thirty`,
  unit: "ms",
  async measure(tools) {
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeFirstVisit(tools, "20.000"));
      times.baseline.push(await timeFirstVisit(tools, "Pocos"));
    }
    return times;
  },
};

async function timeFirstVisit({ browser, siteUrl }: BenchTools, size: string): Promise<number> {
  const device = await browser.newContext(PHONE);
  const page = await device.newPage();
  await openKit(page, siteUrl, "CustomersOfAStore");
  await page.getByRole("button", { name: "Cerrar la página" }).tap();
  await page.getByRole("radio", { name: size }).tap();
  const time = await timeOpening(page);
  await device.close();
  return time;
}

async function timeOpening(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  // The processor is slowed only now, so loading the kit and choosing the size still run at full
  // speed.
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
  return page.getByRole("button", { name: "Abrir la página" }).evaluate(async (button) => {
    const start = performance.now();
    (button as HTMLElement).click();
    while (!document.querySelector("[data-quorvi-customers-root] li")) await new Promise(requestAnimationFrame);
    // A row found during one frame's callbacks is painted after them, so the clock is read in the
    // following frame.
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
}
