/*
 * Checks how texts are reduced to what the PDF's built-in fonts can write, and how they are
 * shortened to a column's width.
 */
import { PDFDocument, StandardFonts } from "pdf-lib";
import { expect, test } from "vitest";
import { fitPdfText, toPdfSafeText } from "./pdfText";

test.each([
  ["Año menú", "Ano menu"],
  ["Tubo 1½", "Tubo 1½"],
  ["Broca 1⅛", "Broca 1 1/8"],
  ["Talla 2–4", "Talla 2-4"],
  ["Café ☕", "Cafe"],
])("%s is written %s", (text, written) => {
  expect(toPdfSafeText(text)).toBe(written);
});

test("what is too long for its column ends in dots, and nothing is a dash", async () => {
  const font = await (await PDFDocument.create()).embedFont(StandardFonts.Helvetica);
  expect(fitPdfText("Arroz", 50, font, 6.8)).toBe("Arroz");
  expect(fitPdfText("Arroz integral de grano largo", 50, font, 6.8)).toMatch(/^Arroz integ.*\.\.\.$/);
  // Not even the dots fit here, but shortening stops at one letter, so the result may be wider
  // than its column.
  expect(fitPdfText("Arroz", 1, font, 6.8)).toBe("A...");
  expect(fitPdfText(" ", 50, font, 6.8)).toBe("-");
});
