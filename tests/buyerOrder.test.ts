/*
 * Lets a buyer's order fail in two ways and checks that it still exists once. The first attempt
 * has no network, the second reaches the store but loses its answer, and the third, after a
 * reload, must find the order that is already there. Listeners on the phone collect order ids,
 * chats and statistics from before the page opens, and the checks read these lists at the end. A
 * second cart with the same shirts then meets the empty stock.
 */
import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { catchChats } from "./catchChats";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import type { Person } from "./signIn";
import { getCatalogPath } from "./storeAddress";

test("a buyer orders by WhatsApp, and the store has the order once though its answer got lost", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("whatsapp-orders@quorvi.test");
  // The shirt and the campaign have to be in the cloud before the till opens, because the till
  // publishes the catalog from there.
  await sellShirts(owner);
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice({ ...PHONE, userAgent: "Mozilla/5.0 (Linux; Android 14) Chrome/130 Mobile" });
  // Set up before the first page exists, so that no order can get past it.
  const orders = await losesFirstAnswer(phone);
  const chats = await catchChats(phone);
  const counted: string[] = [];
  phone.on("request", (request) => {
    if (/catalogAnalyticsRecordEvent/.test(request.url())) counted.push(request.postData() ?? "");
  });
  const page = await phone.newPage();
  await page.goto(getCatalogPath(owner));
  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  const order = () => form.getByRole("button", { name: /enviar$/ }).tap();

  await fillCart(page);
  await form.getByLabel("Nombre completo").fill("Ana Gil");
  await form.getByLabel("Telefono").fill("300 555 1234");
  // Statistics that are sent without a network are lost, so the test waits for them first.
  await expect.poll(() => counted.join(), ONE_STEP).toContain("checkout_started");
  // Without a network, saving the buyer's data already fails, and no order is sent. That is why
  // this attempt leaves no id in the list.
  await phone.setOffline(true);
  await order();
  await page.getByText("No se pudieron guardar tus datos. Revisa tu conexion e intenta de nuevo.").waitFor();
  await phone.setOffline(false);
  // This order does arrive and gets an id, but the phone never sees the answer, so the page can
  // only report a failure.
  await order();
  await page.getByText("No se pudo crear el pedido. Revisa tu conexion e intenta de nuevo.").waitFor();

  // The cart is still the same, so it is the same order, even when the buyer would now rather pay it online.
  await page.reload();
  // Leaves the form for the cart, where the buyer can choose the other way to pay.
  await page.goBack();
  await page.getByRole("button", { name: "Pide en línea" }).tap();
  await form.getByRole("button", { name: "Continuar al pago" }).tap();
  await page.getByText(/^La tienda ya tiene este pedido: CAT-/).waitFor();
  await page.getByRole("button", { name: "Abrir WhatsApp" }).tap();
  await page.getByText("WhatsApp", { exact: true }).waitFor();
  // Two answers with one id: the lost one and the repeated one. An answer without an id would have
  // added undefined, which isn't a string and fails here.
  expect(orders).toEqual([expect.any(String), orders[0]]);
  for (const step of ["add_to_cart", "order_submitted"]) expect(counted.join()).toContain(step);
  // Of all the attempts, only the last may have opened a chat.
  const [text, ...others] = chats;
  expect(others).toEqual([]);
  // Two shirts with the print cost 2 x (40.000 + 8.000) = 96.000. The code takes off 10 %, which
  // is 9.600, and leaves the 86.400 checked next.
  expect(text).toMatch(/^Pedido CAT-\d{6}-\w{4} .* 2 x Camisa \(M \| Estampado\) \$ 96.000 /);
  expect(text).toMatch(/Descuento Barrio \(BARRIO\): -\$ 9.600 Total del pedido: \$ 86.400$/);

  await page.goBack();
  await page.getByRole("button", { name: "Ver carrito 0" }).waitFor();

  // The catalog still shows the two shirts that have been sold meanwhile.
  await fillCart(page);
  await order();
  await page.getByText("Camisa está agotado.").waitFor();
  await page.getByRole("dialog", { name: "Carrito del catálogo" }).getByText("Ya no está disponible").waitFor();
});

async function sellShirts(owner: Person): Promise<void> {
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", {
    catalogEnabled: true,
    whatsapp: "3001234567",
    promotionCampaigns: [{ id: "barrio", name: "Barrio", percentage: 10, requiresCode: true, code: "BARRIO" }],
  });
  // The stock of 5 is the sum of both sizes, 2 + 3. The cart is filled without choosing a size and
  // the chat names M, so the limit that counts is 2.
  await cloud.write("inventory", "camisa", {
    id: "camisa",
    storeId: "la-esquina",
    name: "Camisa",
    price: 40_000,
    stock: 5,
    variants: Object.entries({ M: 2, L: 3 }).map(([name, stock]) => ({ id: name, name, stock, price: 40_000 })),
    addons: [{ id: "estampado", name: "Estampado", price: 8_000 }],
    allowMultipleAddons: true,
  });
}

/**
 * Breaks the connection after the first order has arrived. Returns the ids of the orders that the store has confirmed.
 */
async function losesFirstAnswer(phone: BrowserContext): Promise<string[]> {
  // The caller gets this array while it is still empty, and the route fills it later.
  const orders: string[] = [];
  await phone.route(/catalogPublicSubmitOrder/, async (route) => {
    // Sends the request on for real, so the store has the order before the answer is dropped.
    const response = await route.fetch();
    orders.push((await response.json()).result?.orderId);
    // The id is added before the length is read: the first answer makes it 1 and is cut off, and
    // later ones are passed on.
    return orders.length === 1 ? route.abort() : route.fulfill({ response });
  });
  return orders;
}

/** Puts two printed shirts into the cart, which is the whole stock of this size, and opens the form. */
async function fillCart(page: Page): Promise<void> {
  await page.getByRole("searchbox").fill("camisa");
  await page.getByRole("button", { name: "Agregar", exact: true }).first().tap();
  const shirt = page.getByRole("dialog", { name: "Camisa" });
  await shirt.getByText("Estampado").tap();
  await shirt.getByRole("button", { name: "Agregar al carrito" }).tap();
  await page.getByText("Camisa agregado al carrito").waitFor();
  await shirt.getByRole("button", { name: "Cerrar" }).tap();

  // Counts on a cart that was empty before, as it is at both calls.
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  const cart = page.getByRole("dialog", { name: "Carrito del catálogo" });
  const more = cart.getByRole("button", { name: "Agregar una unidad de Camisa" });
  await more.tap();
  await cart.getByText("2 x").waitFor();
  // Size M has two pieces and both are in the cart, so the button must not allow a third.
  expect(await more.isDisabled()).toBe(true);
  // The campaign's code is BARRIO, so this also needs a comparison that ignores case.
  await cart.getByLabel("Código de descuento").fill("barrio");
  await cart.getByRole("button", { name: "Aplicar" }).tap();
  await cart.getByText("Código aplicado: Barrio.").waitFor();
  await cart.getByRole("button", { name: "Crear pedido por WhatsApp" }).tap();
}
