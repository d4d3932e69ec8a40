import { spawn } from "node:child_process";
import { once } from "node:events";
import { chromium, type Page } from "playwright-core";
import { onTestFinished } from "vitest";
import { findChromium } from "../scripts/chromium";
import { leaveOutFeatures } from "./launchBrowser";

export interface KillableBrowser {
  page: Page;
  /** Kills all processes of the browser at once, like a power cut. */
  kill(): Promise<void>;
}

/** Starts a browser whose data stays in the folder, so that it is there again at the next start. */
export async function startKillableBrowser(folder: string): Promise<KillableBrowser> {
  const options = ["--headless=new", "--no-sandbox", "--no-first-run", "--remote-debugging-port=0", leaveOutFeatures()];
  // Starts a process group, which can be killed as a whole.
  const browser = spawn(findChromium() ?? "", [...options, `--user-data-dir=${folder}`], {
    detached: true,
    stdio: ["ignore", "ignore", "pipe"],
  });
  const kill = async () => {
    if (browser.exitCode !== null || browser.signalCode !== null || !browser.pid) return;
    const ended = once(browser, "exit");
    process.kill(-browser.pid, "SIGKILL");
    await ended;
  };
  // Ends the browser when the test fails, too.
  onTestFinished(kill);
  const address = await readAddress(browser.stderr);
  const [device] = (await chromium.connectOverCDP(address)).contexts();
  if (!device) throw new Error("The browser didn't start");
  return { page: device.pages()[0] ?? (await device.newPage()), kill };
}

async function readAddress(output: AsyncIterable<Buffer>): Promise<string> {
  let text = "";
  for await (const chunk of output) {
    text += chunk.toString();
    const address = /ws:\/\/\S+/.exec(text)?.[0];
    if (address) return address;
  }
  throw new Error(`The browser gave no address:\n${text}`);
}
