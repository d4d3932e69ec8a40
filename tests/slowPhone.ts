import type { Locator, Page } from "playwright-core";

/** Makes the page's processor as slow as that of a cheap phone. */
export async function slowDown(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: 6 });
}

/** Presses "back" while the page is still busy with the tap, and the browser doesn't know yet what it opens or closes. */
export async function tapAndGoBack(button: Locator, presses = 1): Promise<void> {
  await button.evaluate((element, count) => {
    const goBack = () => {
      for (let press = 0; press < count; press++) history.back();
    };
    element.addEventListener("click", goBack, { capture: true, once: true });
  }, presses);
  await button.tap();
}
