import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a cashier lowers a price as far as allowed, and sells for less once the owner has agreed", async ({
  openTill,
}) => {
  const owner = await createOwner("discounts@quorvi.test");
  const [page, office] = await Promise.all([openTill(owner, PHONE), openTill(owner)]);
  await page.getByRole("button", { name: "Abrir menú" }).tap();
  await page.getByTitle("Cambiar perfil operativo").tap();
  await page.getByRole("button", { name: "Caja 1" }).tap();
  await page.getByLabel("Clave del perfil").fill("1234");
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await button("Buscar").tap();
  await page.getByRole("button", { name: /^Aguacate/ }).tap();
  await page.goBack();

  const total = page.getByRole("status", { name: "Total" });
  await priceLine(page, "3900");
  await page.getByText("Este descuento supera el límite de tu perfil").waitFor();
  await page.getByLabel("Nuevo total de esta línea").fill("4.100");
  await button("Aplicar precio").tap();
  await expect.poll(() => total.textContent()).toBe("$\u00a04.100");

  await page.getByLabel("Cliente", { exact: true }).tap();
  await page.getByRole("option").last().tap();
  await button("Descuento").tap();
  await page.getByRole("menuitemradio", { name: "15%" }).tap();
  await expect.poll(() => total.textContent()).toBe("$\u00a03.485");

  await page.context().setOffline(true);
  await button("Solicitar autorización").tap();
  await button("Enviar").tap();
  await page.getByText("Error enviando solicitud").waitFor();
  await page.context().setOffline(false);
  await button("Enviar").tap();
  await page.getByText("Carrito vacío").waitFor();
  const cloud = await openOwnerCloud(owner);
  expect(await cloud.list("sales")).toEqual([]);

  await office.getByRole("button", { name: "Administración" }).click();
  await office.getByRole("button", { name: "Aprobar 15%" }).click();
  await page.getByRole("button", { name: /^Listas/ }).tap();
  await page.getByRole("menuitem", { name: "Ventas en espera de aprobación" }).tap();
  await button("Cargar venta al carrito").tap();
  await button("Procesar").tap();
  await page.getByText("Carrito vacío").waitFor();
  expect(await cloud.list("sales")).toMatchObject([{ total: 3_485, discountPercent: 15, items: [{ price: 4_100 }] }]);
  await expect.poll(() => cloud.list("discount_requests"), ONE_STEP).toEqual([]);
});

async function priceLine(page: Page, total: string): Promise<void> {
  await page.getByRole("button", { name: "Opciones de Aguacate" }).tap();
  await page.getByRole("button", { name: "Cambiar precio de venta" }).tap();
  await page.getByLabel("Nuevo total de esta línea").fill(total);
}
