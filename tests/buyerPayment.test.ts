import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("a buyer orders by transfer, at the door and through a gateway, and the store has each order once", async ({
  openTill,
  openDevice,
}) => {
  const owner = await createPublisher("buyer-payment@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { catalogEnabled: true, whatsapp: "3001234567" });
  const lamp = { id: "lampara", storeId: "la-esquina", name: "Lámpara de mesa", price: 80_000, stock: 4 };
  await cloud.write("inventory", "lampara", lamp);
  await cloud.connectCarriers();
  await cloud.sendCatalogOrders();
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const phone = await openDevice({ ...PHONE, permissions: ["clipboard-read", "clipboard-write"] });
  const page = await phone.newPage();
  await page.goto(getCatalogPath(owner));
  const payment = page.getByRole("dialog", { name: "Pago seguro" });
  const press = (name: string | RegExp) => payment.getByRole("button", { name }).tap();
  const choose = (name: string) => payment.getByRole("radio", { name }).tap();

  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  const goToPayment = async () => {
    await fillCart(page);
    await form.getByRole("button", { name: "Continuar al pago" }).tap();
  };
  const payAtGateway = async (answer: string) => {
    await choose("Wompi");
    await press(/^Pagar/);
    await page.getByRole("button", { name: answer }).tap();
  };

  await fillCart(page);
  const fillIn = async (data: Record<string, string>) => {
    for (const [label, value] of Object.entries(data)) await form.getByLabel(label).fill(value);
    await form.getByRole("button", { name: "Continuar al pago" }).tap();
  };
  await fillIn({ "Nombre completo": "Eva Ruiz", Telefono: "3001234567", "Direccion completa": "Calle 9 # 3-21" });
  // An address without a city isn't taken for an order that the buyer picks up: the missing data is asked for.
  await press("Corregir mis datos");
  await fillIn({ Ciudad: "Medellín", Departamento: "Antioquia" });
  // The store's form doesn't ask for the document number. Once given, it is used for all orders of this visit.
  await payment.getByRole("button", { name: "Completa tus datos para el envío" }).waitFor();
  await payment.getByLabel("Tu número de documento").fill("52418830");
  await payAtGateway("Rechazado");
  await payment.getByText("Pago no completado").waitFor();
  // The cart is kept, even after the phone has reloaded the page.
  await press("Elegir otro método");
  await page.reload();
  await form.getByRole("button", { name: "Continuar al pago" }).tap();
  await payment.getByText("Pagas por transferencia: Llave Bre-B").waitFor();
  await choose("Banco Andino");
  // The store has raised the price, and the buyer hasn't seen it yet.
  await cloud.write("inventory", "lampara", { price: 85_000 });
  await press(/^Crear orden/);
  await payment.getByText(/^El precio de tu pedido cambió/).waitFor();
  await payment.getByText("$ 85.000").waitFor();
  // The connection breaks after the order has arrived. If the buyer goes back to send it by chat instead, the order is
  // found.
  await page.route(/catalogCheckoutStart/, (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await press(/^Crear orden/);
  await payment.getByText(/^No sabemos si la tienda recibió tu pedido/).waitFor();
  await page.goBack();
  await page.goBack();
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  await page.getByRole("button", { name: "Crear pedido por WhatsApp" }).tap();
  await form.getByRole("button", { name: /enviar$/ }).tap();
  await payment.getByText(/^La tienda ya tenía este pedido/).waitFor();
  await page.reload();
  await payment.getByText("Orden creada").waitFor();
  await press("Copiar Total exacto");
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(/^\d{5,6}$/);
  // An order whose page was closed is found among the buyer's orders.
  const orders = page.getByRole("dialog", { name: "Estado de tu pedido" });
  const openOrder = async (state: RegExp) => {
    await press("Consultar");
    await orders.getByRole("button", { name: state }).tap();
  };
  await openOrder(/Esperando transferencia/);
  await orders.getByRole("button", { name: "Copiar Cuenta Ahorros" }).tap();
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(/^912\d+$/);
  await orders.getByRole("button", { name: "Volver" }).tap();

  await goToPayment();
  await choose("Contra entrega");
  await press(/^Confirmar contra entrega/);
  await payment.getByText("Pedido contra entrega creado").waitFor();
  await press("Aceptar");

  await goToPayment();
  await payAtGateway("Volver sin respuesta de la pasarela");
  await payment.getByText("Pago pendiente").waitFor();
  await press("Aceptar");
  // While the payment is pending, the same cart can't be ordered a second time.
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  await page.getByRole("button", { name: "Ver el pago" }).tap();
  await openOrder(/Pendiente de pago/);
  await orders.getByRole("button", { name: "Volver a la pasarela" }).tap();
  await page.getByRole("button", { name: "Pagado" }).tap();
  await payment.getByText("Pedido procesado").waitFor();
  await press("Aceptar");
  await page.getByRole("button", { name: "Ver carrito 0" }).waitFor();

  const sold = (await cloud.list("orders")).filter(({ items }) => JSON.stringify(items).includes(lamp.name));
  // An order that is paid on delivery waits in the till's inbox.
  const states = ["awaiting_manual_transfer", "paid_pending_confirmation"];
  expect(sold.map(({ paymentStatus }) => paymentStatus).sort()).toEqual(states);
  const [{ stock } = {}] = (await cloud.list("inventory")).filter(({ name }) => name === lamp.name);
  expect(stock).toBe(1);
});

/** Puts one lamp into the cart and continues to the payment. */
async function fillCart(page: Page): Promise<void> {
  await page.getByRole("searchbox").fill("lámpara");
  await page.getByRole("button", { name: "Agregar", exact: true }).first().tap();
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  await page
    .getByRole("dialog", { name: "Carrito del catálogo" })
    .getByRole("button", { name: /Pide en línea/ })
    .tap();
}
