import type { Page } from "playwright-core";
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
  const [till, seller] = await Promise.all([openTill(owner), openTill(owner)]);
  await seller.getByTitle("Cambiar perfil operativo").click();
  await seller.getByRole("button", { name: "Caja 1" }).click();
  await seller.getByLabel("Clave del perfil").fill("1234");
  await seller.getByText("Vendedor", { exact: true }).first().waitFor();
  await seller.getByRole("button", { name: "Agregar Almojábana al carrito" }).click();
  await seller.getByRole("button", { name: "Enviar a Caja", exact: true }).click();
  await seller.getByText("Carrito vacío").waitFor();

  const received = await openList(till, "Pedidos por asesor");
  await received.getByRole("button", { name: "Actualizar" }).click();
  await received.getByText("Vendedor: Caja 1").waitFor();
  await received.getByRole("button", { name: "Cargar en caja" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  expect(await cloud.list("saved_carts")).toEqual([]);
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);

  await till.context().setOffline(true);
  await till.getByRole("button", { name: "Agregar Aguacate al carrito" }).click();
  await till.getByRole("button", { name: "Guardar pedido" }).click();
  await till.getByLabel("Nombre del pedido").fill("pedido de rosa");
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByText("Carrito vacío").waitFor();
  const saved = await openList(till, "Pedidos guardados");
  await saved.getByText("Pedido De Rosa").waitFor();
  await saved.getByRole("button", { name: "Cargar" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Aguacate").waitFor();
});

async function openList(page: Page, name: string) {
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name }).click();
  return page.getByRole("dialog", { name });
}
