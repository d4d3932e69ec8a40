/*
 * Visits online stores as a buyer, from the first link to the order's message. Tests with an owner
 * keep one order: write the store to the cloud, publish the catalog from a till, close the till,
 * and only then open the buyer's device. The others need no owner, since they use a kit page whose
 * address sets the design, the page and the number of products. Orders end as chats that
 * catchChats collects, and their text is compared. Many checks are polls, since addresses, titles
 * and scroll positions follow a moment after the action.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { designSampleStore } from "../src/store-design/testing/designStore";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { listenForCatalogPreparation, waitForCatalogPreparation } from "./catalogPreparation";
import { catchChats } from "./catchChats";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath, getStoreAddress } from "./storeAddress";

/** The address is updated a moment after typing. */
const SEARCHED = /\/productos\?.*_q=aceite$/;

test("a buyer goes through an online store by its links, keeps the cart, orders, and comes back without a network", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("online-store@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const premiumStoreConfig = { ...designSampleStore("standard") };
  // Written before the catalog is published, so that what gets published has the design and the
  // number for orders.
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, whatsapp: "3001234567", premiumStoreConfig });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice({ ...PHONE, serviceWorkers: "allow" });
  // This listener and the one for chats are set on the device before it has a page, so nothing the
  // first page does escapes them. The wait near the end relies on this one.
  await listenForCatalogPreparation(phone);
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  // The online store has the same path as the catalog, only below /tienda/.
  const address = getCatalogPath(owner).replace("/catalogo/", "/tienda/");
  // Counts full loads of the page. The first goto makes it 1, and it must still be 1 after all the
  // links, steps back and the order: moving within the store never reloads it.
  let loadings = 0;
  page.on("load", () => loadings++);
  await page.goto(`${address}/nosotros`);
  await page.getByRole("heading", { name: "Treinta años en la misma esquina" }).waitFor();
  expect(
    await page.locator("[data-premium-builder-public-page]").getAttribute("data-premium-builder-public-page"),
  ).toBe("about");
  await expect.poll(() => page.title(), ONE_STEP).toBe("Nosotros | La Esquina");

  // Scrolls down first, since the later check that the next page starts at 0 would otherwise prove
  // nothing.
  await page.getByText("Hay alguien al otro lado").scrollIntoViewIfNeeded();
  await page.getByRole("button", { name: "Páginas de la tienda" }).tap();
  await page.getByRole("dialog").getByRole("link", { name: "Productos" }).tap();
  await page.waitForURL(/\/productos$/);
  await expect.poll(() => page.evaluate(() => scrollY), ONE_STEP).toBe(0);
  await page.getByRole("searchbox").first().fill("aceite");
  await page.waitForURL(SEARCHED);
  await page.getByRole("link", { name: "Aceite de girasol 900 ml" }).first().tap();
  const product = page.getByRole("dialog", { name: "Aceite de girasol 900 ml" });
  await product.getByRole("button", { name: /^Agregar/ }).tap();
  // An opened product has its own place in the history, so going back closes it and leaves the
  // search as it was.
  await page.goBack();
  await product.waitFor({ state: "detached" });
  await followLink(page, "Contacto");
  await page.waitForURL(/\/contacto$/);
  // Returning from another page must bring back the address with the search, not just the list of
  // products.
  await page.goBack();
  await page.waitForURL(SEARCHED);

  await page.getByRole("button", { name: "Abrir carrito" }).tap();
  const cart = page.getByRole("dialog");
  await cart.getByText("Aceite de girasol 900 ml").waitFor();
  await cart.getByRole("button", { name: /^(Crear pedido por WhatsApp|Continuar pedido)$/ }).tap();
  const buyer = page.getByRole("dialog", { name: "Completa tus datos" });
  await buyer.getByLabel("Nombre completo").fill("Ana Gil");
  await buyer.getByLabel("WhatsApp").fill("300 555 1234");
  await buyer.getByRole("checkbox", { name: /^Acepto/ }).check();
  // Starts waiting before the tap and is awaited only after it. A wait that began later could miss
  // the request.
  const ordering = page.waitForRequest(/catalogPublicSubmitOrder/);
  await buyer.getByRole("button", { name: /enviar$/ }).tap();
  expect((await ordering).postDataJSON().data.source).toBe("premium_store_public");
  await expect.poll(() => chats.join(), ONE_STEP).toMatch(/^Pedido CAT-.* Aceite de girasol 900 ml/);
  await followLink(page, "Consulta tu pedido");
  await page.getByText("Consulta tu compra").waitFor();
  expect(loadings).toBe(1);

  // This goto loads the page anew, so it has to come after the count of loadings was checked.
  await page.goto(`${address}/por-encargo`);
  const form = page.locator("form");
  await form.getByRole("textbox", { name: "Nombre" }).fill("Eva Ruiz");
  await form.getByRole("textbox", { name: "Telefono" }).fill("3001112233");
  await form.getByRole("textbox", { name: "Mensaje" }).fill("Café para doce personas");
  await form.getByRole("checkbox", { name: /^Acepto/ }).check();
  await form.getByRole("button", { name: "Enviar datos" }).tap();
  await page.getByText("Recibimos tus datos").waitFor();

  // The network may go only when the worker has finished keeping the store; otherwise the visits
  // below would fail or pass by chance.
  await waitForCatalogPreparation(page);
  await phone.setOffline(true);
  await page.goto(address);
  await page.getByRole("heading", { name: "El mercado de la semana, a la vuelta de su casa" }).waitFor();
  await followLink(page, "Nosotros");
  // Following the link needs no new document, but the reload does: a page other than the first
  // must open without a network too.
  await page.reload();
  await page.getByRole("heading", { name: "Treinta años en la misma esquina" }).waitFor();
});

