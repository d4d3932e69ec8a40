/*
 * A browser test follows one payment on a loan that the store has granted. The receipt is copied
 * as a picture, the statement is read back from its PDF, and the debt is saved as a file that the
 * same till then opens as the other side would. What was money to collect must come back as money
 * owed, with the same balance. The two helpers start their wait or open their menu first, so each
 * step can be written as one action.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { readPdfTexts } from "../src/core/documents/testing/readPdfTexts";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("what was paid of a loan goes to the other side as a picture, a PDF and a file that its Quorvi opens", async ({
  openTill,
}) => {
  const owner = await createOwner("debt-files@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  const now = new Date().toISOString();
  // The expected figures follow from 2 percent for each instalment. Twelve equal payments on
  // 1.000.000 are 94.560 each. The first holds 20.000 of interest and 74.560 of principal, which
  // leaves 925.440.
  await cloud.write("finance_debts", "loan", {
    id: "loan",
    storeId: "la-esquina",
    name: "Préstamo a Rosa",
    direction: "charge",
    mode: "credit",
    principal: 1_000_000,
    totalInstallments: 12,
    annualRate: 2,
    affectsFinance: false,
    nextDueDate: now,
    createdAt: now,
    updatedAt: now,
  });
  // Without these permissions the browser could refuse to put the picture on the clipboard.
  const till = await openTill(owner, { permissions: ["clipboard-read", "clipboard-write"] });
  await till.getByRole("button", { name: "Finanzas", exact: true }).click();
  await till.getByRole("button", { name: "Abrir menú de Finanzas" }).click();
  await till.getByText("Deudas", { exact: true }).click();
  await till.getByText("Mis cobros", { exact: true }).click();

  await till.getByRole("button", { name: "Recibir", exact: true }).click();
  await till.getByText("Comprobante listo").waitFor();
  await till.getByRole("button", { name: "Compartir", exact: true }).click();
  await till.getByText("Imagen del pago copiada al portapapeles.").waitFor();

  await till.getByText("Préstamo a Rosa").first().click();
  const statement = await download(till, "Exportar PDF");
  // The name loses its accent and its spaces in the filename. The text within the PDF has no
  // accent either.
  expect(statement.filename).toBe("Cobro-Prestamo-a-Rosa.pdf");
  const texts = await readPdfTexts(statement.content);
  expect(texts).toEqual(expect.arrayContaining(["Prestamo a Rosa", "$ 925.440", "Pago recibido", "-$ 94.560"]));
  // The new window can open as soon as the button is pressed, so the wait for it comes first.
  const opened = till.waitForEvent("popup");
  await till.getByRole("button", { name: "Abrir", exact: true }).click();
  await opened;
  await till.getByRole("button", { name: "Cerrar aviso de PDF" }).click();
  await till.getByRole("button", { name: "Cerrar", exact: true }).click();

  await chooseFromMenu(till, "Compartir archivo de creditos");
  await till.getByRole("checkbox", { name: "Préstamo a Rosa" }).click();
  const file = await download(till, "Compartir");
  // As with the download, the wait for the file chooser has to be there before the menu opens it.
  const choosing = till.waitForEvent("filechooser");
  await chooseFromMenu(till, "Añadir desde archivo");
  // The file is handed over without a type, as a system may do for an unknown extension, so the
  // page can't rely on one.
  await (await choosing).setFiles({ name: file.filename, mimeType: "", buffer: file.content });
  await till.getByText("Guardar como Creditos").click();
  await till.getByRole("button", { name: "Guardar", exact: true }).click();
  await till.getByText("1 credito guardado.").waitFor();
  // The loan was listed under "Mis cobros" for the lender. The imported copy belongs under "Mis
  // deudas", still at 925.440.
  await till.getByText("Mis deudas", { exact: true }).click();
  await till.getByText("Préstamo a Rosa").first().waitFor();
  await till.getByText("$ 925.440").first().waitFor();
});

async function chooseFromMenu(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Opciones de deudas" }).click();
  await page.getByRole("menuitem", { name }).click();
}

/** Presses the button and returns the file that is saved. */
async function download(page: Page, buttonName: string): Promise<{ filename: string; content: Buffer }> {
  // The exact name matters here: "Compartir" is also the start of the menu item "Compartir archivo
  // de creditos".
  const saving = page.waitForEvent("download");
  await page.getByRole("button", { name: buttonName, exact: true }).click();
  const file = await saving;
  return { filename: file.suggestedFilename(), content: await readFile(await file.path()) };
}
