/*
 * Publishes a store from a till, then walks through it on a phone, pressing the browser's back
 * after a panel, a choice or a page has been opened. The catalogue and the online store are
 * visited in one browser page, so the history that a step leaves behind is what the next one
 * starts from.
 */
import { expect } from "vitest";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { slowDown, tapAndGoBack } from "./slowPhone";
import { getCatalogPath } from "./storeAddress";

test("back closes what a buyer has opened last, in the magazine and in the online store, and keeps what they chose", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("buyers-back@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const premiumStoreConfig = { ...designSampleStore("modern-commerce") };
  const settings = { catalogEnabled: true, catalogDisplayStyle: "editorial", premiumStoreConfig };
  await cloud.write("stores", "la-esquina", settings);
  const shirt = { id: "camisa", storeId: "la-esquina", name: "Camisa", price: 40_000, stock: 5 };
  const variants = ["M", "L"].map((name) => ({ id: name, name, stock: 2, price: 40_000 }));
  await cloud.write("inventory", "camisa", { ...shirt, variants });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const page = await (await openDevice(PHONE)).newPage();
  // Puts a known entry beneath the catalogue, so that a single back at the end of this part can be
  // seen to leave the catalogue entirely.
  await page.goto("about:blank");
  await page.goto(getCatalogPath(owner));
  const clear = page.getByRole("button", { name: "Limpiar filtros" });
  await page.getByRole("button", { name: "Filtrar" }).tap();
  // Going back must not change how far the buyer has scrolled meanwhile.
  await page.mouse.wheel(0, 200);
  const readPlace = () => page.evaluate(() => scrollY);
  // The wheel call returns before the page has scrolled, so the position is polled first.
  // Otherwise the comparison after going back could start from 0.
  await expect.poll(readPlace).toBe(200);
  await page.goBack();
  await clear.waitFor({ state: "hidden" });
  expect(await readPlace()).toBe(200);
  await page.getByRole("button", { name: "Filtrar" }).tap();
  await page.getByRole("button", { name: "Disponibles" }).tap();
  await page.getByRole("button", { name: "Filtrar (1)" }).tap();
  await clear.waitFor({ state: "hidden" });
  // This time the panel was closed by its own button. Its mark must leave the history before the
  // next back, which would otherwise only use up the panel's entry and stay in the catalogue.
  await expect.poll(() => page.evaluate(() => history.state.quorviOverlay)).toBeUndefined();
  await page.goBack();
  expect(page.url()).toBe("about:blank");

  await page.goto(`${getCatalogPath(owner).replace("/catalogo/", "/tienda/")}/productos`);
  await page.getByRole("button", { name: "Filtros" }).tap();
  const filters = page.getByRole("dialog", { name: "Filtros de productos" });
  // The dot groups thousands, so 39.000 must reach the address as 39000. Nothing confirms the
  // price: back closes the panel straight after typing. The shirt costs 40,000 and therefore stays
  // in the list.
  await filters.getByLabel("Desde").pressSequentially("39.000");
  await page.goBack();
  await filters.waitFor({ state: "hidden" });
  await expect.poll(() => page.url(), ONE_STEP).toContain("precio_min=39000");

  await page.getByRole("link", { name: "Camisa" }).first().tap();
  const size = page.getByRole("button", { name: /^Elegir variable/ });
  const sizes = page.getByRole("dialog", { name: "Elegir variable" });
  await size.tap();
  await sizes.getByRole("button", { name: /^L/ }).tap();
  await size.getByText(/^L/).waitFor();
  await slowDown(page);
  await tapAndGoBack(size);
  await sizes.waitFor({ state: "hidden" });
  // The button still begins with L, so opening the sizes and going back at once has not changed
  // the earlier choice.
  await size.getByText(/^L/).tap();
  await tapAndGoBack(sizes.getByRole("button", { name: /^M/ }));
  // Here a size was chosen before back, so back belongs to the product page: it returns to the
  // list, whose address still holds the lowest price.
  await size.waitFor({ state: "hidden" });
  await page.waitForURL(/precio_min=39000/);

  await page.getByRole("button", { name: "Páginas de la tienda" }).tap();
  await page.getByRole("dialog").getByRole("link", { name: "Nosotros" }).tap();
  await page.waitForURL(/\/nosotros$/);
  await page.goBack();
  await page.waitForURL(/\/productos/);
  // Following a link out of the menu must not leave an entry for the menu. If one stayed, the next
  // back would still end on the products.
  await expect.poll(() => page.evaluate(() => history.state.quorviOverlay)).toBeUndefined();
  await page.goBack();
  await expect.poll(() => page.url()).not.toContain("/productos");
});