test("of two shirts with one name each has its page, and the order has the amount that its buyer reads", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("online-store-order@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // Both shirts have this name, so an address made from the name alone couldn't tell them apart.
  const name = "Camisa de algodón bordada a mano por las artesanas de Cartago";
  // One campaign takes five percent off for everybody, the other ten percent only with its code.
  // They don't add up: with the code, ten percent replaces the five.
  await cloud.write("stores", "la-esquina", {
    catalogEnabled: true,
    whatsapp: "3001234567",
    premiumStoreConfig: designSampleStore("modern-commerce"),
    promotionCampaigns: [
      { id: "semana", name: "Semana", percentage: 5 },
      { id: "barrio", name: "Barrio", percentage: 10, requiresCode: true, code: "BARRIO" },
    ],
  });
  await cloud.write("inventory", "camisa-1", { id: "camisa-1", storeId: "la-esquina", name, price: 30_000, stock: 5 });
  // Each size has a stock of 2, so the two units of L ordered below are all there are. The size's
  // price takes the place of the shirt's, and the print's 8,000 is added to it.
  await cloud.write("inventory", "camisa-2", {
    id: "camisa-2",
    storeId: "la-esquina",
    name,
    price: 40_000,
    stock: 5,
    variants: Object.entries({ M: 40_000, L: 44_000 }).map(([size, price]) => ({
      id: size,
      name: size,
      stock: 2,
      price,
    })),
    addons: [{ id: "estampado", name: "Estampado", price: 8_000 }],
    allowMultipleAddons: true,
  });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice(PHONE);
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  await page.goto(`${getCatalogPath(owner).replace("/catalogo/", "/tienda/")}/productos`);
  await page.getByRole("searchbox").first().fill("camisa");
  const shirts = page.locator("#premium-products").getByRole("link", { name });
  await expect.poll(() => shirts.count(), ONE_STEP).toBe(2);
  await shirts.first().scrollIntoViewIfNeeded();
  // Remembers how far the list was scrolled, since going back from the shirt must return to the
  // same spot.
  const place = await page.evaluate(() => scrollY);
  await shirts.first().tap();
  const shirt = page.locator("[data-premium-product-page]");
  // 30,000 less five percent is 28,500, without any code.
  await shirt.getByText("$ 28.500").first().waitFor();
  await expect.poll(() => page.title(), ONE_STEP).toBe(name);
  await page.goBack();
  await expect.poll(() => page.evaluate(() => scrollY), ONE_STEP).toBe(place);

  // Opens the second shirt by its link's address instead of a tap. A fresh load has only the
  // address to go by, so this shows that it leads to the right one of the two.
  await page.goto(await shirts.last().evaluate((link: HTMLAnchorElement) => link.href));
  await shirt.getByRole("button", { name: "Elegir variable" }).tap();
  await page.getByRole("dialog", { name: "Elegir variable" }).getByRole("button", { name: "L - $ 44.000" }).tap();
  await shirt.getByText("Estampado").tap();
  // (44,000 + 8,000) less five percent is 49,400: the discount covers the extra too. Two units
  // make the 98,800 expected in the cart.
  await shirt.getByText("$ 49.400").first().waitFor();
  await shirt.getByRole("button", { name: "Agregar al carrito" }).tap();
  await page.getByRole("button", { name: "Abrir carrito" }).tap();
  const cart = page.getByRole("dialog", { name: "Tu pedido" });
  await cart.getByRole("button", { name: "Agregar una unidad" }).tap();
  await cart.getByText("$ 98.800").waitFor();
  // Typed in small letters although the campaign has "BARRIO": the case of a code doesn't matter.
  await cart.getByLabel("Código de descuento").fill("barrio");
  await cart.getByRole("button", { name: "Aplicar" }).tap();
  // 2 × (44.000 + 8.000) less ten percent.
  await cart.getByText("$ 93.600").waitFor();
  await cart.getByRole("button", { name: "Crear pedido por WhatsApp" }).tap();
  const form = page.getByRole("dialog", { name: "Completa tus datos" });
  await form.getByLabel("Nombre completo").fill("Ana Gil");
  await form.getByLabel("WhatsApp").fill("300 555 1234");
  await form.getByRole("checkbox").check();
  await form.getByRole("button", { name: /enviar|continuar/i }).tap();
  // The message must name both the size and the extra, and end with the same total that the cart
  // showed.
  await expect.poll(() => chats.join(), ONE_STEP).toMatch(/\(L \| Estampado\).* Total del pedido: \$ 93.600$/);
});

