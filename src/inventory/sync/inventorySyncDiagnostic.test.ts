/*
 * Checks what the diagnostic of a failed edit tells and what it keeps to itself, both when it is
 * built and when a stored one is read back. Everything runs on plain values, without a cloud or an
 * outbox.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, StockLot } from "../../goods/model/productRecord";
import { buildInventorySyncDiagnostic, sanitizeInventorySyncDiagnostic } from "./inventorySyncDiagnostic";

/**
 * The price 777, the name and the code 7701 are easy to find again: the first test searches the
 * whole diagnostic for them.
 */
const newLot: StockLot = { id: "b", quantity: 5, remaining: 5, price: 777, createdAt: "2026-02-01T00:00:00Z" };
const baseline: InventoryProduct = { id: "coffee", name: "Café", stock: 10, barcodes: [{ code: "7701", quantity: 3 }] };
const patch = { stock: 15, stockLots: [newLot], barcodes: baseline.barcodes };

test("a refused receipt is told in counts, without names, prices and codes", () => {
  // The edit goes from 10 to 15 and adds a lot of 5, so the difference matches the receipt. The
  // cloud has a lot with the same id but 9 units, which shows up as remoteReceiptQuantity.
  const current = { ...baseline, stock: 4, stockLots: [{ ...newLot, quantity: 9 }] };
  const error = new Error("[ING-03] El stock o sus precios cambiaron");
  const diagnostic = buildInventorySyncDiagnostic({
    baseline,
    patch,
    current,
    error,
    phase: "stock-command",
    isStockCommand: true,
  });
  expect(diagnostic).toMatchObject({
    phase: "stock-command",
    code: "ING-03",
    stockCommandRecognized: true,
    currentDocumentPresent: true,
    stock: { baseline: 10, requested: 15, remote: 4, requestedDelta: 5, deltaMatchesReceipt: true },
    lots: { addedCount: 1, priorLotsUnchanged: true, appendShapeValid: true, remoteReceiptQuantity: 9 },
    barcodes: { baselineUnits: 3, requestedUnits: 3, remoteUnits: 3, primaryCodeChanged: false },
  });
  expect(JSON.stringify(diagnostic)).not.toMatch(/Café|777|7701/);
  // A complete diagnostic has to come back from the sanitizer unchanged, nulls and texts included.
  expect(sanitizeInventorySyncDiagnostic(structuredClone(diagnostic))).toEqual(diagnostic);
});

test("before the cloud was read, nothing is said of its copy", () => {
  const diagnostic = buildInventorySyncDiagnostic({ baseline, patch, phase: "predecessor" });
  expect(diagnostic).toMatchObject({
    currentDocumentPresent: false,
    stock: { remote: null },
    lots: { remoteCount: null },
  });
  expect(diagnostic.componentMode).toEqual({ baseline: false, remote: null });
});

// A code counts only in brackets at the start of the message, and only up to ING-10.
test.each([
  { message: "[ING-08] El stock", code: "ING-08" },
  { message: "[ING-11] El stock", code: "inventory-sync-error" },
  { message: "ING-08 El stock", code: "inventory-sync-error" },
])("$message has the code $code", ({ message, code }) => {
  expect(buildInventorySyncDiagnostic({ error: new Error(message) }).code).toBe(code);
});

test("only what belongs into a diagnostic leaves the device with it", () => {
  // The unknown phase falls back to transaction-classify, the text "3" becomes a number, and
  // customer is dropped because a diagnostic has no such member.
  const stored = {
    schemaVersion: 1,
    domain: "inventory",
    phase: "x".repeat(300),
    customer: "Ana",
    lots: { addedCount: "3" },
  };
  const diagnostic = sanitizeInventorySyncDiagnostic(stored);
  expect(diagnostic).toMatchObject({ phase: "transaction-classify", lots: { addedCount: 3 } });
  expect(diagnostic).not.toHaveProperty("customer");
  expect(sanitizeInventorySyncDiagnostic({ ...stored, domain: "sales" })).toBeNull();
});
