import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openKit } from "./kitPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("somebody on the phone with a customer sends a receipt into the chat, and finds an order by a scrap of the name after it was cancelled", async ({
  openTill,
}) => {
  const owner = await createOwner("orders@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const order = {
    storeId: "la-esquina",
    status: "pending_shipping",
    paymentMethod: "Contra entrega",
    total: 93_000,
    date: "2026-03-05T15:00:00.000Z",
    items: [{ name: "Desayuno sorpresa", price: 93_000, quantity: 1 }],
  };
  await cloud.write("orders", "waiting", {
    ...order,
    id: "waiting",
    customerName: "Martín Gómez",
    customerPhone: "300 123 4567",
  });
  const cancellation = { status: "canceled", cancellationReason: "Se mudó de ciudad" };
  await cloud.write("orders", "gone", { ...order, ...cancellation, id: "gone", customerName: "José Peñaranda" });

  const page = await openTill(owner, { permissions: ["clipboard-read", "clipboard-write"] });
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  const waiting = page.getByRole("article").filter({ hasText: "Martín Gómez" });
  await waiting.getByRole("button", { name: "Opciones del pedido" }).click();
  await page.getByRole("menuitem", { name: "Enviar comprobante de compra" }).click();
  await page.getByText("Lista para enviar a Martín Gómez.").waitFor();
  const copied = await page.evaluate(async () => (await navigator.clipboard.read()).map(({ types }) => types));
  expect(copied).toEqual([["image/png"]]);
  const chatLink = "https://wa.me/573001234567";
  await page.context().route(chatLink, (request) => request.fulfill({ body: "chat" }));
  const chat = page.context().waitForEvent("page");
  await page.getByRole("button", { name: "Enviar comprobante por WhatsApp al cliente" }).click();
  await (await chat).waitForURL(chatLink);

  await page.getByRole("button", { name: "Todos los pedidos" }).click();
  const all = page.getByRole("dialog", { name: "Todos los pedidos" });
  await all.getByRole("button", { name: "Anulados" }).click();
  await all.getByLabel("Buscar pedidos").fill("penar");
  await all.getByRole("button", { name: "José Peñaranda" }).waitFor();
  await all.getByRole("button", { name: "Anulado", exact: true }).click();
  await page.getByRole("dialog", { name: "Auditoría de anulación" }).getByText("Se mudó de ciudad").waitFor();
});

test("whoever reads among all orders keeps their place while sales come in", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ viewport: { width: 1440, height: 900 } }), "OrdersOfAStore");
  await page.getByRole("button", { name: "Todos los pedidos" }).click();
  const all = page.getByRole("dialog", { name: "Todos los pedidos" });
  const card = all.getByRole("listitem").filter({ hasText: "QV-12" }).first();
  await all.getByRole("listitem").last().scrollIntoViewIfNeeded();
  await card.scrollIntoViewIfNeeded();
  // The list hears of a scroll in the next frame.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));
  const readPlace = () => card.evaluate((element) => element.getBoundingClientRect());
  const place = await readPlace();

  const sell = page.getByRole("button", { name: "Entra una venta", includeHidden: true });
  for (let sales = 1; sales <= 5; sales++) {
    // Turns off scroll anchoring, which not every browser has.
    if (sales === 3) await page.addStyleTag({ content: "* { overflow-anchor: none }" });
    const count = Number(await card.getAttribute("aria-setsize"));
    await sell.dispatchEvent("click");
    await expect.poll(() => card.getAttribute("aria-setsize")).toBe(String(count + 1));
    const { left, top } = await readPlace();
    expect(left).toBe(place.left);
    expect(top).toBeCloseTo(place.top, 0);
  }
  await all.getByLabel("Buscar pedidos").scrollIntoViewIfNeeded();
  await all.getByText("QV-N28").waitFor();
  await sell.dispatchEvent("click");
  await all.getByText("QV-N29").waitFor();
});

