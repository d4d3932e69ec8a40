import { spawnSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { pathToFileURL } from "node:url";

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
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const onPath = (process.env.PATH ?? "").split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, ...USUAL_PLACES].find(isExecutable);
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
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
  const isDebianRoot = process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  if (!isDebianRoot) {
    console.error(
      `The tests need Chromium or Google Chrome ${OLDEST_VERSION} or later. Install one, or name it with CHROMIUM_PATH=/path/to/it.`,
    );
    process.exit(1);
  }
  console.log("Installing Chromium for the tests…");
  const environment = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  for (const command of [["update"], ["install", "-y", "--no-install-recommends", "chromium"]]) {
    const { status, stdout, stderr } = spawnSync("apt-get", ["-q", ...command], { env: environment, encoding: "utf8" });
    if (status !== 0) {
      console.error(`apt-get ${command.join(" ")} failed:\n${stdout}${stderr}`);
      process.exit(1);
    }
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href) {
  const browser = findChromium();
  if (!browser || isTooOld(browser)) installChromium();
}
