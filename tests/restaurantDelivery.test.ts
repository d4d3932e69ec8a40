/*
 * A restaurant's settings are written to the cloud and its menu is published from a till. A
 * guest's phone then places two delivery orders, one confirmed in the page and one through
 * WhatsApp. Finally the till's kitchen view has to show both, and the phone has to show the
 * progress that the kitchen reports.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { catchChats } from "./catchChats";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

/**
 * The status and its 50 minutes produce the preparation notice that the guest reads first.
 */
const restaurant = {
  enabled: true,
  location: { latitude: 4.65, longitude: -74.06, placeName: "La Brasa", address: "Calle 45 # 13-20, Bogotá" },
  deliveryPricing: { enabled: true },
  onlineOrdering: { status: "busy", busyPrepMinutes: 50 },
};

test("a guest orders at the price for their address, reads how far it is, and the kitchen has it at once", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("restaurant-delivery@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const store = { catalogEnabled: true, catalogWhatsapp: "3001234567", businessType: "restaurant", restaurant };
  // The settings are written before the till opens, so that it starts as a restaurant with its
  // catalog switched on and can publish.
  await cloud.write("stores", "la-esquina", store);
  const till = await openTill(owner);
  await publishCatalog(till);

  const phone = await openDevice({ ...PHONE, permissions: ["notifications"] });
  // Catching starts before the page exists, so no chat can be missed.
  const chats = await catchChats(phone);
  const page = await phone.newPage();
  await page.goto(getCatalogPath(owner));
  await page.getByText("La preparación estimada es de 50 minutos.").waitFor();
  await fillCart(page);
  const order = page.getByRole("dialog", { name: "Pedido" });
  await order.getByLabel("Dirección exacta / nomenclatura").fill("Calle 60 # 13-20");
  await order.getByRole("button", { name: "Ubicar esta dirección" }).tap();
  await order.getByText("Estimación preliminar").waitFor();
  const orderByWhatsApp = order.getByRole("button", { name: "Crear pedido por WhatsApp" });
  // An estimate isn't enough to order. The button stays disabled until the route and the final
  // price are confirmed.
  expect(await orderByWhatsApp.isDisabled()).toBe(true);
  await order.getByRole("button", { name: "Confirmar ruta y precio final" }).tap();
  await order.getByText("Tarifa firmada por Quorvi con ruta real.").waitFor();
  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  await order.getByRole("button", { name: "Confirmar pedido y pago" }).tap();
  await form.getByLabel("Nombre completo").fill("Luis Paz");
  await form.getByLabel("Telefono").fill("300 555 1234");
  await form.getByRole("button", { name: "Continuar al pago" }).tap();
  await payAtDoor(page);

  // The second order goes straight to the button: the address and its confirmed price are still
  // there from the first.
  await fillCart(page);
  await orderByWhatsApp.tap();
  await form.getByLabel("Nombre completo").fill("Ana Gil");
  await form.getByLabel("Telefono").fill("300 555 4321");
  await form.getByRole("button", { name: /enviar$/ }).tap();
  // The food costs 10,900, and 10,900 + 4,000 for the delivery make 14,900.
  await expect
    .poll(() => chats[0], ONE_STEP)
    .toMatch(/Entregar en: Calle 60 # 13-20 Hora: lo antes posible Domicilio: \$ 4.000 Total del pedido: \$ 14.900$/);

  await till.getByRole("button", { name: "Operación" }).first().click();
  await till.getByRole("radio", { name: /^Cocina/ }).click();
  // map returns an array of unknown length. The cast to a pair tells TypeScript that both locators
  // exist.
  const [paidAtDoor, talkedOver] = ["Luis Paz", "Ana Gil"].map((guest) => {
    return till.getByRole("article").filter({ hasText: guest });
  }) as [Locator, Locator];
  await talkedOver.getByText("Domicilio").waitFor();
  await paidAtDoor.getByText(/14\.900/).waitFor();
  await paidAtDoor.getByRole("button", { name: "Iniciar preparación" }).click();
  // The guest's own phone asks for the order's state, which the click in the kitchen has just
  // changed.
  await page.goto(`${getCatalogPath(owner)}?consultar_pedido=1`);
  await page.getByText("En preparación").first().waitFor();
});

/**
 * The order of the patterns matters: the first button adds a dish, and the second opens the order
 * with it.
 */
async function fillCart(page: Page): Promise<void> {
  for (const name of [/^Agregar/, /Pedido/]) await page.getByRole("button", { name }).first().tap();
}

/** A guest who wants to hear how it goes on. */
async function payAtDoor(page: Page): Promise<void> {
  const payment = page.getByRole("dialog", { name: "Confirmar pedido" });
  // Notices are allowed before the order is confirmed. The message after confirming shows that
  // they now belong to this order.
  await payment.getByRole("button", { name: "Permitir avisos de este pedido" }).tap();
  await payment.getByText("El permiso está listo. Se vinculará únicamente a este pedido.").waitFor();
  await payment.getByRole("radio", { name: "Al recibir" }).tap();
  // \s matches a no-break space between the sign and the amount as well as a plain one.
  await payment.getByRole("button", { name: /^Confirmar al recibir \$\s14\.900$/ }).tap();
  await payment.getByText("Te avisaremos cuando cambie el estado de este pedido.").waitFor();
  await payment.getByRole("button", { name: "Aceptar" }).tap();
}
