/*
 * Follows carts from a seller's profile to the cashier's on one till, then sets one aside with the
 * network off. The first part counts carts and sales in the cloud, so it has to end before the
 * network goes. The helpers open a list from the menu and press a button twice in quick
 * succession.
 */
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the cashier charges what a seller has sent, once, and puts a cart aside without a network", async ({
  openTill,
}) => {
  const owner = await createOwner("saved-carts@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("profiles", "cashier", { role: "seller" });
  const earlier = { storeId: "la-esquina", status: "sent_to_cashier", cartItems: [{ name: "Panela", price: 1 }] };
  // Eight older carts, so that the list has others around the one that the seller sends.
  for (const id of "abcdefgh") await cloud.write("saved_carts", id, { ...earlier, id });
  const till = await openTill(owner);
  await till.getByTitle("Cambiar perfil operativo").click();
  await till.getByRole("button", { name: "Caja 1" }).click();
  await till.getByLabel("Clave del perfil").fill("1234");
  await till.getByRole("button", { name: "Agregar Almojábana al carrito" }).click();
  await till.getByRole("button", { name: "Enviar a Caja", exact: true }).click();
  await till.getByText("Pedido enviado a caja.").waitFor();

  await till.getByTitle("Cambiar perfil operativo").click();
  await till.getByRole("button", { name: "Ana Torres" }).click();
  const received = await openList(till, "Pedidos por asesor");
  // The open list doesn't take in the new cart by itself. It asks for a refresh, and the seller's
  // name appears after that.
  await received.getByText("Toca «Actualizar» para ver los nuevos.").waitFor();
  await received.getByRole("button", { name: "Actualizar" }).click();
  await received.getByText("Vendedor: Caja 1").waitFor();
  // After the first press, the next cart moves under the finger. A double press must not remove it, too.
  await pressTwice(received.getByRole("button", { name: "Quitar" }).nth(1));
  await received.getByRole("button", { name: "Cargar en caja" }).first().click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  // Eight carts and the one just sent make nine. One is removed and one is charged, which leaves
  // seven. Had the double press removed two, there would be six.
  await expect.poll(async () => (await cloud.list("saved_carts")).length, ONE_STEP).toBe(7);
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);

  await till.context().setOffline(true);
  await till.getByRole("button", { name: "Agregar Aguacate al carrito" }).click();
  await till.getByRole("button", { name: "Guardar pedido" }).click();
  await till.getByLabel("Nombre del pedido").fill("pedido de rosa");
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByText("Carrito vacío").waitFor();
  const saved = await openList(till, "Pedidos guardados");
  // getByText ignores case, so this finds the name however its capitals are written.
  await saved.getByText("Pedido De Rosa").waitFor();
  await saved.getByRole("button", { name: "Cargar" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Aguacate").waitFor();
});

/** Presses twice as quickly as a finger on an idle phone, even when this machine is busy. */
async function pressTwice(button: Locator): Promise<void> {
  // A trial click waits until the button can be pressed, but doesn't press it.
  await button.click({ trial: true });
  await button.evaluate(async (element) => {
    // The point is measured once, but what lies there is looked up at each press. The second press
    // therefore hits whatever has moved into the place of the first button.
    const { x, y, width, height } = element.getBoundingClientRect();
    const press = () =>
      document
        .elementFromPoint(x + width / 2, y + height / 2)
        ?.closest("button")
        ?.click();
    press();
    // Lets work that the first press has queued as microtasks run, without giving time to a timer
    // or a new frame.
    await null;
    press();
  });
}

/**
 * Uses one name for the menu item and for the dialog that it opens. The dialog is returned without
 * waiting for it, so the caller's first action does the waiting.
 */
async function openList(page: Page, name: string) {
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name }).click();
  return page.getByRole("dialog", { name });
}
