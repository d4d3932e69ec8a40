/*
 * Runs one owner's stores on two devices: the first administers a branch, and the second sells in
 * it. The branch is created and filled before the second device opens. After that, archiving,
 * reactivating and deleting happen on the first, and the test waits until the second shows each
 * change before it goes on.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, openStore } from "./signIn";

test("a branch is filled from the first store, sells, and is left everywhere when it is deleted", async ({
  openTill,
}) => {
  const owner = await createOwner("branches@quorvi.test");
  const page = await openTill(owner);
  await openStores(page);
  // Typed in small letters, while the case-sensitive pattern in the question before the deletion
  // expects La Loma. The name must therefore be capitalised on the way.
  await createBranch(page, "la loma");
  const question = page.getByRole("dialog", { name: "Importar desde otra tienda" });
  await question.getByLabel("Importar inventario").check();
  await question.getByLabel("Copiar también las existencias").check();
  await question.getByRole("button", { name: "Importar" }).click();
  await page.getByText("Importacion completada").waitFor();

  // Opened after the import is complete, so that this device finds the branch already filled.
  const other = await openTill(owner);
  await openBranch(other, "La Loma");
  await other.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  await other.getByRole("button", { name: "Procesar" }).click();
  await other.getByText(/^Venta QV-/).waitFor();

  const branch = page.getByRole("listitem", { name: "La Loma" });
  await branch.getByRole("button", { name: "Archivar tienda" }).click();
  await confirm(page);
  // The store may be reactivated only after this heading has appeared. Otherwise the other device
  // could miss the archived state, and the wait would time out.
  await other.getByRole("heading", { name: "Tienda archivada" }).waitFor();
  await branch.getByRole("button", { name: "Reactivar" }).click();
  // Here the locator is only awaited, not pressed: the name of the store in use must be back on
  // the screen.
  await openStore(other, "La Loma").waitFor();

  await branch.getByRole("button", { name: "Eliminar tienda" }).click();
  await page.getByText(/^Vas a eliminar La Loma con todos/).waitFor();
  await confirm(page);
  // Both are told for seconds alone, and either may hear of it first.
  await Promise.all([
    page.getByText("Tienda eliminada completamente").waitFor(),
    other.getByText("La Loma fue eliminada desde otro dispositivo.").waitFor(),
  ]);
  await openStore(other, "La Esquina").waitFor();
  // A count doesn't wait for the page to change. It can be read at once because the message about
  // the complete deletion has already appeared.
  expect(await branch.count()).toBe(0);
  expect(await openStore(page, "La Esquina").count()).toBe(1);
});

async function openStores(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Administración" }).click();
  await page.getByRole("button", { name: "Tiendas y limpieza" }).click();
}

/**
 * Ends with the notice dismissed and leaves the question about the import to the caller.
 */
async function createBranch(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Crear tienda" }).click();
  await page.getByLabel("Nombre de la tienda").fill(name);
  await page.getByLabel("Dirección").fill("Calle 1 # 2-3");
  await page.getByRole("button", { name: "Guardar nueva tienda" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();
}

/** Opens a branch for the first time, and answers the question what kind of business it is. */
async function openBranch(page: Page, name: string): Promise<void> {
  await openStore(page).click();
  await page.getByRole("complementary").getByRole("button", { name }).click();
  await page.getByRole("button", { name: /Tiendas y minimercados/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("button", { name: "Preparar mi negocio" }).click();
}

/**
 * Archiving and deleting ask with the same button, so this serves both. It returns the promise of
 * the press, which callers have to await.
 */
const confirm = (page: Page) => page.getByRole("button", { name: "Sí, confirmar" }).click();
