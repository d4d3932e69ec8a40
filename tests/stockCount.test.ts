/*
 * Counts stock on a phone while a till sells the same product without a network, one unit before
 * the count and one after it. The phone's correction reaches the cloud first and the till's sales
 * follow, so the stock comes out right only if each sale is set against the time of the count.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { readOffer, sell } from "./counterPage";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("what is counted on a phone corrects the stock on every device, whenever their sales arrive", async ({
  openTill,
}) => {
  const owner = await createOwner("stock-count@quorvi.test");
  const phone = await openInventory(await openTill(owner, PHONE));
  const till = await openTill(owner);
  const cloud = await openOwnerCloud(owner);
  const countSales = async () => (await cloud.list("sales")).length;
  // The sales are compared with this number, so the sample store may already have some.
  const soldBefore = await countSales();
  await expect.poll(() => readOffer(till, "Pan campesino"), ONE_STEP).toContain("Stock: 12");
  await till.context().setOffline(true);
  await sell(till, "Pan campesino", 1);
  await openCount(phone);
  await phone.getByRole("button", { name: "Continuar" }).click();
  // The phone still expects 12, since it can't know of the till's first sale. Counting 11
  // therefore shows a difference.
  await count(phone, "Pan campesino", 11, "Diferencia detectada. Se pedira decision al cierre.");
  await count(phone, "Tinto", 100, "Producto marcado como correcto.");

  await sell(till, "Pan campesino", 1);

  await phone.reload();
  await openInventory(phone);
  await openCount(phone);
  // The section that was open last is open again, and "back" only closes this section.
  await phone.getByRole("dialog").getByRole("button", { name: "Tinto", expanded: true }).waitFor();
  await phone.goBack();
  await phone.getByRole("dialog").getByRole("button", { name: "Tinto", expanded: false }).waitFor();
  await count(phone, "Huevos AA x 30", 8, "Producto marcado como correcto.");
  await phone.getByRole("button", { name: "Resumen" }).click();
  const bread = phone.getByRole("article", { name: "Pan campesino" });
  await bread.getByLabel("Justificacion de la diferencia").fill("Falta uno");
  await bread.getByRole("radio", { name: "Ajustar stock a fisico" }).click();
  // The count continues in a storeroom without a network.
  await phone.context().setOffline(true);
  await phone.getByRole("button", { name: "Cerrar verificacion" }).last().click();
  await phone.getByText("La verificacion quedo local, pero no se pudo sincronizar en la nube.").waitFor();
  await phone.getByRole("button", { name: "Cerrar verificacion" }).first().click();
  await phone.context().setOffline(false);
  await (await findProduct(phone, "Pan campesino")).getByText("Stock 11").waitFor();

  await till.context().setOffline(false);
  // Both sales arrive now, but the count of 11 already includes the first one. Only the second is
  // taken off, which leaves 10; taking off both would leave 9.
  await expect.poll(countSales, ONE_STEP).toBe(soldBefore + 2);
  await expect.poll(() => readOffer(till, "Pan campesino"), ONE_STEP).toContain("Stock: 10");
  await (await findProduct(phone, "Pan campesino")).getByText("Stock 10").waitFor();
});

async function openCount(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await page.getByRole("menuitem", { name: "Verificacion de inventario" }).click();
}

/**
 * Searches for the product, opens its section and saves the counted units. The caller passes the
 * notice to expect, because it depends on whether the number matches the stock that the phone
 * knows.
 */
async function count(page: Page, name: string, units: number, notice: string): Promise<void> {
  await page.getByLabel("Buscar por nombre, categoria, codigo...").fill(name);
  const item = page.getByRole("dialog").getByRole("article").filter({ hasText: name });
  await item.getByRole("button", { name }).click();
  await item.getByLabel("Stock fisico").fill(String(units));
  await item.getByRole("button", { name: "Guardar" }).click();
  await page.getByText(notice).waitFor();
}
