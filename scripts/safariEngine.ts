import { pathToFileURL } from "node:url";
import { canInstall, findProgram, installPackages } from "./systemPrograms";

interface SafariEngine {
  /** Starts the browser and passes on what a test wants of it. */
  driver: string;
  /** A screen that nobody sees. */
  screen: string;
}

/** Returns WebKit, the engine of Safari and of all browsers on iPhones, if it is on this machine. */
export function findSafariEngine(): SafariEngine | undefined {
  const [driver, screen] = [findProgram("WebKitWebDriver"), findProgram("Xvfb")];
  return driver && screen ? { driver, screen } : undefined;
}

// Elsewhere than on Debian, what needs it is left out.
if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href && !findSafariEngine() && canInstall()) {
  installPackages("Safari's engine", ["webkit2gtk-driver", "xvfb"]);
}