test("a buyer narrows thousands of products down, looks at one and finds the list as it was", async ({
  openDevice,
}) => {
  const phone = await openDevice(PHONE);
  const page = await phone.newPage();
  await page.goto("/kit/index.html?tienda=modern-commerce&pagina=productos&productos=3000");
  const list = page.locator("#premium-products");
  await list.getByRole("button", { name: "Filtros" }).tap();
  const filters = page.getByRole("dialog", { name: "Filtros de productos" });
  // Typed key by key, as a buyer would, with the dot for thousands. The address below has the
  // plain number, 170000.
  await filters.getByLabel("Desde").pressSequentially("170.000");
  await filters.getByRole("button", { name: "Ver resultados" }).tap();
  await list.getByRole("button", { name: /^Ordenar colección/ }).tap();
  await page.getByRole("button", { name: "Menor precio" }).tap();
  const cheapest = list.getByRole("article").first();
  // Any price from 170.000 to 170.999 fits. It shows that the filter and the order work together,
  // since the cheapest of all the products would otherwise come first.
  await cheapest.getByText("$ 170.").waitFor();
  // The two lookaheads accept the parameters in either order.
  await page.waitForURL(/(?=.*_precio_min=170000)(?=.*_orden=price-asc)/);

  const address = page.url();
  const name = await cheapest.getByRole("link").innerText();
  await cheapest.getByRole("link").tap();
  await page.getByRole("heading", { name, level: 1 }).waitFor();
  await page.goBack();
  // Compares the whole address, so the filter and the order both have to survive the visit to the
  // product.
  await expect.poll(() => page.url(), ONE_STEP).toBe(address);
  await cheapest.getByRole("link", { name }).waitFor();
  // Removing the one filter must bring back all 3000 products.
  await list.getByTitle(/^Quitar Desde/).tap();
  await list.getByText("3000 producto(s) disponibles").waitFor();
});

test("a price of millions stays in one piece beside its button, also in large letters", async ({ openDevice }) => {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto("/kit/index.html?tienda=standard&pagina=productos&productos=8");
  // A larger root size enlarges everything measured in rem, as large letters in a browser's
  // settings do.
  await page.addStyleTag({ content: "html { font-size: 130% }" });
  await page.locator("#premium-products").getByRole("article").first().getByRole("link").tap();
  const buyBar = page.locator(".sticky", { has: page.getByRole("button", { name: "Agregar al carrito" }) });
  const lines = await buyBar.getByText("$").evaluate((price) => {
    // Puts a longer price in place of the sample's. The no-break space keeps the sign and the
    // number together, so a second line could only come from a lack of room.
    price.textContent = "$\u00a012.500.000";
    const text = document.createRange();
    text.selectNodeContents(price);
    // A range around the text has one rectangle for each line that the text takes, so 1 means that
    // it wasn't broken.
    return text.getClientRects().length;
  });
  expect(lines).toBe(1);
});

