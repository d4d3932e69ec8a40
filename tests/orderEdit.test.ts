import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

/**
 * Orders that are being delivered and will be paid at the door. Their products are already subtracted from the stock.
 */
const ORDERS = [
  { id: "water", customerName: "Luz Mora", name: "Agua 600 ml", productId: "agua-600-ml", price: 2_200, quantity: 3 },
  { id: "fruit", customerName: "Martín Gómez", name: "Aguacate", productId: "aguacate", price: 4_500, quantity: 3 },
];

test("a cashier takes one unit out of an order, and an administrator out of another in the cart: both are back on every shelf", async ({
  openTill,
}) => {
  const owner = await createOwner("order-edit@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { requireProfileSelection: true });
  for (const { id, customerName, ...item } of ORDERS) {
    await cloud.write("orders", id, {
      id,
      customerName,
      storeId: "la-esquina",
      orderNumber: `QV-${id}`,
      date: "2026-03-05T15:00:00.000Z",
      status: "pending_delivery",
      paymentStatus: "pending_delivery",
      paymentMethod: "Contra entrega",
      items: [item],
      shipping: { enabled: true, amount: 5_000 },
      total: item.price * item.quantity + 5_000,
    });
  }
  const cashier = await openTill(owner);
  await cashier.getByRole("button", { name: "Caja 1" }).click();
  await cashier.getByLabel("Clave del perfil").fill("1234");
  const administrator = await openTill(owner);
  await administrator.getByRole("button", { name: "Ana Torres" }).click();

  const water = await findOrder(cashier, "Luz Mora");
  await water.getByRole("button", { name: "Editar" }).click();
  await cashier.getByRole("button", { name: "Quitar una unidad de Agua 600 ml" }).click();
  await cashier.getByRole("button", { name: "Guardar pedido" }).click();
  await cashier.getByText("Pedido QV-water actualizado sin crear venta.").waitFor();
  await water.getByText("$\u00a09.400").waitFor();

  const fruit = await findOrder(administrator, "Martín Gómez");
  await fruit.getByRole("button", { name: "Opciones del pedido" }).click();
  await administrator.getByRole("menuitem", { name: "Editar" }).click();
  await administrator.getByRole("button", { name: "Quitar una unidad de Aguacate" }).click();
  await administrator.getByRole("button", { name: "Procesar" }).click();
  await administrator.getByText("Pedido QV-fruit actualizado sin crear venta.").waitFor();

  await expectStock(administrator, "Agua 600 ml", 49);
  await cashier.getByRole("button", { name: "Ventas", exact: true }).click();
  await expectStock(cashier, "Aguacate", 17);
  expect(await cloud.list("sales")).toEqual([]);
});

async function findOrder(page: Page, customerName: string) {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await page.getByRole("tab", { name: "Pedidos contra entrega" }).click();
  return page.getByRole("article").filter({ hasText: customerName });
}

async function expectStock(page: Page, productName: string, units: number): Promise<void> {
  await page.getByLabel("Buscar producto").fill(productName);
  await expect.poll(() => page.getByText(/^Stock: /).innerText(), ONE_STEP).toBe(`Stock: ${units}`);
}
