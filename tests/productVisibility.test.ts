/*
 * Two browser tests change a product on one side and check the result on another. In the first, a
 * kitchen page switches a dish to sold out and back while a till of the same owner stays open and
 * has to follow. In the second, one inventory page works without a network, and the cloud is read
 * once the network is back.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { openNewRestaurant } from "./restaurantPage";
import { createOwner } from "./signIn";

test("a dish that the kitchen has run out of is off the other till too, until there is some again", async ({
  page: kitchen,
  openTill,
}) => {
  const owner = { name: "Rosa Díaz", email: "sold-out@quorvi.test" };
  await openNewRestaurant(kitchen, owner, "Ajiaco");
  const till = await openTill(owner);
  await till.getByRole("button", { name: "Tomar pedido" }).first().click();
  // The locator is looked up anew at each use, so this one constant can find the button present,
  // gone and present again.
  const order = till.getByRole("button", { name: "Agregar Ajiaco al pedido" });
  // Without this wait, the count of 0 below could also come from a till that hasn't drawn the dish
  // yet.
  await order.waitFor();

  // setChecked sets a state instead of toggling, so a call has the same result whatever the switch
  // showed before.
  const setSoldOut = async (isSoldOut: boolean) => {
    await kitchen.getByRole("button", { name: "Ocultar en menús y canales" }).click();
    await kitchen.getByRole("switch", { name: /^Mostrar como agotado/ }).setChecked(isSoldOut);
    await kitchen.getByRole("button", { name: "Guardar", exact: true }).click();
  };
  await setSoldOut(true);
  // count() doesn't wait. The label has to appear first, or the button could still be there from
  // before the change.
  await till.getByText("Agotado").first().waitFor();
  expect(await order.count()).toBe(0);
  await setSoldOut(false);
  await order.click();
  await till.getByLabel("Cantidad de Ajiaco").waitFor();
});

test("without a network a product is hidden and found again, and a copy that nobody wants leaves no trace", async ({
  openTill,
}) => {
  const owner = await createOwner("hide-and-copy@quorvi.test");
  const page = await openInventory(await openTill(owner));
  await page.context().setOffline(true);

  const bread = await findProduct(page, "Pan campesino");
  await bread.getByRole("button", { name: "Duplicar producto" }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByText("Producto duplicado: Copia de Pan campesino").waitFor();
  // The copy's name contains the original's, so the locator matches both: 2 after duplicating, 1
  // after undoing. The click on "Ocultar en catalogos" needs that 1, since a click on two matches
  // fails.
  await expect.poll(() => bread.count()).toBe(2);
  await page.getByRole("button", { name: "DESHACER" }).click();
  await expect.poll(() => bread.count()).toBe(1);
  await bread.getByRole("button", { name: "Ocultar en catalogos" }).click();
  await page.getByLabel("WhatsApp").check();
  await page.getByRole("button", { name: "Guardar", exact: true }).click();

  await page.context().setOffline(false);
  const cloud = await openOwnerCloud(owner);
  // The pattern has no anchors, so "Copia de Pan campesino" would be listed as well and break the
  // comparison with a list of one.
  const listBreads = async () =>
    (await cloud.list("inventory")).filter(({ name }) => /Pan campesino/.test(String(name)));
  // Changes arrive in their order. When the last one is there, the copy has arrived, too, and must have been deleted.
  const hidden = [expect.objectContaining({ name: "Pan campesino", hiddenCatalogChannels: ["whatsapp"] })];
  await expect.poll(listBreads, ONE_STEP).toEqual(hidden);

  await page.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await page.getByRole("menuitem", { name: "Ver productos ocultos (1)" }).click();
  await page.getByRole("button", { name: /^Pan campesino Oculto en WhatsApp/ }).click();
  await page.getByLabel("WhatsApp").uncheck();
  await page.getByRole("button", { name: "Guardar", exact: true }).click();
  await page.getByText("No hay productos ocultos en ningún catálogo.").waitFor();
});
