import type { BrowserContext, Page } from "playwright-core";

/** A whole page each, in which the same element has the same key. */
export interface Markup {
  before: string;
  after: string;
}

/** What the page shows before and after the act. */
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
 * The least that the act takes with these elements, styles and icons: React draws them with no component of ours. Each press
 * and each letter leaves there what it left on the page.
 */
export async function openBareReact(device: BrowserContext, siteUrl: string, markup: Markup): Promise<BareReact> {
  const page = await device.newPage();
  await page.addInitScript((given) => {
    window.markup = given;
  }, markup);
  await page.goto(`${siteUrl}/bench/pages/bareReact.html`, { waitUntil: "networkidle" });
  return { page, undo: () => page.evaluate(() => window.showBefore()) };
}
