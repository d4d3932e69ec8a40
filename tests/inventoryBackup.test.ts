/*
 * Sells one item, checks its figures among the trends, and then carries the inventory of one store
 * into another through a downloaded copy. One browser does the work while a second one, opened for
 * the same owner, shows that the restored products arrive there. The order matters: the copy is
 * taken after the sale and before the deletion, so it holds the reduced stock and the deleted
 * product.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, openStore } from "./signIn";

test("a sale just made is among the trends, and what was deleted comes back from a copy in another store", async ({
  openTill,
}) => {
  const owner = await createOwner("inventory-backup@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const [store] = await cloud.list("stores");
  // The second store is a copy of the first with its own id and name, and without categories.
  await cloud.write("stores", "la-loma", { ...store, id: "la-loma", name: "La Loma", catalogCategories: [] });
  // Gives La Loma one product of its own, which shows when its inventory has loaded and later that
  // restoring leaves existing products in place.
  await cloud.write("inventory", "candle", { id: "candle", storeId: "la-loma", name: "Vela de la casa", stock: 3 });
  const [till, office] = [await openTill(owner), await openTill(owner)];

  await till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText(/^Venta QV-/).waitFor();
  await openInventory(till);
  await till.getByRole("button", { name: "Tendencias" }).click();
  const water = till.getByRole("article").filter({ hasText: "Agua 600 ml" });
  // The sale brought in 2.200 with a profit of 800, which is 36%. The cost is thus 1.400, and the
  // 47 bottles left are worth 47 × 1.400 = 65.800. The amounts have a non-breaking space after the
  // sign.
  await expect
    .poll(() => water.getByRole("definition").allTextContents(), ONE_STEP)
    .toEqual(["1", "1", "$ 2.200", "$ 800", "36%", "$ 65.800"].map((text) => text.replace(" ", "\u00a0")));

  await openInventory(till);
  // The wait starts before the click, or a quick download could be missed.
  const saving = till.waitForEvent("download");
  await chooseAction(till, "Descargar copia de seguridad");
  const download = await saving;
  expect(download.suggestedFilename()).toMatch(/^quorvi-inventario-La-Esquina-\d{4}-\d\d-\d\d\.json$/);
  const buffer = await readFile(await download.path());
  const count: number = JSON.parse(buffer.toString()).productCount;
  await (await findProduct(till, "Aguacate")).getByRole("button", { name: "Eliminar producto" }).click();
  await till.getByRole("dialog", { name: "Eliminar Producto" }).getByRole("button", { name: "Sí, confirmar" }).click();

  for (const page of [till, office]) {
    await openStore(page).click();
    await page.getByRole("complementary").getByRole("button", { name: "La Loma" }).click();
    await openStore(page, "La Loma").waitFor();
    await page.getByRole("button", { name: "Inventario", exact: true }).first().click();
    await page.getByText("Vela de la casa").first().waitFor();
  }
  const file = { name: "copia.json", mimeType: "application/json", buffer };
  await till.getByLabel("Restaurar copia de seguridad").setInputFiles(file);
  const preview = till.getByRole("dialog", { name: "Restaurar copia de seguridad" });
  await preview.getByText("copia.json").waitFor();
  // La Loma has none of the products in the copy, so the whole count is new to it.
  expect(await preview.getByRole("definition").allTextContents()).toEqual([`${count}`, `${count}`, "0"]);
  await preview.getByRole("button", { name: "Sí, continuar" }).click();
  await till.getByText(`Inventario mezclado: ${count} producto(s) nuevo(s).`).waitFor();

  await (await findProduct(office, "Aguacate")).waitFor();
  // Asks the cloud rather than a page, so it sees what was uploaded. The expected length is the
  // restored products plus the candle.
  const listNames = async (storeId: string) =>
    (await cloud.list("inventory")).filter((product) => product.storeId === storeId).map(({ name }) => name);
  // Each product is uploaded together with its photo.
  await expect.poll(() => listNames("la-loma"), { timeout: 2 * ONE_STEP.timeout }).toHaveLength(count + 1);
  // Restoring makes new products for La Loma and doesn't move those of the first store.
  expect(await listNames("la-esquina")).toContain("Agua 600 ml");
  // The bottles are on the other store's shelves.
  const bottles = (await cloud.list("inventory")).filter(({ name }) => name === "Agua 600 ml");
  expect(bottles.map(({ storeId, stock }) => [storeId, stock]).sort()).toEqual([
    ["la-esquina", 47],
    ["la-loma", 0],
  ]);
});

async function chooseAction(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await page.getByRole("menuitem", { name }).click();
}
