/*
 * Walks through a published store as a buyer on a phone and checks that the back button undoes one
 * step at a time. The store and its products are written to the cloud first and published from a
 * till, which is then closed. The helpers add known steps to the browser's history, and the test
 * goes back through exactly those. A shared product link is tried in a fresh tab first, and again
 * without a network once the phone has stored the catalog.
 */
import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { listenForCatalogPreparation, waitForCatalogPreparation } from "./catalogPreparation";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getStoreAddress } from "./storeAddress";

test("a buyer looks around in a store's catalog and comes back step by step, the next time also without a network", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("buyers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", {
    name: "Mercado El Faro",
    catalogEnabled: true,
    catalogAboutDescription: "<p>Somos del barrio desde 1998.</p>",
    catalogPolicies: { enabled: true, title: "Cambios", contentHtml: "<p>Cinco días, con la factura.</p>" },
    promotionCampaigns: [{ id: "fruta", percentage: 10, scope: "category", categoryId: "frutas-y-verduras" }],
  });
  // Two products share a name and differ in price, so the price alone tells which of them is open.
  for (const [id, price] of Object.entries({ "gorra-1": 20_000, "gorra-2": 35_000 })) {
    await cloud.write("inventory", id, { id, storeId: "la-esquina", name: "Gorra", price, stock: 4 });
  }
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  // The store has an address of its own, made from its name, and "/" is therefore its first page.
  const phone = await openDevice({ ...PHONE, baseURL: getStoreAddress("mercado-el-faro"), serviceWorkers: "allow" });
  await listenForCatalogPreparation(phone);
  const page = await phone.newPage();
  await page.goto("/");
  await page.getByRole("heading", { name: "Mercado El Faro" }).waitFor();
  const all = page.getByRole("heading", { name: "Todos los productos" });
  await all.waitFor();
  await expect.poll(() => listInstallationFaults(page)).toEqual([]);

  await walkToPhoto(page);
  // The helper took four steps: categories, category, product, photo. Going back from the photo
  // shows the product, then the category, then the categories, and the fourth step after the loop
  // returns to the full list.
  for (const place of ["Aguacate", "Frutas y verduras", "Categorías:"]) {
    await page.goBack();
    await page.getByRole("heading", { name: place }).first().waitFor();
  }
  await page.goBack();
  await all.waitFor();

  await page.getByRole("searchbox").fill("gorra");
  const caps = page.getByRole("link", { name: "Gorra" });
  await expect.poll(() => caps.count()).toBe(2);
  await page.getByRole("link", { name: "Políticas de garantía y devolución" }).click();
  await page.getByText("Cinco días, con la factura.").waitFor();
  await page.getByRole("button", { name: "Volver al catálogo" }).click();
  // The second of the two results is the one for 35,000.
  await caps.nth(1).click();
  const cap = page.getByRole("dialog", { name: "Gorra" });
  await cap.getByText("35.000").waitFor();
  const sharedLink = page.url();
  // After a reload the address is all that is left to go by, so it must name this very product and
  // not just one called "Gorra".
  await page.reload();
  await cap.getByText("35.000").waitFor();
  await cap.getByRole("button", { name: "Cerrar" }).click();
  await cap.waitFor({ state: "hidden" });
  await page.getByRole("button", { name: /Quiénes somos/ }).click();
  await page.getByText("Somos del barrio desde 1998.").waitFor();
  await page.goBack();
  await page.getByText("Somos del barrio desde 1998.").waitFor({ state: "hidden" });
  // The product and the description were both closed, and neither may leave its own path behind in
  // the address.
  expect(new URL(page.url()).pathname).toBe("/");

  await openSharedLink(phone, sharedLink);
  // The network may go once the catalog is stored. Cutting it earlier would leave the link below
  // with nothing to open.
  await waitForCatalogPreparation(page);
  await phone.setOffline(true);
  await page.goto(sharedLink);
  await cap.getByText("35.000").waitFor();
  // The link was opened directly, yet back must lead to the store's list, with no network to fetch
  // it from.
  await page.goBack();
  await all.waitFor();
});

/** Lists why the browser wouldn't offer to install the page, except that a test's device stores nothing permanently. */
async function listInstallationFaults(page: Page): Promise<string[]> {
  // The question goes to the browser over its own debugging protocol, which works in Chromium
  // alone.
  const browser = await page.context().newCDPSession(page);
  const { installabilityErrors } = await browser.send("Page.getInstallabilityErrors");
  return installabilityErrors.map(({ errorId }) => errorId).filter((fault) => fault !== "in-incognito");
}

/**
 * Must start on the store's first page and leaves the photo open in full screen. Each of its four
 * steps needs one "back", which the caller relies on, so a further step here needs another one
 * there.
 */
async function walkToPhoto(page: Page): Promise<void> {
  await page.getByRole("heading", { name: "Ofertas del día" }).waitFor();
  await page.getByRole("button", { name: "Ver Categorias" }).click();
  // The categories begin below the offers, which would fill a phone's screen by themselves.
  const categories = page.getByRole("heading", { name: "Categorías:" });
  // The press may scroll gradually, so the position is read until the heading has come into the
  // upper half of the screen.
  await expect.poll(async () => (await categories.boundingBox())?.y).toBeLessThan(PHONE.viewport.height / 2);
  await page.getByRole("button", { name: /Frutas y verduras/ }).click();
  await page.getByRole("link", { name: "Aguacate" }).click();
  await page
    .getByRole("dialog", { name: "Aguacate" })
    .getByRole("button", { name: /pantalla completa|Ampliar/i })
    .click();
  await page.getByRole("dialog", { name: "Imagen en pantalla completa" }).waitFor();
}

/** Opens a link from a chat: "back" leads from the product to its store, and from there to the chat. */
async function openSharedLink(device: BrowserContext, link: string): Promise<void> {
  const page = await device.newPage();
  // The blank page stands for the chat and gives the last "back" a place that can be recognised.
  await page.goto("about:blank");
  await page.goto(link);
  const cap = page.getByRole("dialog", { name: "Gorra" });
  await cap.getByText("35.000").waitFor();
  // Opening a link adds a single entry to the history, so the store has to put its own list below
  // the product. Without that, this step would already land on the blank page.
  await page.goBack();
  await cap.waitFor({ state: "hidden" });
  await page.getByRole("heading", { name: "Todos los productos" }).waitFor();
  await page.goBack();
  expect(page.url()).toBe("about:blank");
  await page.close();
}