test("an order is sold on one device and handed over on another, and one that was cancelled without a network gives its stock back on both", async ({
  openTill,
}) => {
  const owner = await createOwner("order-road@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("customers", "cliente-1", { email: "marta@correo.co" });
  const water = (await cloud.list("inventory")).find(({ name }) => name === "Agua 600 ml");
  // The order's three bottles are already subtracted from the stock, of which 48 are left.
  await cloud.write("orders", "regretted", {
    id: "regretted",
    storeId: "la-esquina",
    orderNumber: "QV-9",
    customerName: "Martín Gómez",
    total: 6_600,
    status: "pending_delivery",
    paymentMethod: "Contra entrega",
    paymentStatus: "pending_delivery",
    date: "2026-03-05T15:00:00.000Z",
    inventoryDispatch: { policyVersion: 1, stockApplied: true },
    items: [{ id: String(water?.id), productId: String(water?.id), name: "Agua 600 ml", price: 2_200, quantity: 3 }],
  });
  const [till, office] = [await openTill(owner), await openTill(owner)];

  await till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).dblclick();
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByText("Marta Rincón").click();
  await till.getByRole("button", { name: /^Pago/ }).click();
  await till.getByRole("menuitemradio", { name: "Contra entrega" }).click();
  await till.getByPlaceholder("valor envío").fill("5000");
  await till.getByRole("button", { name: "Procesar" }).click();

  await openOrders(office);
  await office.getByRole("button", { name: "Enviado a entrega" }).click();
  await office.getByText(/^Pedido enviado\./).waitFor();
  await openOrders(till, /contra entrega/);
  const sold = till.getByRole("article").filter({ hasText: "Marta Rincón" });
  await sold.getByRole("button", { name: "Completar entrega" }).click();
  await till.getByRole("button", { name: "Sí, confirmar" }).click();
  await till.getByText(/^Pedido QV-\S+ completado$/).waitFor();
  // On a busy machine, the list follows a moment after the notice.
  await sold.waitFor({ state: "detached" });

  await till.context().setOffline(true);
  await till.getByRole("button", { name: "Anular pedido" }).click();
  await till.getByLabel("Justificación obligatoria").fill("Se mudó de ciudad");
  await till.getByRole("button", { name: "Anular", exact: true }).click();
  await till.getByText("Pedido anulado localmente. Pendiente de sincronizar.").waitFor();
  await till.context().setOffline(false);

  await openOrders(office, /contra entrega/);
  await office.getByText("No hay pedidos contra entrega pendientes.").waitFor();
  for (const device of [till, office]) {
    await device.getByRole("button", { name: "Ventas", exact: true }).click();
    await device.getByLabel("Buscar producto").fill("Agua 600 ml");
    await expect.poll(() => device.getByText(/^Stock: /).innerText(), ONE_STEP).toBe("Stock: 49");
  }
  const sales = await cloud.list("sales");
  expect(sales).toMatchObject([{ total: 9_400, paymentMethod: "Contra entrega", customerName: "Marta Rincón" }]);
});

test("a buyer's transfer that the owner confirms is sold once on every device, and takes no stock again", async ({
  openTill,
}) => {
  const owner = await createOwner("buyer-transfer@quorvi.test");
  const office = await openTill(owner);
  const till = await openTill(owner);
  const sold = await findOrder(office, "velandia");
  await sold.getByText("Pendiente contabilizar").waitFor();

  const order = await findOrder(till, "velandia");
  await order.getByRole("button", { name: "Opciones del pedido" }).click();
  await till.getByRole("menuitem", { name: "Confirmar pago" }).click();
  const question = till.getByRole("dialog", { name: "Confirmar transferencia" });
  await question.getByRole("button", { name: "Confirmar pago" }).click();
  await till.getByText("Transferencia confirmada.").waitFor();
  await order.getByText("Contabilizado", { exact: true }).waitFor();

  await sold.getByText("Contabilizado", { exact: true }).waitFor();
  await office.getByRole("status").getByText("1 pedido").waitFor();
  await office.getByRole("button", { name: "Cerrar" }).click();
  await office.getByRole("button", { name: "Ventas", exact: true }).click();
  await office.getByLabel("Buscar producto").fill("Detergente en polvo");
  // Of thirteen units, one had been reserved for the buyer.
  await office.getByText("Stock: 12").waitFor();
  await office.getByLabel("Cliente", { exact: true }).fill("Velandia");
  await office.getByText("Patricia Velandia").waitFor();
  const cloud = await openOwnerCloud(owner);
  expect(await cloud.list("sales")).toMatchObject([{ customerName: "Patricia Velandia", total: 31_300 }]);
});

async function openOrders(page: Page, view = /Pendientes/): Promise<void> {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await page.getByRole("tab", { name: view }).click();
}

async function findOrder(page: Page, scrap: string): Promise<Locator> {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await page.getByRole("button", { name: "Todos los pedidos" }).click();
  const all = page.getByRole("dialog", { name: "Todos los pedidos" });
  await all.getByLabel("Buscar pedidos").fill(scrap);
  return all.getByRole("article");
}
