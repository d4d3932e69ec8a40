import type { BrowserContext, Page } from "playwright-core";

/** The HTML of the whole page. An element that stays the same has the same key in both. */
export interface Markup {
  before: string;
  after: string;
}

/** Reads the page's HTML before and after the action. */
export async function readMarkup(page: Page, act: () => Promise<unknown>): Promise<Markup> {
  const before = await readPage(page);
  await act();
  return { before, after: await readPage(page) };
}

function readPage(page: Page): Promise<string> {
  return page.evaluate(() => {
    document.querySelector("[autofocus]")?.removeAttribute("autofocus");
    document.activeElement?.setAttribute("autofocus", "");
    for (const element of document.querySelectorAll("body *:not([key])")) {
      element.setAttribute("key", crypto.randomUUID());
    }
    return document.documentElement.outerHTML;
  });
}

export interface BareReact {
  page: Page;
  undo(): Promise<unknown>;
}

/**
 * Opens a page on which React draws the same elements, styles and icons without any of our components. This is the
 * least time that the action can take. Each press and each letter has the same result as on the real page.
 */
export async function openBareReact(device: BrowserContext, siteUrl: string, markup: Markup): Promise<BareReact> {
  const page = await device.newPage();
  await page.addInitScript((given) => {
    window.markup = given;
  }, markup);
  await page.goto(`${siteUrl}/bench/pages/bareReact.html`, { waitUntil: "networkidle" });
  return { page, undo: () => page.evaluate(() => window.showBefore()) };
}
