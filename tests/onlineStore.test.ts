import type { Page } from "playwright-core";
import { expect } from "vitest";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { listenForCatalogPreparation, waitForCatalogPreparation } from "./catalogPreparation";
import { catchChats } from "./catchChats";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("a buyer goes through an online store by its links, keeps the cart, orders, and comes back without a network", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("online-store@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const premiumStoreConfig = { ...designSampleStore("standard") };
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, whatsapp: "3001234567", premiumStoreConfig });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice({ ...PHONE, serviceWorkers: "allow" });
  await listenForCatalogPreparation(phone);
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  const address = getCatalogPath(owner).replace("/catalogo/", "/tienda/");
  let loadings = 0;
  page.on("load", () => loadings++);
  await page.goto(`${address}/nosotros`);
  await page.getByRole("heading", { name: "Treinta años en la misma esquina" }).waitFor();
  expect(
    await page.locator("[data-premium-builder-public-page]").getAttribute("data-premium-builder-public-page"),
  ).toBe("about");
  await expect.poll(() => page.title(), ONE_STEP).toBe("Nosotros | La Esquina");

  await followLink(page, "Todos los productos");
  await page.waitForURL(/\/productos$/);
  await page.getByRole("searchbox").first().fill("aceite");
  await page.getByRole("link", { name: "Aceite de girasol 900 ml" }).first().tap();
  const product = page.getByRole("dialog", { name: "Aceite de girasol 900 ml" });
  await product.getByRole("button", { name: /^Agregar/ }).tap();
  await page.goBack();
  await product.waitFor({ state: "detached" });
  await followLink(page, "Contacto");
  await page.waitForURL(/\/contacto$/);
  await page.goBack();
  await page.waitForURL(/\/productos$/);
  expect(loadings).toBe(1);
  expect(chats).toEqual([]);

  await page.goto(`${address}/por-encargo`);
  const form = page.locator("form");
  await form.getByRole("textbox", { name: "Nombre" }).fill("Eva Ruiz");
  await form.getByRole("textbox", { name: "Telefono" }).fill("3001112233");
  await form.getByRole("textbox", { name: "Mensaje" }).fill("Café para doce personas");
  await form.getByRole("checkbox", { name: /^Acepto/ }).check();
  await form.getByRole("button", { name: "Enviar datos" }).tap();
  await page.getByText("Recibimos tus datos").waitFor();

  await waitForCatalogPreparation(page);
  await phone.setOffline(true);
  await page.goto(address);
  await page.getByRole("heading", { name: "El mercado de la semana, a la vuelta de su casa" }).waitFor();
  await followLink(page, "Nosotros");
  await page.reload();
  await page.getByRole("heading", { name: "Treinta años en la misma esquina" }).waitFor();
});

const followLink = (page: Page, name: string) => page.getByRole("contentinfo").getByRole("link", { name }).tap();
