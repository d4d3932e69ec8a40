import { type Browser, chromium } from "playwright-core";
import { inject } from "vitest";
import { findChromium } from "../scripts/chromium";

const SWITCH = "--disable-features=";
/**
 * Invisible pages behind the address bar. Each window would load them, which takes a quarter of a test's processor
 * time.
 */
const ADDRESS_BAR_PAGES = ["WebUIOmniboxPopup", "WebUIOmniboxAimPopup"];

/**
 * Returns the features that the browser disables in tests. Only the last of these switches counts, so it has to include
 * those that Playwright disables, which are read from a browser that Playwright has started.
 */
export async function listDisabledFeatures(): Promise<string> {
  const server = await chromium.launchServer({ executablePath: findChromium() });
  const own = server.process().spawnargs.find((argument) => argument.startsWith(SWITCH));
  await server.close();
  return [own?.slice(SWITCH.length), ...ADDRESS_BAR_PAGES].join(",");
}

/** Returns the switch for a browser that a test starts itself. */
export const leaveOutFeatures = () => SWITCH + inject("disabledFeatures");

export function launchBrowser(args: string[] = []): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium(), args: [leaveOutFeatures(), ...args] });
}
