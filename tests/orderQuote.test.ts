import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a parcel's shipping is quoted, and added to what its buyer pays, on every device and on its sale", async ({
  openTill,
}) => {
  const owner = await createOwner("order-quote@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  const sold = {
    storeId: "la-esquina",
    paymentMethod: "Contra entrega",
    subtotal: 120_000,
    total: 120_000,
    date: "2026-03-05T15:00:00.000Z",
    customerName: "Marta Rincón",
    customerId: "lamp-buyer",
  };
  const lamp = { id: "lamp", name: "Lámpara de mesa", price: 120_000, quantity: 1 };
  await cloud.write("sales", "lamp-sold", {
    ...sold,
    id: "lamp-sold",
    orderId: "lamp",
    items: [{ ...lamp, costPrice: 70_000 }],
  });
  await cloud.write("orders", "lamp", {
    ...sold,
    id: "lamp",
    orderNumber: "QV-7",
    saleId: "lamp-sold",
    status: "pending_shipping",
    items: [lamp],
    shipping: { enabled: true, amount: 0, city: "MEDELLIN" },
    customerSnapshot: {
      id: "lamp-buyer",
      name: "Marta Rincón",
      phone: "3094417720",
      document: "52418830",
      address: "Carrera 70 # 44-12",
      city: "MEDELLIN",
      department: "ANTIOQUIA",
    },
  });
  const [till, office] = [await openTill(owner), await openTill(owner)];

  // Prices are requested before the list of cities has arrived, which contains the code of the buyer's city.
  let sendCities = () => {};
  const areCitiesAwaited = new Promise<void>((resolve) => {
    sendCities = resolve;
  });
  await till.context().route("**/municipios-dane.json", (request) => areCitiesAwaited.then(() => request.continue()));
  await openOrders(till);
  await openParcel(till);
  const panel = till.getByRole("dialog", { name: "Gestionar envío 99Envios" });
  await panel.getByRole("button", { name: "Cotizar envio" }).click();
  sendCities();
  await panel.getByRole("button", { name: /^Seleccionar TCC/ }).click();
  const tcc = panel.getByRole("listitem").filter({ hasText: "TCC" });
  await tcc.getByRole("button", { name: "Sumar valor de envío" }).click();
  const announced = await panel.getByText(/^Envío a cobrar: /).innerText();
  const newTotal = announced.match(/[\d.]+\d/g)?.at(-1) ?? "";
  await panel.getByRole("button", { name: "Guardar cotizacion" }).click();
  await till.getByText("Cotizacion 99Envios guardada en el pedido.").waitFor();
  await panel.getByRole("button", { name: "Cerrar" }).click();

  await openOrders(office);
  for (const device of [till, office]) await findOrder(device).getByText(`Total: $ ${newTotal}`).waitFor();
  const total = Number(newTotal.replace(/\D/g, ""));
  expect(total).toBeGreaterThan(140_000);
  expect(await cloud.list("sales")).toMatchObject([{ total, items: [{ costPrice: 70_000 }] }]);
  expect(await cloud.list("authorization_logs")).toMatchObject([{ type: "shipping_quote_99envios", orderId: "lamp" }]);

  await till.context().setOffline(true);
  await openParcel(till);
  await till.getByText("La funcion de envios no esta disponible sin conexion a internet.").waitFor();
});

const findOrder = (page: Page) => page.getByRole("article").filter({ hasText: "Marta Rincón" });

async function openOrders(page: Page): Promise<void> {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
}

async function openParcel(page: Page): Promise<void> {
  await findOrder(page).getByRole("button", { name: "Opciones del pedido" }).click();
  await page.getByRole("menuitem", { name: "Gestionar envío" }).click();
}
