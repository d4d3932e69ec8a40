import type { BrowserContext, Page } from "playwright-core";
import { PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("three buyers get from a shared link to their parcel, however they pay, and know where it is when the line is lost", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("three-buyers@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, whatsapp: "3001234567" });
  const lamp = { id: "lampara", storeId: "la-esquina", name: "Lámpara de mesa", price: 80_000, stock: 3 };
  await cloud.write("inventory", "lampara", lamp);
  await cloud.connectCarriers();
  await cloud.sendCatalogOrders();
  const till = await openTill(owner);
  await publishCatalog(till);

  const link = `${getCatalogPath(owner)}?producto=lampara-de-mesa`;
  const begin = async (name: string, phone: string) =>
    fillCart(await openDevice({ ...PHONE, serviceWorkers: "allow" }), link, { name, phone });
  const [eva, luis, rosa] = await Promise.all([
    begin("Eva Ruiz", "3105551201"),
    begin("Luis Mora", "3105551202"),
    begin("Rosa Paz", "3105551203"),
  ]);

  const payByTransfer = async () => {
    await eva.choose("Banco Andino");
    await eva.press(/^Crear orden/);
    await eva.payment.getByText("Orden creada").waitFor();
    await eva.loseLine("Esperando transferencia", "Copiar Cuenta Ahorros");
  };
  const payAtGateway = async () => {
    const answer = (name: string) => luis.page.getByRole("button", { name }).tap();
    await luis.choose("Wompi");
    await luis.press(/^Pagar/);
    await answer("Rechazado");
    await luis.payment.getByText("Pago no completado").waitFor();
    await luis.press("Elegir otro método");
    await luis.goToPayment();
    await luis.choose("Wompi");
    await luis.press(/^Pagar/);
    await answer("Volver sin respuesta de la pasarela");
    await luis.payment.getByText("Pago pendiente").waitFor();
    await luis.loseLine("Pendiente de pago", "Volver a la pasarela");
    await luis.orders.getByRole("button", { name: "Volver a la pasarela" }).tap();
    await answer("Pagado");
    await luis.payment.getByText("Pedido procesado").waitFor();
    await luis.openOrder("Por confirmar");
  };
  const payAtDoor = async () => {
    await rosa.choose("Contra entrega");
    await rosa.press(/^Confirmar contra entrega/);
    await rosa.payment.getByText("Pedido contra entrega creado").waitFor();
    await rosa.loseLine("Por confirmar", "Actualizar");
  };
  await Promise.all([payByTransfer(), payAtGateway(), payAtDoor()]);

  await sendParcels(till);
  for (const { orders } of [eva, luis, rosa]) {
    await orders.getByRole("button", { name: "Actualizar", exact: true }).tap();
    await orders.getByText("Numero de guia").waitFor();
    await orders.getByText("En preparación").waitFor();
  }
});

/** Goes from the link to the payment, with "back" and a reload in between, which phones do by themselves. */
async function fillCart(device: BrowserContext, link: string, buyer: { name: string; phone: string }) {
  const page = await device.newPage();
  await page.goto(link);
  const lamp = page.getByRole("dialog", { name: "Lámpara de mesa" });
  await lamp.getByRole("button", { name: "Agregar al carrito" }).tap();
  await page.goBack();
  await lamp.waitFor({ state: "hidden" });
  await page.reload();
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  const cart = page.getByRole("dialog", { name: "Carrito del catálogo" });
  await cart.getByRole("button", { name: /Pide en línea/ }).tap();

  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  const payment = page.getByRole("dialog", { name: "Pago seguro" });
  const orders = page.getByRole("dialog", { name: "Estado de tu pedido" });
  const goToPayment = () => form.getByRole("button", { name: "Continuar al pago" }).tap();
  const press = (name: string | RegExp) => payment.getByRole("button", { name }).tap();
  const openOrder = async (state: string) => {
    await press("Consultar");
    await orders
      .getByRole("button", { name: /^Orden/ })
      .filter({ hasText: state })
      .tap();
  };
  const answers = { "Nombre completo": buyer.name, Telefono: buyer.phone, "Direccion completa": "Calle 9 # 3-21" };
  for (const [label, value] of Object.entries({ ...answers, Ciudad: "Medellín", Departamento: "Antioquia" })) {
    await form.getByLabel(label).fill(value);
  }
  await goToPayment();
  await payment.getByLabel("Tu número de documento").fill(buyer.phone);

  /**
   * Loses the connection before the buyer has looked at the order. Without it, the order shows this state and this
   * button.
   */
  const loseLine = async (state: string, button: string) => {
    await page.waitForFunction((known) => JSON.stringify(localStorage).includes(known), state);
    await device.setOffline(true);
    await page.reload();
    await payment.getByText("No sabemos cómo va tu pedido").waitFor();
    await openOrder(state);
    const oldNews = orders.getByText(/Ves lo último que supimos/);
    await oldNews.waitFor();
    await orders.getByRole("button", { name: button, exact: true }).waitFor();
    await device.setOffline(false);
    await oldNews.waitFor({ state: "hidden" });
  };
  return {
    page,
    payment,
    orders,
    goToPayment,
    choose: (method: string) => payment.getByRole("radio", { name: method }).tap(),
    press,
    openOrder,
    loseLine,
  };
}

/** Sends the parcels like the shop. Each order is processed in a different way. */
async function sendParcels(till: Page): Promise<void> {
  const openInbox = async () => {
    await till.getByRole("button", { name: "Ventas", exact: true }).click();
    await till.getByRole("button", { name: "Listas" }).click();
    await till.getByRole("menuitem", { name: "Pedidos por catálogo y formulario" }).click();
  };
  const answer = (dialog: string, name: string) =>
    till.getByRole("dialog", { name: dialog }).getByRole("button", { name }).click();
  const findRow = (name: string) => till.getByRole("dialog").getByRole("listitem").filter({ hasText: name });
  const takeGuide = async () => {
    await answer("Generar guia 99Envios", "Generar guia");
    await answer("¿Deseas imprimir la guía?", "No ahora");
  };
  await openInbox();
  await findRow("Eva Ruiz").getByRole("button", { name: "Confirmar pago" }).click();
  await takeGuide();

  await openInbox();
  await findRow("Rosa Paz").getByRole("button", { name: "Cargar a caja" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await takeGuide();

  const paid = till.getByRole("article").filter({ hasText: "Luis Mora" });
  await paid.getByRole("button", { name: "Confirmar pedido" }).click();
  await answer("Confirmar pedido pagado", "Confirmar pedido");
  await paid.getByRole("button", { name: "Generar guia" }).click();
  await answer("¿Desea poner alguna observación?", "Generar guía");
  await answer("¿Deseas imprimir la guía?", "No ahora");
}
