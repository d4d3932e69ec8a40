/*
 * Gives one product three stock movements, a voided order, a sale and a delivery, and checks their
 * rows in the PDF report. The voided order is written to the cloud before the till opens, while
 * the other two are made in the till. The expected figures all start from the stock read at the
 * beginning, so the order of the steps decides the numbers in each row.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { readPdfTexts } from "../src/core/documents/testing/readPdfTexts";
import { test } from "./browserTest";
import { findProduct, openInventory } from "./inventoryPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("what was sold, received and voided in a period comes out as a PDF, also what this device has never listed", async ({
  openTill,
}) => {
  const owner = await createOwner("movement-report@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const [water] = (await cloud.list("inventory")).filter(({ name }) => name === "Agua 600 ml");
  const stock = Number(water?.stock);
  // The order took 3 units and its cancellation gave them back, so the stock itself needs no
  // change: with 20 in stock, the plan goes from 17 to 20. It is dated a minute before its
  // cancellation.
  await cloud.write("orders", "regretted", {
    id: "regretted",
    storeId: "la-esquina",
    orderNumber: "QV-9",
    customerName: "Martín Gómez",
    total: 6_600,
    status: "canceled",
    canceledAt: new Date().toISOString(),
    canceledByProfileName: "Ana Torres",
    date: new Date(Date.now() - 60_000).toISOString(),
    inventoryDispatch: { policyVersion: 1, stockApplied: true },
    items: [{ productId: String(water?.id), name: "Agua 600 ml", price: 2_200, quantity: 3 }],
    inventoryRollbackPlan: [{ productId: String(water?.id), before: { stock: stock - 3 }, after: { stock } }],
  });
  const till = await openTill(owner);
  await till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Carrito vacío").waitFor();

  await openInventory(till);
  // The sale has already taken one unit, so these 6 lead from stock - 1 to stock + 5.
  await receive(till, "Agua 600 ml", 6);
  await till.getByRole("button", { name: "Mas acciones de inventario" }).click();
  await till.getByRole("menuitem", { name: "Informe de movimientos" }).click();
  const dialog = till.getByRole("dialog", { name: "Informe de movimientos" });
  await dialog.getByRole("button", { name: /^Productos/ }).click();
  await till.getByRole("button", { name: /^Escoger productos/ }).click();
  await dialog.getByRole("button", { name: /^Seleccionar productos/ }).click();
  const picker = till.getByRole("dialog", { name: "Seleccionar productos" });
  // Misspelt on purpose: the search has to find "Agua 600 ml" all the same.
  await picker.getByRole("searchbox").fill("ahua 600");
  await picker.getByRole("button", { name: "Agua 600 ml" }).click();
  await picker.getByRole("button", { name: "Listo" }).click();

  // The wait for the download begins before the click that causes it, as does the wait for the
  // popup below.
  const saving = till.waitForEvent("download");
  await dialog.getByRole("button", { name: "Generar PDF" }).click();
  const report = await saving;
  // The first date must fall on the first of a month; the second may be any day.
  expect(report.suggestedFilename()).toMatch(/^la-esquina-movimientos-\d{4}-\d\d-01-\d{4}-\d\d-\d\d\.pdf$/);
  const texts = (await readPdfTexts(await readFile(await report.path()))).join(" ");
  // After the name come units in, units out, stock before, stock after and the difference. With 20
  // in stock, the rows end in "3 - 17 20 3", "- 1 20 19 -1" and "6 - 19 25 6".
  expect(texts).toContain(`Anulacion de pedido QV-9 Ana Torres 3 - ${stock - 3} ${stock} 3`);
  // The sale's number is made by the till, so a pattern stands in its place.
  expect(texts).toMatch(new RegExp(`Venta \\S+ Ana Torres - 1 ${stock} ${stock - 1} -1`));
  expect(texts).toContain(`Entrada manual Agregar stock Ana Torres 6 - ${stock - 1} ${stock + 5} 6`);

  const opened = till.waitForEvent("popup");
  await till.getByRole("button", { name: "Abrir PDF" }).click();
  await opened;
});

/**
 * Saving brings two more questions, and the stock counts as received only after both are answered.
 * The form must be gone before the caller goes on to the page beneath it.
 */
async function receive(page: Page, name: string, units: number): Promise<void> {
  const product = await findProduct(page, name);
  await product.getByRole("button", { name: "Añadir stock" }).click();
  const form = page.getByRole("dialog", { name: "Añadir stock" });
  await form.getByLabel("Cantidad a sumar").fill(String(units));
  await form.getByRole("button", { name: "Guardar stock" }).click();
  await page.getByRole("button", { name: "Se mantiene igual" }).click();
  await page.getByRole("button", { name: "Agregar stock al código existente" }).click();
  await form.waitFor({ state: "detached" });
}
