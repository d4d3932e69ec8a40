import type { BrowserContext, Page } from "playwright-core";
import { PUBLIC_CATALOG_READY } from "../src/core/runtime/workerMessages";

declare global {
  interface Window {
    preparedCatalog: Promise<{ totalMediaCount: number; cachedMediaCount: number }>;
  }
}

/**
 * Makes `window.preparedCatalog` resolve when the offline worker has stored the catalog on the device, which the page
 * doesn't show.
 */
export async function listenForCatalogPreparation(device: BrowserContext): Promise<void> {
  await device.addInitScript((readyMessage) => {
    window.preparedCatalog = new Promise((resolve) => {
      navigator.serviceWorker.addEventListener("message", ({ data }) => data.type === readyMessage && resolve(data));
    });
  }, PUBLIC_CATALOG_READY);
}

export const waitForCatalogPreparation = (page: Page) => page.evaluate(() => window.preparedCatalog);
