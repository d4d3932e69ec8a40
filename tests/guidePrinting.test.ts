/*
 * Drives the screens that print shipping guides, from stored orders to the downloaded file. The
 * test writes five orders into the owner's cloud, one of which already has a guide, and prints
 * them together from the orders page. It reads the merged PDF back to count pages and find names,
 * then checks that nothing is left to print. Last, it marks one guide as pending again and
 * downloads that one alone. The helpers at the end draw the stand-alone label and open the two
 * menus by the texts people see.
 */
import { readFile } from "node:fs/promises";
import { PDFDocument } from "pdf-lib";
import type { Download, Page } from "playwright-core";
import { expect } from "vitest";
import { readPdfTexts } from "../src/core/documents/testing/readPdfTexts";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { describeQuotedOrder } from "./quotedOrder";
import { createOwner } from "./signIn";

const buyers = ["Eva Ruiz", "Tomás Peña", "Inés Vidal", "Luis Mora"];
/**
 * This buyer's order is the one that has a guide before the printing starts.
 */
const [guidedBuyer, guideLink] = ["Sara Gil", "https://carrier.test/label.pdf"];

test("all parcels that wait get their guides in one file, four to a page, and none is printed twice unasked", async ({
  openTill,
}) => {
  const owner = await createOwner("guide-printing@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.connectCarriers();
  const quoted = buyers.map((name, index) => describeQuotedOrder(`parcel-${index}`, name, "Envia"));
  const guided = describeQuotedOrder("guided", guidedBuyer, "Envia");
  // A number and a link make this an order with a guide, so the page counts it among the 5 to
  // print but not among the 4 without a guide.
  Object.assign(guided.shipping.envios99, { guideNumber: "777", guidePdfUrl: guideLink });
  for (const order of [...quoted, guided]) await cloud.write("orders", order.id, order);

  const page = await openTill(owner);
  // The label carries the buyer's name as text, so finding that name in the merged file proves
  // that this page went into it.
  const label = Buffer.from(await drawLabel(guidedBuyer));
  // The label comes from another origin, and the page's script may read it just because the answer
  // carries the CORS header.
  await page
    .context()
    .route(guideLink, (request) =>
      request.fulfill({ body: label, headers: { "Access-Control-Allow-Origin": "*" }, contentType: "application/pdf" }),
    );
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();

  // Four orders without a guide and one with a guide make 5.
  await openPrinting(page, 5);
  await page.getByRole("button", { name: "Imprimir guías pendientes" }).click();
  await page.getByText("Quorvi encontró 4 pedidos creados sin guía.").waitFor();
  for (const buyer of buyers) await page.getByRole("dialog").getByText(buyer, { exact: true }).waitFor();
  // The wait starts before the click, since a download that began earlier would be missed.
  const saving = page.waitForEvent("download");
  await page.getByRole("button", { name: "Sí, generar" }).click();
  const file = await readDownload(await saving);
  await page.getByText("5 guías incluidas y marcadas como impresas.").waitFor();
  // Five guides at four to a page need two pages: four on the first and one on the second.
  expect((await PDFDocument.load(file)).getPageCount()).toBe(2);
  const texts = (await readPdfTexts(file)).join("\n");
  for (const buyer of [...buyers, guidedBuyer]) expect(texts).toContain(buyer);
  await page.getByRole("button", { name: "Cancelar" }).click();
  // The count must have dropped from 5 to 0, which shows that the printed guides were marked.
  await openPrinting(page, 0);
  expect(await page.getByRole("button", { name: "Imprimir guías pendientes" }).isDisabled()).toBe(true);
  await page.getByRole("dialog", { name: "Guias 99Envios" }).getByRole("button", { name: "Cerrar" }).click();

  await openOrderMenu(page, guidedBuyer);
  await page.getByRole("menuitem", { name: "Marcar como pendiente de imprimir" }).click();
  await page.getByText("Guia marcada como pendiente de imprimir.").waitFor();
  await openOrderMenu(page, guidedBuyer);
  await page.getByRole("menuitem", { name: "Ver guía" }).click();
  const savingOne = page.waitForEvent("download");
  await page.getByRole("button", { name: "Sí, descargar" }).click();
  expect((await savingOne).suggestedFilename()).toBe("guia-99envios-QV-guided.pdf");
  await openOrderMenu(page, guidedBuyer);
  // This wait is the last check: after the download, the menu must offer to mark the guide as
  // pending again.
  await page.getByRole("menuitem", { name: "Marcar como pendiente de imprimir" }).waitFor();
});

async function drawLabel(text: string): Promise<Uint8Array> {
  const file = await PDFDocument.create();
  // The size is in points, 72 to an inch, which makes a label of about 10 by 15 cm.
  file.addPage([283, 425]).drawText(text, { x: 20, y: 300 });
  return file.save();
}

/**
 * The path becomes available when the download has finished, so the file is complete when it is
 * read.
 */
const readDownload = async (download: Download) => readFile(await download.path());

/**
 * The count is part of the name that is looked for, so this fails if the menu shows another
 * number.
 */
async function openPrinting(page: Page, count: number): Promise<void> {
  await page.getByRole("button", { name: "Acciones 99Envios" }).click();
  await page.getByRole("menuitem", { name: `Imprimir guias pendientes ${count} por gestionar` }).click();
}

async function openOrderMenu(page: Page, customer: string): Promise<void> {
  const card = page.getByRole("article").filter({ hasText: customer });
  await card.getByRole("button", { name: "Opciones del pedido" }).click();
}
