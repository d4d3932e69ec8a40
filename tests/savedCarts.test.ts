import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, typePin } from "./staffAccess";

test("a seller's cart is charged by the cashier on another device, once; and one that was saved without a network outlasts a reload", async ({
  page: till,
  openDevice,
}) => {
  const owner = await createOwner("saved-carts@quorvi.test");
  await signIn(till, owner);
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Gestión de perfiles" }).click();
  await makeSeller(till, "Caja 1");
  const { page: seller } = await openStaffDevice(openDevice);
  await askForAccess(seller, await createCode(till));
  await seller.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(till);
  await seller.getByRole("button", { name: "Caja 1" }).click();
  await typePin(seller, "1234");

  await seller.getByRole("button", { name: "Agregar Almojábana al carrito" }).click();
  await seller.getByRole("button", { name: "Enviar a Caja", exact: true }).click();
  await seller.getByText("Pedido enviado a caja.").waitFor();
  await seller.getByText("Carrito vacío").waitFor();

  await till.keyboard.press("Escape");
  await till.getByRole("button", { name: "Ventas", exact: true }).click();
  const received = await openList(till, "Pedidos por asesor");
  await received.getByText("No hay pedidos recibidos de vendedores.").waitFor();
  await received.getByRole("button", { name: "Actualizar" }).click();
  await received.getByText("Vendedor: Caja 1").waitFor();
  await received.getByRole("button", { name: "Cargar en caja" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Almojábana").waitFor();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();
  const cloud = await openOwnerCloud(owner);
  expect(await cloud.list("saved_carts")).toEqual([]);
  await expect.poll(async () => (await cloud.list("sales")).length, ONE_STEP).toBe(1);
  const sent = await openList(seller, "Enviados a caja");
  await sent.getByRole("button", { name: "Actualizar" }).click();
  await sent.getByText("No has enviado pedidos a caja.").waitFor();

  await till.context().setOffline(true);
  await till.getByRole("button", { name: "Agregar Aguacate al carrito" }).click();
  await till.getByRole("button", { name: "Guardar pedido" }).click();
  await till.getByLabel("Nombre del pedido").fill("pedido de rosa");
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByText("Carrito vacío").waitFor();
  await till.context().setOffline(false);
  await till.reload();
  const saved = await openList(till, "Pedidos guardados");
  await saved.getByText("Pedido De Rosa").waitFor();
  await saved.getByRole("button", { name: "Cargar" }).click();
  await till.getByRole("list", { name: "Carrito" }).getByText("Aguacate").waitFor();
});

async function makeSeller(owner: Page, profileName: string): Promise<void> {
  await owner.getByRole("button", { name: `Editar ${profileName}` }).click();
  const editor = owner.getByRole("dialog", { name: "Editar perfil" });
  await editor.getByLabel("Rol del perfil").click();
  await owner.getByRole("button", { name: "Vendedor" }).click();
  await editor.getByRole("button", { name: "Guardar cambios" }).click();
  await editor.waitFor({ state: "hidden" });
}

async function openList(page: Page, name: string) {
  await page.getByRole("button", { name: "Listas" }).click();
  await page.getByRole("menuitem", { name }).click();
  return page.getByRole("dialog", { name });
}
