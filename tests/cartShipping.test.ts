/*
 * Sells twice from one till: first with a quoted parcel up to its guide, then without a network
 * and with a price typed by hand. The cloud is given a delivered order beforehand, since the till
 * learns the store's usual carrier from its orders. The quote, the cart and the payment share one
 * sale, so the offer chosen in the dialog has to survive a reload and reach the order.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import type { OrderRecord } from "../src/sales/records/saleRecords";
import { ONE_STEP, test } from "./browserTest";
import { addToCart } from "./counterPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a parcel is quoted in the cart, and its order keeps the offer and gets its guide; without a network a typed price does", async ({
  openTill,
}) => {
  const owner = await createOwner("cart-shipping@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  await cloud.write("customers", "cliente-1", { email: "marta@correo.co" });
  // This order's carrier is the only one that the test gives the store a history with, which is
  // why it heads the expected list below.
  await cloud.write("orders", "earlier", {
    id: "earlier",
    storeId: "la-esquina",
    status: "delivered",
    date: "2026-03-05T15:00:00.000Z",
    shipping: { envios99: { provider: "99envios", quoteId: "1", carrierName: "TCC" } },
  });
  const page = await openTill(owner);
  // The usual carrier is known once the store's orders are on the device: then the menu counts those that wait.
  const orders = page.getByRole("complementary").getByRole("button", { name: /^Pedidos/ });
  await expect.poll(() => orders.getAttribute("aria-describedby"), ONE_STEP).not.toBeNull();
  await addToCart(page, "Café de origen 500 g", 3);
  await chooseMarta(page);

  const openQuote = () => page.getByRole("button", { name: "Cotiza Envio" }).click();
  await openQuote();
  await page.getByLabel("NO VOLVER A MOSTRAR").check();
  await page.getByRole("button", { name: "Aceptar" }).click();
  const quote = page.getByRole("dialog", { name: "Cotiza Envio 99Envios" });
  await quote.getByRole("checkbox", { name: "Envio contra entrega" }).check();
  await quote.getByRole("button", { name: "Cotizar" }).click();
  // The pattern fits both "Seleccionar" and "Seleccionada", so an offer still counts as one after
  // it has been chosen.
  const offers = quote.getByRole("listitem").filter({ has: page.getByRole("button", { name: /^Seleccion/ }) });
  const readCarriers = async () => {
    const texts = await offers.allTextContents();
    // The text of an offer runs together: three capital letters, the carrier's name, then
    // "Mensajeria". From "ABCNombreMensajeria" this takes "Nombre". A text of another form gives
    // undefined and fails the comparison.
    return texts.map((text) => /^[A-Z]{3}(.+)Mensajeria/.exec(text)?.[1]);
  };
  // The carrier that the store usually chooses comes first, followed by the others from the cheapest on.
  const inOrder = ["TCC", "Envia", "Interrapidisimo", "Coordinadora", "Servientrega"];
  await expect.poll(readCarriers, ONE_STEP).toEqual(inOrder);
  await quote.getByRole("button", { name: /^Seleccionar Envia/ }).click();

  // The offer has been selected but not yet added to the order. After the reload it must still be
  // marked as selected.
  await page.reload();
  await openQuote();
  const chosen = quote.getByRole("listitem").filter({ has: page.getByRole("button", { name: /^Seleccionada Envia/ }) });
  await chosen.getByRole("button", { name: "Sumar valor de envío" }).click();
  // The button changes its name once the price is added, so waiting for the new name makes sure of
  // that before the dialog is left.
  await chosen.getByRole("button", { name: "Quitar envio del pedido" }).waitFor();
  await quote.getByRole("button", { name: "Agregar" }).click();
  await page.getByTitle("Transportadora: Envia").waitFor();

  // Beside the carrier, the payment and its change, a phone still shows the whole price.
  const desk = page.viewportSize();
  await page.setViewportSize({ width: 390, height: 740 });
  // Paying in cash brings up the button for the change, which makes the row as crowded as it gets
  // in this test.
  await choosePayment(page, "Efectivo");
  await page.getByRole("button", { name: /devuelta/ }).waitFor();
  const price = page.getByLabel("Valor del envío");
  // A field whose content is wider than its visible part has a larger scrollWidth. A difference of
  // 0 means that no digit is cut off.
  expect(await price.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  // Cash on delivery has to be restored before the sale, because the order is expected to include
  // the shipping in what the courier collects.
  await choosePayment(page, "Contra entrega");
  // The size is null when the page has no fixed viewport, and then there is nothing to restore.
  if (desk) await page.setViewportSize(desk);

  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByRole("button", { name: "Generar guia" }).click();
  await page
    .getByRole("dialog", { name: "¿Deseas imprimir la guía?" })
    .getByRole("button", { name: "No ahora" })
    .click();
  const listOrders = () => cloud.list("orders") as Promise<Partial<OrderRecord>[]>;
  // The order written at the start has no customer name, so this finds the new one.
  const order = (await listOrders()).find(({ customerName }) => customerName === "Marta Rincón");
  expect(order).toMatchObject({
    shipping: {
      quoteSnapshot: { carrierName: "Envia", shippingChargeMode: "included_in_cod", baseDeclaredValue: 83_700 },
    },
  });

  await page.getByRole("complementary").getByRole("button", { name: "Ventas" }).click();
  await page.context().setOffline(true);
  await addToCart(page, "Café de origen 500 g", 1);
  await openQuote();
  // Without a network the quote can only report the failure. The sale then goes on with the
  // checkbox and the typed price, and has to empty the cart without an answer from the cloud.
  await quote.getByText("No pudimos conectar con 99Envios").waitFor();
  await quote.getByRole("button", { name: "Cerrar" }).click();
  await page.getByRole("checkbox", { name: "Envío" }).check();
  await page.getByPlaceholder("valor envío").fill("9000");
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
});

async function chooseMarta(page: Page): Promise<void> {
  await page.getByLabel("Cliente", { exact: true }).fill("Marta");
  await page.getByRole("option", { name: /Marta/ }).click();
}

/**
 * The button shows the current method as its name, so it is searched under both names that this
 * test uses. With another method selected it would not be found.
 */
async function choosePayment(page: Page, method: string): Promise<void> {
  await page
    .locator("footer")
    .getByRole("button", { name: /Contra entrega|Efectivo/ })
    .click();
  await page.getByRole("menuitemradio", { name: method }).click();
}
