import type { Page } from "playwright-core";
import { switchesOf } from "../backend/testing/switches";
import { signIn } from "../tests/signIn";
import type { BenchTools, Figure } from "./figure";
import type {} from "./pages/deviceDatabase";

const ROUNDS = 15;

export const returningOwner: Figure = {
  name: "From the address to the choice of profiles, with 20,000 products and 50,000 sales on the device, against none",
  unit: "ms",
  async measure(tools) {
    const [full, empty] = [await openLockedStore(tools, "full"), await openLockedStore(tools, "empty")];
    await fillOpenStore(full, tools.siteUrl);

    const times = { ours: [] as number[], baseline: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.ours.push(await timeStart(full, tools.siteUrl));
      times.baseline.push(await timeStart(empty, tools.siteUrl));
    }
    await Promise.all([full, empty].map((page) => page.context().close()));
    return times;
  },
};

/** Opens a page on a new device, where somebody has already signed in and locked the store. */
async function openLockedStore({ browser, siteUrl, backendUrl }: BenchTools, name: string): Promise<Page> {
  const device = await browser.newContext({ locale: "es-CO", serviceWorkers: "block" });
  const page = await device.newPage();
  const owner = { name: "Ana Torres", email: `${name}-device@quorvi.test` };
  await switchesOf({ url: backendUrl }).addSampleStore(owner);
  await page.goto(`${siteUrl}/login`);
  await signIn(page, owner);
  const storeId = await readOpenStoreId(page);
  await page.evaluate((storeId) => {
    localStorage.setItem(
      `velm-profile-locked-${localStorage.getItem("quorvi:local-boot-last-uid:v1")}-${storeId}`,
      "1",
    );
  }, storeId);
  return page;
}

/** Fills the open store with the records of many years. Afterwards, another page is open. */
export async function fillOpenStore(
  page: Page,
  siteUrl: string,
  fill: "fillStore" | "fillRestaurant" = "fillStore",
): Promise<void> {
  const storeId = await readOpenStoreId(page);
  await page.goto(`${siteUrl}/bench/pages/deviceDatabase.html`);
  await page.waitForFunction(() => "deviceDatabase" in window);
  await page.evaluate(([id, name]) => window.deviceDatabase[name](id), [storeId, fill] as const);
}

async function readOpenStoreId(page: Page): Promise<string> {
  const read = () => {
    const uid = localStorage.getItem("quorvi:local-boot-last-uid:v1");
    return uid && localStorage.getItem(`velm-active-store-${uid}`);
  };
  return String(await (await page.waitForFunction(read)).jsonValue());
}

async function timeStart(page: Page, siteUrl: string): Promise<number> {
  await page.goto(`${siteUrl}/login`, { waitUntil: "commit" });
  const isGateShown = () =>
    document.querySelector("h1")?.textContent === "¿Qué perfil vas a usar?" && performance.now();
  return Number(await (await page.waitForFunction(isGateShown)).jsonValue());
}
