import { type Browser, chromium } from "playwright-core";
import { inject } from "vitest";
import { findChromium } from "../scripts/chromium";

const SWITCH = "--disable-features=";
/** Pages behind the address bar, which nobody sees here: each window loads them, at a quarter of a test's processor time. */
const ADDRESS_BAR_PAGES = ["WebUIOmniboxPopup", "WebUIOmniboxAimPopup"];

/**
 * What the browser leaves out in tests. It heeds the last of these switches alone, so what Playwright leaves out stands in it
 * too, read from a browser that Playwright starts.
 */
export async function listDisabledFeatures(): Promise<string> {
  const server = await chromium.launchServer({ executablePath: findChromium() });
  const own = server.process().spawnargs.find((argument) => argument.startsWith(SWITCH));
  await server.close();
  return [own?.slice(SWITCH.length), ...ADDRESS_BAR_PAGES].join(",");
}

/** For a browser that a test starts by itself. */
export const leaveOutFeatures = () => SWITCH + inject("disabledFeatures");

export function launchBrowser(args: string[] = []): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium(), args: [leaveOutFeatures(), ...args] });
}
