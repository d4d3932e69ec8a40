/*
 * Follows one price with cents from the store's settings through the catalogue, the cart, the
 * customer's form and the payment to the order in the cloud. Settings and product are written
 * before the till publishes them, and the buyer's page opens only afterwards.
 */
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { createPublisher } from "./createPublisher";
import { openOwnerCloud } from "./ownerCloud";
import { publishCatalog } from "./publishCatalog";
import { getCatalogPath } from "./storeAddress";

test("a buyer sees, orders and pays the same cents that the store keeps", async ({ openTill, openDevice }) => {
  const owner = await createPublisher("buyers-cents@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const dollars = { currencyCode: "USD", currencySymbol: "US$", currencyDecimalSeparator: "dot" };
  // One lamp, at 12.50 or at 9.95, stays below the campaign's minimum of 15.50. Two reach it with
  // either price, and then cost 2 × 9.95 = 19.90.
  const promotionalPrice = { productId: "lampara", promotionalPrice: 9.95 };
  const campaign = {
    id: "luz",
    name: "Luz",
    type: "fixed_price",
    minimumSubtotal: 15.5,
    productPrices: [promotionalPrice],
  };
  await cloud.write("stores", "la-esquina", {
    ...dollars,
    currencyDecimalsEnabled: true,
    currencyDecimalPlaces: 2,
    catalogEnabled: true,
    whatsapp: "3001234567",
    promotionCampaigns: [campaign],
  });
  const lamp = { id: "lampara", storeId: "la-esquina", name: "Lámpara de mesa", price: 12.5, stock: 4 };
  await cloud.write("inventory", "lampara", lamp);
  await cloud.sendCatalogOrders();
  const till = await openTill(owner);
  await publishCatalog(till);
  await till.close();

  const page = await (await openDevice(PHONE)).newPage();
  await page.goto(getCatalogPath(owner));
  await page.getByRole("searchbox").fill("lámpara");
  await page.getByText("US$ 12.50").first().waitFor();
  await page.getByRole("button", { name: "Agregar", exact: true }).first().tap();
  await page.getByRole("button", { name: "Ver carrito 1" }).tap();
  const cart = page.getByRole("dialog", { name: "Carrito del catálogo" });
  await cart.getByLabel("Cantidad de Lámpara de mesa").fill("2");
  // Filling leaves the focus in the quantity field, so Enter goes to that field before the new
  // total is read.
  await page.keyboard.press("Enter");
  await cart.getByText("US$ 19.90").first().waitFor();
  await cart.getByRole("button", { name: /Pide en línea/ }).tap();
  const form = page.getByRole("dialog", { name: "Tus datos para el pedido" });
  await form.getByLabel("Nombre completo").fill("Eva Ruiz");
  await form.getByLabel("Telefono").fill("3001234567");
  await form.getByRole("button", { name: "Continuar al pago" }).tap();
  const payment = page.getByRole("dialog", { name: "Pago seguro" });
  await payment.getByRole("radio", { name: "Banco Andino" }).tap();
  // The total is part of the button's name, so the order can't be created here while the payment
  // shows another amount.
  await payment.getByRole("button", { name: /^Crear orden.*US\$ 19\.90/ }).tap();
  await payment.getByText("Orden creada").waitFor();
  await payment.getByText("US$ 19.90").first().waitFor();
  // The comparison is exact. A total with a rounding remainder, such as 19.900000000000002, would
  // not be found, and the check on the undefined order would fail.
  const [order] = (await cloud.list("orders")).filter(({ total }) => total === 19.9);
  expect(order).toMatchObject({ subtotal: 19.9, paymentStatus: "awaiting_manual_transfer" });
});
