import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { test as base, inject } from "vitest";
import { findChromium } from "../scripts/chromium";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the application is served for all browser tests. */
    siteUrl: string;
    backendUrl: string;
  }
}

interface BrowserTools {
  browser: Browser;
  /** A device of its own: its storage and its session are shared with no other. */
  openDevice(): Promise<BrowserContext>;
  /** A page on a device of its own, at the application's first address. */
  page: Page;
}

/** The one way to write a browser test: `test("…", async ({ page, openDevice }) => …)`. */
export const test = base.extend<BrowserTools>({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      const browser = await chromium.launch({ executablePath: findChromium() });
      await use(browser);
      await browser.close();
    },
    { scope: "file" },
  ],
  openDevice: async ({ browser, onTestFailed, task }, use) => {
    const devices: BrowserContext[] = [];
    onTestFailed(async () => {
      const pages = devices.flatMap((device) => device.pages());
      const folder = "node_modules/.failed-browser-tests";
      for (const [index, page] of pages.entries()) {
        await page.screenshot({ path: `${folder}/${task.id}-${index}.png` }).catch(() => undefined);
      }
    });
    await use(async () => {
      const device = await browser.newContext({ baseURL: inject("siteUrl"), locale: "es-CO" });
      device.setDefaultTimeout(10_000);
      devices.push(device);
      return device;
    });
    await Promise.all(devices.map((device) => device.close()));
  },
  page: async ({ openDevice }, use) => {
    const page = await (await openDevice()).newPage();
    await page.goto("/");
    await use(page);
  },
});
