/*
 * A browser test follows a cashier whose profile may give 10 percent off. A lower price within
 * that limit applies at once, while a discount of 15 percent becomes a request that the owner has
 * to approve before anything is sold. The request leaves the cart empty and no sale behind; after
 * approval the cashier loads it back into the cart and completes it. The cloud is read at both
 * points, to show that nothing was sold early and that the request is gone afterwards.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a cashier lowers a price as far as allowed, and sells for less once the owner has agreed", async ({
  openTill,
}) => {
  const owner = await createOwner("discounts@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The limit is stored before the till opens and before the cashier's profile is chosen.
  await cloud.write("stores", "la-esquina", { cashierMaxDiscount: 10 });
  const till = await openTill(owner, PHONE);
  await till.getByRole("button", { name: "Abrir menú" }).tap();
  await till.getByTitle("Cambiar perfil operativo").tap();
  await till.getByRole("button", { name: "Caja 1" }).tap();
  await till.getByLabel("Clave del perfil").fill("1234");
  const button = (name: string) => till.getByRole("button", { name, exact: true });
  await button("Buscar").tap();
  await till.getByRole("button", { name: /^Aguacate/ }).tap();
  await till.goBack();

  const total = till.getByRole("status", { name: "Total" });
  await till.getByRole("button", { name: /^Opciones de Aguacate/ }).tap();
  await button("Cambiar precio de venta").tap();
  // The first amount goes beyond the 10 percent and is refused, the second stays within it. One is
  // typed plain and the other with a separator for thousands, and both have to be understood.
  await till.getByLabel("Nuevo total de esta línea").fill("3900");
  await till.getByText("Este descuento supera el límite de tu perfil").waitFor();
  await till.getByLabel("Nuevo total de esta línea").fill("4.100");
  await button("Aplicar precio").tap();
  // The amount is compared character by character, so the space after the sign has to be a
  // non-breaking one.
  await expect.poll(() => total.textContent()).toBe("$\u00a04.100");

  await till.getByLabel("Cliente", { exact: true }).tap();
  await till.getByRole("option").last().tap();
  await button("Descuento").tap();
  // 15 percent of 4.100 is 615, which leaves 3.485. This is more than the cashier may give, so the
  // sale needs permission.
  await till.getByRole("menuitemradio", { name: "15%" }).tap();
  await expect.poll(() => total.textContent()).toBe("$\u00a03.485");

  await till.context().setOffline(true);
  await button("Solicitar autorización").tap();
  await button("Enviar").tap();
  // The failed attempt must keep the dialog and the cart, since the next attempt presses the same
  // button.
  await till.getByText("Error enviando solicitud").waitFor();
  await till.context().setOffline(false);
  await button("Enviar").tap();
  await till.getByText("Carrito vacío").waitFor();
  // The empty cart means that a request was sent, not that something was sold.
  expect(await cloud.list("sales")).toEqual([]);

  // While the customer waits, the cashier opens another page.
  await till.getByRole("button", { name: "Abrir menú" }).tap();
  await till.getByRole("complementary").getByRole("button", { name: "Inventario" }).tap();
  await cloud.approveRequests();
  // The approval has to reach the cashier on a page other than the one where it was requested.
  await till.getByText(/^Descuento de 15% aprobado/).waitFor();
  await button("Abrir").tap();
  await button("Cargar venta al carrito").tap();
  await button("Procesar").tap();
  await till.getByText("Carrito vacío").waitFor();
  // The line keeps its price of 4.100 and the 15 percent is stored apart from it, so the discount
  // isn't taken twice.
  await expect
    .poll(() => cloud.list("sales"), ONE_STEP)
    .toMatchObject([{ total: 3_485, discountPercent: 15, items: [{ price: 4_100 }] }]);
  await expect.poll(() => cloud.list("discount_requests"), ONE_STEP).toEqual([]);
});
