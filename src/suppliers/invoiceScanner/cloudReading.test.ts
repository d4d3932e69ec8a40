/*
 * Follows the cloud's second reading of an invoice photo from the decision to offer it to the
 * choice between both drafts. One local draft is the base, and the cases spread other fields over
 * a copy of it. The cloud's replies are written out by hand as words, text and a page count.
 */
import { expect, test } from "vitest";
import { type InvoiceDraft, normalizeInvoiceDraft } from "../invoiceReader/invoiceDraft";
import {
  buildCloudOcrDraft,
  cloudOcrResponseToPages,
  cloudVerticesToBounds,
  preferCloudDraft,
  shouldOfferCloudOcr,
} from "./cloudReading";

const photo = new File(["…"], "factura.jpg", { type: "image/jpeg" });
const local = normalizeInvoiceDraft({
  source: { kind: "image" },
  originalFile: photo,
  confidence: 0.5,
  fingerprint: "local",
  direction: "outbound",
});

// The base draft's 0.5 lies under the threshold of 0.75, which itself counts as good enough. The
// 60 must be scaled down first, or it would exceed the threshold.
test.each<[string, Partial<InvoiceDraft>, boolean]>([
  ["a weak photo", {}, true],
  ["a percentage", { confidence: 60 }, true],
  ["a photo that was read well enough", { confidence: 0.75 }, false],
  ["a PDF", { originalFile: new File(["…"], "factura.pdf", { type: "application/pdf" }) }, false],
  ["a draft without its file", { originalFile: null }, false],
  ["the cloud's own reading", { source: { ...local.source, kind: "cloud-vision" } }, false],
])("the cloud is offered for %s: %o %s", (_, fields, isOffered) => {
  expect(shouldOfferCloudOcr({ ...local, ...fields })).toBe(isOffered);
});

test("a word's box lies on the page, and has a size", () => {
  const corners = [{ x: 0.5, y: 0.1 }, { x: 1.2, y: 0.1 }, { x: 1.2, y: 0.125 }, { x: 0.5 }];
  // The x of 1.2 is cut to 1 and the missing y counts as 0, so the box spans 500 to 1000 across
  // and 0 to 125 down.
  expect(cloudVerticesToBounds({ vertices: corners })).toEqual({ x: 500, y: 0, width: 500, height: 125 });
  expect(cloudVerticesToBounds({ vertices: [{ x: 0.5, y: 0.5 }] })).toEqual({ x: 500, y: 500, width: 1, height: 1 });
  expect(cloudVerticesToBounds({ vertices: [] })).toBeNull();
});

test("lines of text stand in for words without a place", () => {
  // One word has no corners and the other no visible text. Both are dropped, which makes the
  // reply's text the source of the rows.
  const words = [{ text: "sin lugar" }, { text: " ", vertices: [{ x: 0, y: 0 }] }];
  const [page] = cloudOcrResponseToPages({ words, text: "Factura 1\r\n\n  IVA \nTotal 20000" });
  // Blank lines go before the rows are placed, so IVA is at 24 × 1. Nine characters of width 8
  // give 72.
  expect(page?.items.map(({ text, y, width }) => [text, y, width])).toEqual([
    ["Factura 1", 0, 72],
    ["IVA", 24, 24],
    ["Total 20000", 48, 88],
  ]);
});

test("the cloud's draft is the same invoice, and replaces the device's only when it is better", async () => {
  const text = "Factura de venta No. FE-1042\nFecha: 2026-12-20\nNIT 900.123.456-7";
  const cloud = await buildCloudOcrDraft({ text, pageCount: 0 }, local);
  expect(cloud).toMatchObject({
    documentNumber: "FE-1042",
    fingerprint: "local",
    direction: "outbound",
    originalFile: photo,
    source: { kind: "cloud-vision", fileName: "factura.jpg", mimeType: "image/jpeg", pageCount: 1 },
  });
  expect(cloud.warnings.at(-1)).toContain("requiriendo revision humana");
  const creditNote = { text: text.replace("Factura de venta", "Nota crédito") };
  expect((await buildCloudOcrDraft(creditNote, { ...local, direction: "inbound" })).direction).toBe("outbound");
  expect(preferCloudDraft(local, cloud)).toBe(true);
  // An equal score isn't enough, so a tie keeps the first draft.
  expect(preferCloudDraft(cloud, cloud)).toBe(false);
});

test("a picture in which the cloud finds nothing keeps the device's reading", async () => {
  const found = normalizeInvoiceDraft({ ...local, documentNumber: "FE 1042" });
  expect(preferCloudDraft(found, await buildCloudOcrDraft({}, found))).toBe(false);
  await expect(buildCloudOcrDraft({}, { ...local, originalFile: null })).rejects.toThrow(
    "invoice-scanner-cloud-original-required",
  );
});