test("a search leads from any page to its results, and doesn't follow the buyer to the next one", async ({
  openDevice,
}) => {
  const page = await (await openDevice()).newPage();
  await page.goto("/kit/index.html?tienda=modern-commerce&pagina=nosotros");
  // Finds the field anew at each use, so it stands for the header's field of whichever page is
  // open.
  const field = page.getByRole("banner").getByRole("searchbox");
  await field.fill("arroz");
  await field.press("Enter");
  await page.waitForURL(/\/productos\?.*_q=arroz$/);
  expect(await field.inputValue()).toBe("arroz");
  await page.getByRole("banner").getByRole("link", { name: "Mercado Andino" }).click();
  // The field follows the address: empty on a page without a search, and filled again once the
  // buyer goes back to the results.
  await expect.poll(() => field.inputValue(), ONE_STEP).toBe("");
  await page.goBack();
  await expect.poll(() => field.inputValue(), ONE_STEP).toBe("arroz");
});

test("a store's own host opens its designed pages", async ({ openTill, openDevice }) => {
  const owner = await createPublisher("own-host@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The online store keeps the name that is allowed to try it out.
  const premiumStoreConfig = { ...designSampleStore("modern-commerce"), slug: "la-esquina" };
  await cloud.write("stores", "la-esquina", { name: "Mercado Andino", catalogEnabled: true, premiumStoreConfig });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  // The host is made from the name that the store was given above, "Mercado Andino".
  const phone = await openDevice({ ...PHONE, baseURL: getStoreAddress("mercado-andino") });
  const page = await phone.newPage();
  // Their code is lost on its way: the buyer can still try again.
  const code = /\/PremiumStorefrontPage-/;
  // Blocks the designed pages' code before the first visit, since it is requested while that page
  // loads.
  await page.route(code, (route) => route.abort());
  await page.goto("/");
  const retry = page.getByRole("button", { name: "Reintentar" });
  await retry.waitFor();
  // unroute has to get the same pattern that route got, hence the constant. The block must be gone
  // before the second try.
  await page.unroute(code);
  await retry.tap();
  const cover = page.getByRole("heading", { name: "Cosechado ayer, en su mesa hoy" });
  await cover.waitFor();
  await followLink(page, "Nosotros");
  await page.getByRole("heading", { name: "Sabemos quién sembró cada papa" }).waitFor();
  await page.goBack();
  await cover.waitFor();
});

test("a link of an online store that nobody has designed leads to what it names, below the bar at the top", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("undesigned-store@quorvi.test");
  // Without a builder the store has no designed pages, so its address shows the undesigned store.
  const premiumStoreConfig = { ...designSampleStore("standard"), builder: null };
  await (await openOwnerCloud(owner)).write("stores", "la-esquina", { catalogEnabled: true, premiumStoreConfig });
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const page = await (await openDevice(PHONE)).newPage();
  await page.goto(`${getCatalogPath(owner).replace("/catalogo/", "/tienda/")}#premium-products`);
  const bar = page.locator("[data-premium-pinned-bar]");
  // Gives no number until both boxes can be measured, so the poll goes on. The bar is pinned to
  // the top edge, so its height is where it ends: with a bar of 64 and products at 80, the gap is
  // 16.
  const readGap = async () => {
    const [barBox, products] = [await bar.boundingBox(), await page.locator("#premium-products").boundingBox()];
    return barBox && products && Math.round(products.y - barBox.height);
  };
  await expect.poll(readGap, ONE_STEP).toBe(16);
});

/**
 * Looks only in the footer, since menus can have links with the same names. tap works only on
 * devices with touch, so callers need a page of a phone.
 */
const followLink = (page: Page, name: string) => page.getByRole("contentinfo").getByRole("link", { name }).tap();
