import { spawnSync } from "node:child_process";
import { pathToFileURL } from "node:url";
import { canInstall, findProgram, installPackages, isExecutable } from "./systemPrograms";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome", "msedge"];
const USUAL_PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe",
];

/**
 * Returns the browser for the tests: the one that CHROMIUM_PATH names, otherwise the first that is found on this
 * machine.
 */
export function findChromium(): string | undefined {
  return process.env.CHROMIUM_PATH || (findProgram(...NAMES) ?? USUAL_PLACES.find(isExecutable));
}

/** Older ones never ask again for a file that they once couldn't have, so tests of a lost line fail there. */
const OLDEST_VERSION = 156;

function isTooOld(browser: string): boolean {
  const { stdout } = spawnSync(browser, ["--version"], { encoding: "utf8" });
  const version = Number(/\d+/.exec(stdout ?? "")?.[0]);
  return version < OLDEST_VERSION;
}

/** Installs Debian's package if we have the rights to. Elsewhere, the person has to decide. */
function installChromium(): void {
  if (!canInstall()) {
    console.error(
      `The tests need Chromium or Google Chrome ${OLDEST_VERSION} or later. Install one, or name it with CHROMIUM_PATH=/path/to/it.`,
    );
    process.exit(1);
  }
  installPackages("Chromium", ["chromium"]);
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href) {
  const browser = findChromium();
  if (!browser || isTooOld(browser)) installChromium();
}
