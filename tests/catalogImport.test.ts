/*
 * Imports a batch of 100 products from a sample shop on the test backend and follows it until the
 * next batch is offered. The batch is analysed, closed and recovered, then narrowed down in the
 * import dialog, after which the chosen products pass one by one through the normal product form.
 * Two are saved and the rest is cancelled, and the inventory and the reopened import show what
 * remained. `openImport` is used for each opening, while one locator serves throughout.
 */
import type { Locator, Page } from "playwright-core";
import { expect, inject } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { createOwner } from "./signIn";

test("another shop's page is read in batches; what is chosen is completed and saved with its photos, and comes only once", async ({
  openTill,
}) => {
  const owner = await createOwner("catalog-import@quorvi.test");
  const page = await openInventory(await openTill(owner, PHONE));
  const importing = await openImport(page);
  await importing.getByLabel("Enlace publico del catalogo o categoria").fill(`${inject("backendUrl")}/sample-shop/`);
  await importing.getByRole("radio", { name: "100" }).click();
  await importing.getByRole("button", { name: "Analizar lote de 100" }).click();

  // The batch is kept when the import is closed.
  await importing.getByRole("button", { name: "Cancelar" }).click();
  // The returned locator isn't needed: `importing` is looked up anew at each use and so finds the
  // reopened dialog.
  await openImport(page);
  await importing.getByRole("button", { name: "Recuperar lote pendiente" }).click();
  // One of the 100, the coffee, starts out unselected. Excluding the bag leaves 98, and combining
  // the coffee's photos doesn't raise the count, hence "Continuar con 98" below.
  await importing.getByText("99 seleccionados para revisar en Inventario").waitFor();
  const bag = importing.getByRole("article", { name: "Morral escolar" });
  await bag.getByRole("button", { name: "Excluir producto" }).click();
  // The store already has this product, so it isn't included without a question.
  const coffee = importing.getByRole("article", { name: "Café de origen 500 g" });
  await coffee.getByRole("button", { name: "Incluir producto" }).click();
  await page
    .getByRole("dialog", { name: "Producto coincidente" })
    .getByRole("button", { name: "Combinar solo las fotos" })
    .click();
  await coffee.getByText("Fotos combinadas").waitFor();
  await importing.getByRole("button", { name: "Continuar con 98" }).click();
  await importing.waitFor({ state: "hidden" });

  const form = page.getByRole("dialog", { name: "Nuevo Producto" });
  // The same dialog serves one product after another, so the name in its field is the sign that
  // the next product has arrived. Filling in the cost earlier could change the previous one.
  const awaitForm = (name: string) =>
    expect.poll(() => form.getByLabel("Nombre *").inputValue(), ONE_STEP).toBe(`Cuaderno cosido 100 hojas ${name}`);
  for (const colour of ["rojo", "naranja"]) {
    await awaitForm(colour);
    await form.getByLabel("Costo *").fill("5000");
    await form.getByRole("button", { name: "Guardar producto" }).click();
  }
  // A product that is already being saved can't be cancelled.
  await awaitForm("amarillo");
  await form.getByRole("button", { name: "Cancelar" }).click();
  await page.getByRole("button", { name: "Cancelar toda la importacion" }).click();
  const saved = await findProduct(page, "Cuaderno cosido 100 hojas naranja");
  await saved.locator("img").waitFor();

  await openImport(page);
  // The whole batch counts as processed, including what was excluded or cancelled, so the next one
  // goes on after it.
  await importing.getByText(/ 100 procesados/).waitFor();
  await importing.getByRole("button", { name: "Continuar siguiente lote" }).click();
  await importing.getByText("34 productos nuevos en este lote").waitFor();
});

/**
 * Expects the inventory to be on screen with its menu closed. The dialog isn't awaited here; the
 * caller's first action on it does that.
 */
async function openImport(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await page.getByText("Importar catalogo desde web o PDF").click();
  return page.getByRole("dialog", { name: "Importar catálogo" });
}
