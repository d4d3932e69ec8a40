/*
 * Follows an import through two browsers of one owner: one fills in the editor step by step,
 * reloads before saving and then saves, and the other waits on the list for the saved row. The
 * helpers at the bottom drive the page and leave it ready for the next step. The assertions
 * compare the computed costs in the editor, in the PDF and on the second device.
 */
import { readFile } from "node:fs/promises";
import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { readPdfTexts } from "../src/core/documents/testing/readPdfTexts";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("an import is costed, survives a reload before it is saved, and is on the store's other devices then", async ({
  openTill,
}) => {
  const owner = await createOwner("imports@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { importsEnabled: true });
  const [till, other] = await Promise.all([openTill(owner), openTill(owner)]);
  await Promise.all([openImports(till), openImports(other)]);

  const editor = await startImport(till);
  await openStep(editor, "Costos");
  await editor.getByRole("button", { name: "Guardar" }).click();
  // The page moves the focus to the missing name.
  await till.getByText("Completa este dato.").waitFor();
  // Typing goes to whatever holds the focus, so this has to follow the wait above. The name is
  // also what the row is found by on the other device.
  await till.keyboard.type("Accesorios de julio");
  await openStep(editor, "Tasa");
  await editor.getByLabel("TRM oficial").fill("4000");
  await openStep(editor, "Productos");
  await addProduct(till, { Producto: "Audífonos", Cantidad: "100", "USD unidad": "2", "Precio venta COP": "15000" });
  await addProduct(till, { Producto: "Cargador", Cantidad: "50", "USD unidad": "4", "Precio venta COP": "30000" });
  await openStep(editor, "Costos");
  await editor.getByLabel("Costo total agencia").fill("820000");
  await till.reload();

  await openImports(till);
  // The returned locator isn't needed: `editor` looks the dialog up anew at each use, so it also
  // works after the reload.
  await startImport(till);
  // The reopened editor shows the step that was open before the reload.
  await editor.getByLabel("Costo total agencia").waitFor();
  await openStep(editor, "Productos");
  const headphones = editor.getByRole("article", { name: "Audífonos" });
  // Both products are worth US$ 200 (100 × 2 and 50 × 4), so each bears half of the 2.460.000
  // expected below: 1.230.000 / 100 = 12.300 a unit.
  await expect.poll(() => headphones.textContent(), ONE_STEP).toMatch(/Costo unidad\$\s12\.300Ganancia final/);

  await openStep(editor, "Agente");
  const download = till.waitForEvent("download");
  await editor.getByRole("button", { name: "Generar PDF" }).click();
  const texts = await readPdfTexts(await readFile(await (await download).path()));
  expect(texts).toEqual(expect.arrayContaining(["1. Audifonos", "TOTAL OPERACION USD", "US$ 400.00"]));
  // The agent's PDF must not reveal the unit cost, the sale price or the agency's cost. The dots
  // match whichever thousands separator is printed.
  expect(texts.join()).not.toMatch(/12.300|15.000|820.000/);

  await editor.getByRole("button", { name: "Guardar" }).click();
  await editor.waitFor({ state: "detached" });
  const onOther = other.getByRole("row", { name: /Accesorios de julio/ });
  await expect.poll(() => onOther.textContent(), ONE_STEP).toMatch(/Borrador.*US\$\s400.*\$\s2\.460\.000/);
});

async function openImports(page: Page): Promise<void> {
  // Works while the store has no saved import, because it waits for the text of the empty list.
  await page.getByRole("complementary").getByRole("button", { name: "Importaciones" }).click();
  await page.getByText("Crea tu primera importación").waitFor();
}

async function startImport(page: Page): Promise<Locator> {
  await page.getByRole("button", { name: "Nueva importación" }).click();
  return page.getByRole("dialog", { name: "Importación" });
}

const openStep = (editor: Locator, name: string) => editor.getByRole("tab", { name }).click();

async function addProduct(page: Page, fields: Record<string, string>): Promise<void> {
  await page.getByRole("button", { name: "Agregar producto" }).click();
  const product = page.getByRole("dialog", { name: "Agregar producto" });
  for (const [label, text] of Object.entries(fields)) await product.getByLabel(label, { exact: true }).fill(text);
  await product.getByRole("button", { name: "Guardar" }).click();
  await product.waitFor({ state: "detached" });
}
