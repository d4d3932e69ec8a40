import type { Browser, BrowserContext, BrowserContextOptions, Page } from "playwright-core";
import { test as base, expect, inject } from "vitest";
import { answerInvitations } from "./answeredInvitations";
import { leaveSession } from "./cloudSession";
import { launchBrowser } from "./launchBrowser";
import { watchPolicy } from "./policyWatch";
import type { Person } from "./signIn";

declare module "vitest" {
  interface ProvidedContext {
    /** The address of the site for all browser tests. */
    siteUrl: string;
    /** The folder with the site's files, for tests that serve them themselves. */
    siteFolder: string;
    backendUrl: string;
    /** The value of the browser's switch for disabled features. */
    disabledFeatures: string;
  }
}

interface DeviceOptions extends BrowserContextOptions {
  /** True for a device that still has to be asked whether to install Quorvi and to allow notices. */
  isNew?: boolean;
  /** True when the test tries what the site's policy forbids. On other devices, a violation makes the test fail. */
  breaksPolicy?: boolean;
}

export interface BrowserTools {
  browser: Browser;
  /** Opens a new device that shares no storage and no session with others. */
  openDevice(options?: DeviceOptions): Promise<BrowserContext>;
  /** The sign-in page on a new device. */
  page: Page;
  /** Opens the owner's store on a new device, where they are already signed in. */
  openTill(owner: Person, options?: DeviceOptions): Promise<Page>;
}

/**
 * The time limit for a click, for the start of the application, or for something that passes through the cloud. On a free
 * machine this takes a moment, but ten times as long and more beside other work.
 */
export const ONE_STEP = { timeout: 60_000 };

/** A small phone, as most people have at the counter. */
export const PHONE = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

/** A wide screen, where windows stand far from the page's edges. */
export const WIDE_SCREEN = { viewport: { width: 1_920, height: 1_080 } };

/** The function with which all browser tests are written: `test("…", async ({ page, openDevice }) => …)`. */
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
      // An offline worker would hide the page's requests from tests that want to hold them back.
      const defaults = { baseURL: inject("siteUrl"), locale: "es-CO", serviceWorkers: "block" } as const;
      // Without animations, since a script presses where a moving dialog was a moment before.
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
    await Promise.all(devices.map(closeDevice));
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
 * A page may still ask for something when its test is over. An answer that the test would have given can't be given any
 * more, which would count as a fault of the whole run.
 */
async function closeDevice(device: BrowserContext): Promise<void> {
  const leave = (place: BrowserContext | Page) => place.unrouteAll({ behavior: "ignoreErrors" }).catch(() => {});
  await Promise.all([device, ...device.pages()].map(leave));
  await device.close();
}

/**
 * Makes presses arrive with a pause between them, except for double clicks. The application ignores the second of two
 * quick presses in one place, and a script is that quick even when it presses a new button.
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

/** Saves screenshots of all pages when a test fails. */
async function photograph(devices: BrowserContext[], testName: string): Promise<void> {
  const name = testName.replace(/[^\p{L}\d]+/gu, "-").slice(0, 80);
  for (const [index, page] of devices.flatMap((device) => device.pages()).entries()) {
    const path = `node_modules/.failed-browser-tests/${name}-${index + 1}.png`;
    await page.screenshot({ path });
    console.log(`The screen at the failure: ${path}`);
  }
}
