import { spawn } from "node:child_process";
import { once } from "node:events";
import { chromium, type Page } from "playwright-core";
import { onTestFinished } from "vitest";
import { findChromium } from "../scripts/chromium";
import { leaveOutFeatures } from "./launchBrowser";

export interface KillableBrowser {
  page: Page;
  /** As when the power goes: no process of it gets to finish anything. */
  kill(): Promise<void>;
}

/** A browser on a device that stays: what a folder holds of it is there again at the next start. */
export async function startKillableBrowser(folder: string): Promise<KillableBrowser> {
  const options = ["--headless=new", "--no-sandbox", "--no-first-run", "--remote-debugging-port=0", leaveOutFeatures()];
  // A group of its own, which can be killed with all the processes that it starts.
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
  // A test that fails leaves none running.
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
