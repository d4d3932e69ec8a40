/*
 * Takes one import through its reception on a till while a phone of the same owner shows the
 * resulting stock. Damaged goods are counted, the rest is added to an existing product without a
 * network, and the entry is then reversed. After that, the import's goods are turned into products
 * of their own, one saved and one cancelled. The stock numbers build on one another from 6 to 14,
 * 10 and 2, so the order of the steps matters.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

/**
 * One time serves for the product and the import, so neither is newer than the other.
 */
const updatedAt = new Date().toISOString();
/**
 * Ten blue and five red lamps are on their way. Just the blue ones are counted and linked to a
 * product below.
 */
const may = {
  id: "may",
  storeId: "la-esquina",
  name: "Lámparas de mayo",
  code: "IMP-2026-0001",
  status: "in_transit",
  createdAt: updatedAt,
  updatedAt,
  exchangeRate: { effectiveRate: 4_000, manualOverride: true },
  items: [
    { id: "blue", name: "Lámpara azul", quantity: 10, unitPriceUsd: 2, salePriceCop: 15_000 },
    { id: "red", name: "Lámpara roja", quantity: 5, unitPriceUsd: 5, salePriceCop: 40_000 },
  ],
};

test("goods of an import come in without a network, leave again, and become products one by one", async ({
  openTill,
}) => {
  const owner = await createOwner("import-reception@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // The stock starts at 6, from which the later numbers follow.
  const lamp = { id: "lamp", storeId: "la-esquina", name: "Lámpara de mesa", price: 14_000, cost: 7_000, stock: 6 };
  await cloud.write("stores", "la-esquina", { importsEnabled: true });
  await cloud.write("inventory", "lamp", { ...lamp, updatedAt });
  await cloud.write("imports", "may", may);
  const [till, phone] = await Promise.all([openTill(owner), openTill(owner, PHONE)]);
  await openInventory(phone);
  await openReception(till);

  const blue = till.getByRole("group", { name: "Lámpara azul" });
  await blue.getByLabel("Dañado").fill("2");
  // The count has not been registered yet, so after the reload it can come only from what the page
  // kept by itself.
  await till.reload();
  await openImport(till);
  await till.getByText("Aquí está el conteo que no habías registrado.").waitFor();
  expect(await blue.getByLabel("Dañado").inputValue()).toBe("2");

  // Linking, receiving and adding to the stock all happen without a network. The phone can learn
  // of them only after the connection is back.
  await till.context().setOffline(true);
  await blue.getByRole("button", { name: /Acción de inventario/ }).click();
  await till.getByRole("menuitemradio", { name: "Vincular a producto existente" }).click();
  await blue.getByRole("button", { name: "Seleccionar producto" }).click();
  const picker = till.getByRole("dialog", { name: "Seleccionar producto" });
  await picker.getByRole("searchbox").fill("de mesa");
  await picker.getByRole("button", { name: /Lámpara de mesa/ }).click();
  // Of 10 ordered lamps, 2 are damaged, which leaves 8 to add.
  await blue.getByText("Ingreso: 8 und").waitFor();
  await confirm(till, "Registrar recepción", "Guardar recepción");
  await confirm(till, "Ingresar a inventario", "Ingresar inventario");
  await till.getByText("Inventario actualizado desde la importación.").waitFor();
  await till.context().setOffline(false);
  const onPhone = await findProduct(phone, "Lámpara de mesa");
  // The 6 lamps in stock and the 8 new ones make 14.
  await expect.poll(() => onPhone.textContent(), ONE_STEP).toMatch(/Stock 14/);

  // Four lamps leave between the entry and its reversal, which brings the stock from 14 to 10.
  await cloud.receiveStock("Lámpara de mesa", -4);
  await confirm(till, "Reversar ingreso", "Reversar");
  await till.getByText("Ingreso a inventario reversado.").waitFor();
  // The reversal takes away the 8 lamps that came in, so 10 becomes 2. Putting back the stock from
  // before the entry would give 6 and lose the four that left.
  await expect.poll(() => onPhone.textContent(), ONE_STEP).toMatch(/Stock 2/);

  await till.getByRole("button", { name: "Ingresar productos al inventario" }).click();
  await till.getByRole("button", { name: "Sí, continuar" }).click();
  await till.getByRole("button", { name: /^Crear y configurar ahora/ }).click();
  const form = till.getByRole("dialog", { name: "Nuevo Producto" });
  // The form stays the same while its product changes, so the name is read until the expected one
  // is there.
  await expect.poll(() => form.getByLabel("Nombre").first().inputValue(), ONE_STEP).toBe("Lámpara azul");
  await form.getByRole("button", { name: "Guardar producto" }).click();
  // Saving the first product leads straight to the next one. It is cancelled, so the red lamp
  // remains without a product.
  await expect.poll(() => form.getByLabel("Nombre").first().inputValue(), ONE_STEP).toBe("Lámpara roja");
  await form.getByRole("button", { name: "Cancelar" }).click();
  const created = await findProduct(phone, "Lámpara azul");
  // The new product starts with the 10 ordered lamps, not with the 8 that were counted for the
  // other product.
  await expect.poll(() => created.textContent(), ONE_STEP).toMatch(/Stock 10/);

  await openReception(till);
  // Two goods less the one just created leave 1.
  await till.getByText("1 producto(s) todavía pueden ingresarse al inventario.").waitFor();
});

/**
 * The answer must match exactly: "Reversar" is also part of "Reversar ingreso", and two matching
 * buttons would make the click fail.
 */
async function confirm(till: Page, action: string, answer: string) {
  await till.getByRole("button", { name: action }).click();
  await till.getByRole("button", { name: answer, exact: true }).click();
}

async function openImport(till: Page) {
  await till.getByRole("complementary").getByRole("button", { name: "Importaciones" }).click();
  await till.getByText("Lámparas de mayo").first().click();
}

/**
 * Chooses the tab with the reception after opening the import. After the reload above, the test
 * opens just the import and expects the count to be in view.
 */
async function openReception(till: Page) {
  await openImport(till);
  await till.getByRole("tab", { name: "Estados" }).click();
}
