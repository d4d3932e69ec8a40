/*
 * Times how long one more sale takes to change the finances, with many sales and with few. Both
 * pages are opened once and stay open, so every round starts from what the earlier ones have
 * added. openFinances loads and slows a page, and timeSale then presses the button and watches the
 * text.
 */
import type { Page } from "playwright-core";
import type { BenchTools, Figure } from "./figure";
import { openKit, PHONE, SLOWDOWN } from "./timeInteraction";

const ROUNDS = 15;

/** Measures a sale from another till, after which nothing else should be added up again. */
export const financesAfterSale: Figure = {
  name: `From another sale to its profit in the finances on a processor ${SLOWDOWN} times slower, after 50,000 against thirty`,
  unit: "ms",
  async measure(tools) {
    const [full, small] = [await openFinances(tools, "50.000"), await openFinances(tools, "Pocas")];
    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeSale(full));
      times.baseline.push(await timeSale(small));
    }
    await Promise.all([full, small].map((page) => page.context().close()));
    return times;
  },
};

async function openFinances({ browser, siteUrl }: BenchTools, size: string): Promise<Page> {
  const page = await (await browser.newContext(PHONE)).newPage();
  await openKit(page, siteUrl, "FinancesOfAStore");
  // Starting without sales makes the zero appear for certain. Its disappearance after the next
  // choice then proves that the chosen sales have been added up.
  await page.getByRole("radio", { name: "Ninguna" }).tap();
  const available = page.getByRole("region", { name: "Ganancias disponibles" });
  await available.getByText("$\u00a00").first().waitFor();
  await page.getByRole("radio", { name: size }).tap();
  await available.getByText("$\u00a00").first().waitFor({ state: "detached" });
  // Slowed only after the sales are in, so that preparing 50,000 of them stays quick.
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
  return page;
}

function timeSale(page: Page): Promise<number> {
  return page.getByRole("button", { name: "Entra otra venta" }).evaluate(async (button) => {
    const profit = document.querySelector("[data-quorvi-finance-root] section");
    const before = profit?.textContent;
    const start = performance.now();
    (button as HTMLElement).click();
    // The text is compared once per frame. The loop ends only when the section's text changes, so
    // each sale has to alter it.
    while (profit?.textContent === before) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
}
