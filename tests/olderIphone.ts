import type { BrowserContext } from "playwright-core";
import { inject } from "vitest";

/** Takes from a device's browser what iPhones with iOS 15 lack. They read no file with a pattern that looks behind. */
export async function becomeOlderIphone(device: BrowserContext): Promise<void> {
  await device.addInitScript(() => {
    for (const name of ["toReversed", "toSorted", "toSpliced", "with"]) Reflect.deleteProperty(Array.prototype, name);
    Reflect.deleteProperty(URL, "canParse");
  });
  await device.route(/\/assets\/.*\.js$/, async (route) => {
    // Only browsers know the hosts of stores.
    const { pathname } = new URL(route.request().url());
    const response = await route.fetch({ url: new URL(pathname, inject("siteUrl")).href });
    const code = await response.text();
    await route.fulfill({ response, body: code.replace(/\(\?<(?=[=!])/g, "(?<-") });
  });
}
