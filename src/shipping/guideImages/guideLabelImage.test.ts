/*
 * Checks the size and number of pages in the label made for buyers, for a carrier whose page is
 * cut, one whose page is kept and one whose sheets are joined.
 */
import { PDFDocument } from "pdf-lib";
import { expect, test } from "vitest";
import { buildGuideLabelPdf } from "./guideLabelImage";

test.each([
  { text: "the upper half of a sheet, as it reads", carrierName: "Servientrega", paper: [612, 792], size: [602, 379] },
  { text: "a label as it is", carrierName: "Envia", paper: [283, 425], size: [283, 425] },
  { text: "both of TCC's sheets as one", carrierName: "TCC", paper: [612, 792], size: [612, 792] },
])("buyers get $text", async ({ carrierName, paper: [width = 0, height = 0], size }) => {
  const guide = await PDFDocument.create();
  // Two pages show the difference: other carriers' labels use only the first, while TCC's are both
  // put on one sheet.
  for (const _ of ["first", "second"]) guide.addPage([width, height]).drawText("Guía");
  const file = new Blob([(await guide.save()) as Uint8Array<ArrayBuffer>]);
  const label = await buildGuideLabelPdf({ shipping: { envios99: { carrierName } } }, file);
  const pages = (await PDFDocument.load(await label.arrayBuffer())).getPages();
  // Sizes are rounded because a cut may leave fractions of a point.
  expect(pages.map((page) => [page.getWidth(), page.getHeight()].map(Math.round))).toEqual([size]);
});
