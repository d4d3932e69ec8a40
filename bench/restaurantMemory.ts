import type { CDPSession, Page } from "playwright-core";
import { switchesOf } from "../backend/testing/switches";
import { answerInvitations } from "../tests/answeredInvitations";
import { signIn } from "../tests/signIn";
import type { BenchTools, Figure } from "./figure";
import type {} from "./pages/deviceDatabase";
import { fillOpenStore } from "./returningOwner";
import { PHONE } from "./timeInteraction";

/** A phone with 1 GB ends a page that takes more. */
const MOST_MB = 600;
const PAGES = [
  { button: "Tomar pedido", shown: "text=Pedido vacío" },
  { button: "Caja y resultados", shown: "section[aria-label='Utilidad disponible']:not(:has([role=status]))" },
];

export const restaurantMemory: Figure = {
  name: "The most memory of «Tomar pedido» and «Caja y resultados», with 135,000 orders, against what a small phone has",
  unit: "MB",
  async measure(tools) {
    const page = await openOldRestaurant(tools);
    const readMost = followMemory(await page.context().newCDPSession(page));
    for (const { button, shown } of PAGES) {
      await page.getByRole("button", { name: button, exact: true }).first().click();
      await page.locator(shown).first().waitFor({ timeout: 900_000 });
    }
    const most = await readMost();
    await page.context().close();
    return { ours: [most], baseline: [MOST_MB] };
  },
};

/** The restaurant has no network, and the cloud has none of its old orders. */
async function openOldRestaurant({ browser, siteUrl, backendUrl }: BenchTools): Promise<Page> {
  const owner = { name: "Ana Torres", email: `${crypto.randomUUID()}@quorvi.test` };
  await switchesOf({ url: backendUrl }).addSampleRestaurant(owner);
  const page = await (await browser.newContext(PHONE)).newPage();
  await answerInvitations(page);
  await page.goto(`${siteUrl}/login`);
  await signIn(page, owner);
  await page.getByRole("button", { name: "Tomar pedido", exact: true }).first().waitFor();
  await fillOpenStore(page, siteUrl, "fillRestaurant");
  await page.route(`${backendUrl}/**`, (request) => request.abort());
  await page.goto(`${siteUrl}/login`);
  return page;
}

const PAUSE_MS = 2_000;

/** Follows what the page's scripts keep in memory; what a phone could free at any time doesn't count. The returned function ends that, and gives the most that there was, in MB. */
function followMemory(devTools: CDPSession): () => Promise<number> {
  let isFollowed = true;
  const follow = async () => {
    let most = 0;
    while (isFollowed) {
      await devTools.send("HeapProfiler.collectGarbage");
      const { usedSize } = await devTools.send("Runtime.getHeapUsage");
      most = Math.max(most, usedSize / 1_000_000);
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
    return most;
  };
  const following = follow();
  // If the page ends before the reading, its own error is the one to read.
  following.catch(() => undefined);
  return () => {
    isFollowed = false;
    return following;
  };
}
