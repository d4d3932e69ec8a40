import type { BrowserContext, Route } from "playwright-core";
import { inject } from "vitest";

/**
 * Takes from a device's browser what iPhones with iOS 15 lack. They read no file with a pattern that looks behind, and no
 * height that follows the browser's bars.
 */
export async function becomeOlderIphone(device: BrowserContext): Promise<void> {
  await device.addInitScript(() => {
    for (const name of ["toReversed", "toSorted", "toSpliced", "with"]) Reflect.deleteProperty(Array.prototype, name);
    Reflect.deleteProperty(URL, "canParse");
    Reflect.deleteProperty(AbortSignal, "timeout");
  });
  // A device that is closed while it still loads needs no answer.
  await device.route(/\/assets\/.*\.(js|css)$/, (route) => answerOlderIphone(route).catch(() => {}));
}

async function answerOlderIphone(route: Route): Promise<void> {
  // Only browsers know the hosts of stores.
  const { pathname } = new URL(route.request().url());
  const response = await route.fetch({ url: new URL(pathname, inject("siteUrl")).href });
  const code = await response.text();
  const body = pathname.endsWith(".css")
    ? code.replace(/(\d)[dls]vh\b/g, "$1unknown")
    : code.replace(/\(\?<(?=[=!])/g, "(?<-");
  await route.fulfill({ response, body });
}
