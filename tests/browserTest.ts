import type { Browser, BrowserContext, BrowserContextOptions, Page } from "playwright-core";
import { test as base, expect, inject } from "vitest";
import { answerInvitations } from "./answeredInvitations";
import { leaveSession } from "./cloudSession";
import { launchBrowser } from "./launchBrowser";
import { watchPolicy } from "./policyWatch";
import type { Person } from "./signIn";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the application is served for all browser tests. */
    siteUrl: string;
    /** Its files, for a test that serves them itself. */
    siteFolder: string;
    backendUrl: string;
    /** As the browser's switch for them takes it. */
    disabledFeatures: string;
  }
}

interface DeviceOptions extends BrowserContextOptions {
  /** Nobody has been asked yet whether to install Quorvi, nor whether it may send notices. */
  isNew?: boolean;
  /** Its pages try what the site's policy forbids. On any other device that is a fault. */
  breaksPolicy?: boolean;
}

export interface BrowserTools {
  browser: Browser;
  /** A device of its own: its storage and its session are shared with no other. */
  openDevice(options?: DeviceOptions): Promise<BrowserContext>;
  /** A page on a device of its own, at the sign-in page. */
  page: Page;
  /** The owner's store on a device of its own, where they signed in before. */
  openTill(owner: Person, options?: DeviceOptions): Promise<Page>;
}

/**
 * As long as a click may take, or what passes through the cloud: a moment on a free machine, and much longer beside all
 * other tests.
 */
export const ONE_STEP = { timeout: 20_000 };

/** A small one, as most people have at the counter. */
export const PHONE = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

/** The one way to write a browser test: `test("…", async ({ page, openDevice }) => …)`. */
export const test = base.extend<BrowserTools>({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      const browser = await launchBrowser();
      await use(browser);
      await browser.close();
    },
    { scope: "worker" },
  ],
  openDevice: async ({ browser, task }, use) => {
    const devices: BrowserContext[] = [];
    const violations: string[][] = [];
    await use(async ({ isNew = false, breaksPolicy = false, ...options } = {}) => {
      // An offline worker hides the page's requests from a test that wants to hold them back.
      const defaults = { baseURL: inject("siteUrl"), locale: "es-CO", serviceWorkers: "block" } as const;
      // A script taps where a rising window was a moment ago.
      const calm = { reducedMotion: "reduce" } as const;
      const device = await browser.newContext({ ...defaults, ...calm, ...options });
      device.setDefaultTimeout(ONE_STEP.timeout);
      if (!isNew) await answerInvitations(device);
      await device.addInitScript(pressLikePerson);
      devices.push(device);
      if (!breaksPolicy) violations.push(watchPolicy(device));
      return device;
    });
    if (task.result?.errors?.length) await photograph(devices, task.name);
    await Promise.all(devices.map((device) => device.close()));
    expect(violations.flat(), "against the site's policy (scripts/site/pagePolicy.ts)").toEqual([]);
  },
  page: async ({ openDevice }, use) => {
    const page = await (await openDevice()).newPage();
    await page.goto("/login");
    await use(page);
  },
  openTill: async ({ openDevice }, use) => {
    await use(async (owner, options) => {
      const device = await openDevice(options);
      await leaveSession(device, owner);
      const page = await device.newPage();
      await page.goto("/login");
      return page;
    });
  },
});

/**
 * Two quick taps in one place count as one where the first opened or closed something. A script is as quick at each new
 * button, as nobody is: here a press comes a while after the last one, unless it is the second of a double click.
 */
function pressLikePerson(): void {
  const A_WHILE_MS = 500;
  let waitedMs = 0;
  let hasMoved = false;
  const listen = (
    type: "pointermove" | "pointerdown" | "pointerup" | "click",
    listener: (event: PointerEvent) => void,
  ) => window.addEventListener(type, listener, { capture: true });
  const postpone = (event: PointerEvent) =>
    Object.defineProperty(event, "timeStamp", { value: event.timeStamp + waitedMs });
  listen("pointermove", () => {
    hasMoved = true;
  });
  listen("pointerdown", (press) => {
    if (hasMoved || press.pointerType === "touch") waitedMs += A_WHILE_MS;
    hasMoved = false;
    postpone(press);
  });
  listen("pointerup", postpone);
  listen("click", postpone);
}

/** What was on the screens when a test failed. */
async function photograph(devices: BrowserContext[], testName: string): Promise<void> {
  const name = testName.replace(/[^\p{L}\d]+/gu, "-").slice(0, 80);
  for (const [index, page] of devices.flatMap((device) => device.pages()).entries()) {
    const path = `node_modules/.failed-browser-tests/${name}-${index + 1}.png`;
    await page.screenshot({ path });
    console.log(`The screen at the failure: ${path}`);
  }
}
