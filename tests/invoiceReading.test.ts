/*
 * Gives drawn invoices to the reader's kit page and compares the data it returns with what was
 * printed. The studio makes the papers in the same browser, and the device reads them, first with
 * a network and then without. The offline part depends on two earlier steps: the service worker
 * has to control the page, and the reader has to report that it is ready.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { WORKER_PATH } from "../src/core/startup/freshFiles";
import type { InvoiceDraft } from "../src/suppliers/invoiceReader/invoiceDraft";
import { test } from "./browserTest";
import {
  drawLongPdf,
  drawScriptedPdf,
  type InvoiceFile,
  lockPdf,
  openStudio,
  packEndlessPdf,
  photographInvoice,
  printInvoice,
  scanInvoice,
} from "./invoices/drawnInvoices";
import { type PrintedInvoice, wholesalerLayout, workshopLayout } from "./invoices/invoiceLayouts";
import { openKit } from "./kitPage";

/**
 * The lines come to 222.000 + 100.800 + 70.800 = 393.600. The tax of 19% on that is 74.784, which
 * makes a total of 468.384.
 */
const INVOICE: PrintedInvoice = {
  number: "FEV2481",
  issuer: { name: "Distribuidora El Roble S.A.S.", taxId: "900.482.117-3" },
  issueDate: "2026-03-14",
  lines: [
    { code: "CAF-500", description: "Café molido 500 g", quantity: 12, unitPrice: 18_500 },
    { code: "PAN-110", description: "Panela redonda", quantity: 24, unitPrice: 4_200 },
    { code: "ACE-900", description: "Aceite de girasol", quantity: 6, unitPrice: 11_800 },
  ],
  taxPercent: 19,
};

/** The data that a shopkeeper relies on, as printed on the paper. */
const WHAT_IT_SAYS = {
  documentNumber: "FEV2481",
  issueDate: "2026-03-14",
  issuer: { taxId: "900.482.117-3" },
  totals: { subtotal: 393_600, tax: 74_784, total: 468_384 },
  lines: INVOICE.lines.map(({ quantity, unitPrice }) => ({ quantity, unitPrice, lineTotal: quantity * unitPrice })),
};

/** Reading a photo takes long while many tests run. */
const ONE_READING = { timeout: 90_000 };

/**
 * Waits for the output to fill, and so relies on the page emptying it when a new file is chosen. A
 * refusal arrives the same way, as an object with an `error`.
 */
async function read(page: Page, file: InvoiceFile): Promise<InvoiceDraft & { error?: string }> {
  await page.getByLabel("Factura", { exact: true }).setInputFiles(file);
  const result = page.getByLabel("Se leyó");
  await expect.poll(() => result.innerText(), ONE_READING).not.toBe("");
  return JSON.parse(await result.innerText());
}

test("invoices are read on the device, also without a network, and what can't be read is refused in a sentence", async ({
  browser,
  openDevice,
}) => {
  const device = await openDevice({ serviceWorkers: "allow" });
  const page = await openKit(device, "InvoiceReading");
  // With `void` the page returns nothing, so the test goes on without waiting for the
  // registration. The wait for a controller comes further down.
  await page.evaluate((worker) => void navigator.serviceWorker.register(worker, { scope: "/" }), WORKER_PATH);
  const studio = await openStudio(browser);

  const printed = await read(page, await printInvoice(studio, workshopLayout(INVOICE)));
  expect(printed).toMatchObject({ ...WHAT_IT_SAYS, source: { textMode: "embedded" }, warnings: [] });

  const cantOpen = "No fue posible abrir el PDF. Confirma que no esté dañado ni protegido con contraseña.";
  expect(await read(page, await lockPdf())).toEqual({ error: cantOpen });
  expect(await read(page, await packEndlessPdf())).toEqual({ error: cantOpen });
  // One page more than the limit of 10.
  expect(await read(page, await drawLongPdf(11))).toEqual({ error: "La factura tiene 11 páginas. El límite es 10." });
  expect((await read(page, await drawScriptedPdf())).error).toContain("El PDF trae un programa");
  const inTheDark = await photographInvoice(studio, wholesalerLayout(INVOICE), { darkness: 0.9 });
  expect((await read(page, inTheDark)).error).toContain("La foto no tiene luz suficiente");

  // Until the worker controls the page, requests go past it and nothing would answer them offline.
  await page.waitForFunction(() => navigator.serviceWorker.controller, undefined, ONE_READING);
  await page.getByRole("button", { name: "Preparar sin conexión" }).click();
  // Cutting the network before the reader is ready would leave it without what it still has to
  // load.
  await expect.poll(() => page.getByLabel("Estado").innerText(), ONE_READING).toContain('"ready":true');
  await device.setOffline(true);

  const inShadow = await photographInvoice(studio, wholesalerLayout(INVOICE), { tilt: -7, hasShadow: true });
  // The same data is expected from three sources: text embedded in the PDF, a photo read by OCR,
  // and a scan that combines both over two pages.
  expect(await read(page, inShadow)).toMatchObject({ ...WHAT_IT_SAYS, source: { textMode: "ocr" } });
  const sheet = await scanInvoice(studio, wholesalerLayout(INVOICE));
  expect(await read(page, sheet)).toMatchObject({ ...WHAT_IT_SAYS, source: { textMode: "hybrid", pageCount: 2 } });
  await studio.close();
});
