/*
 * Builds a product from a counted component and a paid extra on an offline phone, sells it there,
 * and then follows the component's stock to a second till of the same owner. The dialogs are
 * nested: the component goes into a group, the group into the product's stock, and the extra into
 * the product. Both tills are read through the same list of groups, first the phone while offline
 * and then the office after the phone is back online.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openInventory } from "./inventoryPage";
import { createOwner } from "./signIn";

test("a gift box takes its parts from the stock when it is sold, also without a network, and its extra is charged", async ({
  openTill,
}) => {
  const owner = await createOwner("gift-box@quorvi.test");
  // Both tills are signed in before the phone loses its network. The office stays online
  // throughout.
  const [page, office] = [await openTill(owner, PHONE), await openTill(owner)];
  await openInventory(page);
  await page.context().setOffline(true);

  const inDialog = (name: string) => page.getByRole("dialog", { name });
  await page.getByRole("button", { name: "Nuevo", exact: true }).tap();
  const form = inDialog("Nuevo Producto");
  await form.getByLabel("Nombre *").fill("Ancheta");
  await form.getByLabel(/^Costo/).fill("20000");
  await form.getByLabel(/^Venta/).fill("45000");

  await form.getByRole("button", { name: "Configurar" }).tap();
  await inDialog("Stock por componentes").getByRole("button", { name: "Crear grupo de componentes" }).tap();
  const group = inDialog("Componentes para armar productos");
  await group.getByLabel("Nombre *").fill("Cintería");
  await group.getByRole("button", { name: "Nuevo componente" }).tap();
  await inDialog("Nuevo componente").getByLabel("Nombre del componente").fill("Cinta");
  await inDialog("Nuevo componente").getByLabel("Stock del componente").fill("10");
  // Puts the component into the open group, which is saved next. The stock dialog then has a field
  // for how much of it one box uses.
  await inDialog("Nuevo componente").getByRole("button", { name: "Aplicar al grupo" }).tap();
  await group.getByRole("button", { name: "Guardar grupo" }).tap();
  // The decimal comma is part of the check: one box uses 1.5 of the 10 in stock, which leaves 8.5.
  await inDialog("Stock por componentes").getByRole("textbox", { name: "Consumo de Cinta" }).fill("1,5");
  await inDialog("Stock por componentes").getByRole("button", { name: "Listo" }).tap();

  await form.getByRole("button", { name: /^Añadir Opcionales/ }).tap();
  await inDialog("Añadir Opcionales").getByRole("button", { name: "Agregar opcional" }).tap();
  await inDialog("Agregar opcional").getByLabel("Nombre").fill("Globo");
  await inDialog("Agregar opcional").getByLabel("Venta").fill("3000");
  await inDialog("Agregar opcional").getByRole("button", { name: "Guardar" }).tap();
  await inDialog("Añadir Opcionales").getByRole("button", { name: "Volver al producto" }).tap();
  await form.getByRole("button", { name: "Guardar producto" }).tap();
  await form.waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "Carrito", exact: true }).tap();
  await page.getByRole("button", { name: "Buscar", exact: true }).tap();
  await page.getByLabel("Buscar producto").last().fill("ancheta");
  await page.getByRole("button", { name: /^Ancheta/ }).tap();
  await page.getByRole("checkbox", { name: /Globo/ }).tap();
  await page.getByRole("button", { name: "Agregar al carrito" }).tap();
  await page.goBack();
  // The box for 45.000 and the balloon for 3.000 make 48.000. The sign and the amount are
  // separated by a non-breaking space, which an ordinary space would not match.
  await expect.poll(() => page.getByRole("status", { name: "Total" }).textContent()).toBe("$\u00a048.000");
  await page.getByRole("button", { name: "Procesar" }).tap();
  // Accepts the sale's number with or without the word before it.
  await page.getByText(/^(Venta )?QV-/).waitFor();
  // The sale has to lower the component's stock on the device itself, as the network is still off.
  await expect.poll(() => readGroupStock(page), ONE_STEP).toContain("stock interno 8.5");

  await page.context().setOffline(false);
  // The office took no part in the sale, so it can show 8.5 only after the phone's changes have
  // reached it.
  await openInventory(office);
  await expect.poll(() => readGroupStock(office), ONE_STEP).toContain("stock interno 8.5");
});

/** Reads the text about the first component group in the list. */
async function readGroupStock(page: Page): Promise<string | null> {
  await page.getByRole("button", { name: "Inventario", exact: true }).first().click();
  await page.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await page.getByRole("menuitem", { name: "Ver grupos de componentes creados" }).click();
  const groups = page.getByRole("dialog", { name: "Grupos de componentes creados" });
  const text = await groups.textContent();
  // The dialog must be closed again, because polling repeats the whole way through the menu.
  await groups.getByRole("button", { name: "Cerrar" }).click();
  return text;
}
