/*
 * Plays the buyers through catalogue calls and the seller through a till's page, and compares both
 * with the stock and sales in the cloud. The stock read at the start is the base for the later
 * figures: an order takes its quantity when it is placed, selling it takes nothing more, and
 * deleting it gives the quantity back. Two answers are lost on purpose, to see that the work done
 * before them counts once.
 */
import type { Page, Route } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the till confirms a transfer, hears by itself of the next orders, sells one once and turns one down without a network", async ({
  openTill,
}) => {
  const owner = await createOwner("buyers-inbox@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const ask = await cloud.openCatalog();
  const readStock = async () => (await cloud.list("inventory")).find(({ id }) => id === "almojabana")?.stock;
  const before = Number(await readStock());
  // Places an order as the catalogue does: the form gives the customer's id, which the order then
  // needs. Each order gets a new idempotency key, so that two of them are never taken for a repeat
  // of one.
  const order = async (name: string, quantity: number) => {
    const { id } = await ask("catalogPublicSubmitCustomerForm", { form: { name, phone: "3001234567" } });
    const items = [{ productId: "almojabana", quantity, catalogMode: "retail" }];
    const sent = { customerId: id, idempotencyKey: crypto.randomUUID(), items, message: "Hola" };
    await ask("catalogPublicSubmitOrder", sent);
  };

  const till = await openTill(owner);
  const inbox = await openInbox(till);
  const findRow = (name: string) => inbox.getByRole("listitem").filter({ hasText: name });
  // The connection breaks after the sale was made.
  const loseAnswer = (route: Route) => route.fetch().then(() => route.abort());
  // The request reaches the cloud, but the till sees a failed connection. Only the first one is
  // cut, so a repeat gets its answer, and the single sale below shows that it didn't sell twice.
  await till.route(/catalogPaymentConfirmTransfer/, loseAnswer, { times: 1 });
  await findRow("Patricia Velandia").getByRole("button", { name: "Confirmar pago" }).click();
  await till.getByText("Pago confirmado. Venta y pedido creados correctamente.").waitFor();
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);
  await openInbox(till);
  await order("eva ruiz", 3);
  await order("luis mora", 2);
  // The inbox was open before these orders were sent, so the row has to appear without a click or
  // a reload.
  await findRow("Luis Mora").waitFor();
  expect(await readStock()).toBe(before - 5);

  await findRow("Eva Ruiz").getByRole("button", { name: "Cargar a caja" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Almojábana").waitFor();
  // Phones reload pages when they need memory. The sale must not depend on the inbox being open.
  await till.reload();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(2);
  // The order already took its 3 pieces when it was placed. Subtracting them again at the sale
  // would give 8 less instead of 5.
  expect(await readStock()).toBe(before - 5);
  // Text filters on the page ignore case, but this comparison doesn't. It shows that the name,
  // sent in small letters, is kept with capitals.
  expect((await cloud.list("customers")).map(({ name }) => name)).toContain("Eva Ruiz");

  await order("rosa paz", 1);
  await openInbox(till);
  await findRow("Rosa Paz").getByRole("button", { name: "Cargar a caja" }).click();
  await till.route(/inventoryCommitMutation/, loseAnswer, { times: 1 });
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("La nube no respondió.").waitFor();
  // The cart is cleared because the next customer is waiting.
  await till.getByRole("button", { name: "Limpiar" }).click();
  await till.getByRole("dialog").getByRole("button", { name: "Limpiar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  await till.getByRole("button", { name: "Listas" }).click();
  await till.getByRole("menuitem", { name: "Transacciones de hoy" }).click();
  // The sale has to be listed although its answer was lost and its cart was cleared.
  await till.getByRole("dialog").getByText("1x Almojábana").waitFor();
  await till.getByRole("dialog").getByRole("button", { name: "Cerrar" }).click();

  await till.context().setOffline(true);
  await openInbox(till);
  await expect.poll(() => findRow("Eva Ruiz").count()).toBe(0);
  await findRow("Luis Mora").getByRole("button", { name: "Eliminar" }).click();
  // Without a network the row must disappear at once. The cloud can only learn of it after the
  // connection returns.
  await expect.poll(() => findRow("Luis Mora").count()).toBe(0);
  await till.context().setOffline(false);
  // The orders took 3 + 2 + 1 = 6 pieces, and the deleted one returns its 2, which leaves 4
  // missing.
  await expect.poll(readStock, ONE_STEP).toBe(before - 4);
});

/**
 * Opens the inbox from the till's menu. The menu item and the dialog differ in one accent, and
 * both spellings are needed to find them.
 */
async function openInbox(till: Page) {
  await till.getByRole("button", { name: "Listas" }).click();
  await till.getByRole("menuitem", { name: "Pedidos por catálogo y formulario" }).click();
  return till.getByRole("dialog", { name: "Pedidos por catalogo y formulario" });
}
