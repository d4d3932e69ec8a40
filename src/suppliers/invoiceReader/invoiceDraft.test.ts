/*
 * Pins down how loose values become a complete draft. The small cleaners for confidences, texts,
 * numbers and places come first, then a single line, and at the end whole drafts that pass through
 * all of them. Malformed input mostly turns into an empty value, while too many lines make the
 * call throw.
 */
import { expect, test } from "vitest";
import {
  buildInvoiceFieldReading,
  cleanInvoiceText,
  confidenceLevelOf,
  normalizeConfidence,
  normalizeInvoiceDraftLine,
  toNullableNumber,
} from "./draftLine";
import { normalizeInvoiceDraft, toConfirmedInvoiceDraft } from "./invoiceDraft";

test("a confidence is a part of one, also when it was given as a percentage", () => {
  // Above 1 a value is divided by 100 and then kept within 0 and 1: 85 gives 0.85, 1.2 gives
  // 0.012, and 150 gives 1.5, which is capped at 1. Exactly 1 stays whole.
  const given = [85, 1, 1.2, 150, -1, "sin dato", undefined];
  expect(given.map(normalizeConfidence)).toEqual([0.85, 1, 0.012, 1, 0, 0, 0]);
  // The lower bounds belong to their level, so 0.65 is still medium and 0.649 is low.
  expect([0.9, 0.65, 0.649, 0].map(confidenceLevelOf)).toEqual(["high", "medium", "low", "none"]);
});

test("texts are one clean line, and a number that nobody wrote isn't zero", () => {
  // The cut comes after the cleaning: "Café molido 5" is exactly 13 characters, none of them spent
  // on control characters or doubled spaces.
  expect(cleanInvoiceText("\0 Café\t\x7f molido \n 500 g ", 13)).toBe("Café molido 5");
  expect(["", null, "0", "  ", "1,5", 2.5].map(toNullableNumber)).toEqual([null, null, 0, 0, null, 2.5]);
});

test("a reading without a usable place has none", () => {
  const bounds = { x: 1, y: 2, width: 3, height: 4 };
  expect(buildInvoiceFieldReading("FE-1", { confidence: 0.7, source: "pdf", page: 2, bounds })).toEqual({
    value: "FE-1",
    confidence: 0.7,
    confidenceLabel: "medium",
    source: "pdf",
    page: 2,
    bounds,
  });
  // Page 0.5 isn't a whole page, and one NaN coordinate discards the entire bounds.
  const lost = buildInvoiceFieldReading(null, { page: 0.5, bounds: { ...bounds, x: Number.NaN } });
  expect(lost).toEqual({ value: null, confidence: 0, confidenceLabel: "none", source: "", page: null, bounds: null });
});

test("a line wants to be looked at unless it says otherwise", () => {
  expect(normalizeInvoiceDraftLine({ unitPrice: "" })).toMatchObject({
    discount: 0,
    tax: 0,
    unitPrice: null,
    requiresReview: true,
  });
  expect(normalizeInvoiceDraftLine({ requiresReview: false }).requiresReview).toBe(false);
});

test("an empty draft has every part, and a full one keeps what it says", () => {
  const empty = normalizeInvoiceDraft({});
  expect(empty).toMatchObject({ contractVersion: 1, direction: "inbound", currency: "COP", lines: [], fields: {} });
  expect(empty.totals).toEqual({ subtotal: null, discount: 0, tax: 0, charges: 0, total: null });

  const originalFile = new File(["x"], "factura.pdf");
  const fields = { total: buildInvoiceFieldReading(5_000) };
  // The first and last warnings differ only by a double space, so they become duplicates once
  // cleaned.
  const warnings = ["Revisa  el total.", "", "Revisa el total."];
  const draft = normalizeInvoiceDraft({ direction: "outbound", currency: "usd", fields, warnings, originalFile });
  expect(draft).toMatchObject({ direction: "outbound", currency: "USD", warnings: ["Revisa el total."] });
  expect(draft.originalFile).toBe(originalFile);
  // Confirming normalizes the draft a second time, which must change nothing but the file.
  expect(toConfirmedInvoiceDraft(draft)).toEqual({ ...draft, originalFile: null });
});

test("an invoice with too many products is refused, never cut", () => {
  const listLines = (length: number) => Array.from({ length }, () => ({}));
  expect(normalizeInvoiceDraft({ lines: listLines(100) }).lines).toHaveLength(100);
  expect(() => normalizeInvoiceDraft({ lines: listLines(101) })).toThrow(
    "La factura contiene mas de 100 lineas. Dividela o solicita procesamiento asistido; Quorvi no truncara productos.",
  );
});
