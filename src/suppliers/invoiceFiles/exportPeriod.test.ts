/*
 * Checks which supplier invoices an export covers, how long they count as kept, and how the
 * archive names and lists them. The period tests go from a year, a text or two dates to the first
 * day, last day and label that the archive's name uses. The next tests give small purchases to the
 * period and retention checks, which read different dates. The last one takes a normalized
 * purchase through an index row to the two index files.
 */
import { expect, test } from "vitest";
import { normalizeSupplierPurchase } from "../purchases";
import { buildIndexFiles, buildIndexRow } from "./archiveEntries";
import {
  buildSupplierInvoicesZipName,
  type GivenPeriod,
  isPurchaseInInvoicePeriod,
  isWithinInvoiceRetention,
  normalizeInvoiceExportPeriod,
} from "./exportPeriod";

const thisYear = String(new Date().getFullYear());

test.each<{ given: GivenPeriod; period: string[] }>([
  { given: 2024, period: ["2024-01-01", "2024-12-31", "2024"] },
  { given: "nunca", period: [`${thisYear}-01-01`, `${thisYear}-12-31`, thisYear] },
  {
    given: { startDate: "2025-06-30", endDate: "2025-01-01" },
    period: ["2025-01-01", "2025-06-30", "2025-01-01_a_2025-06-30"],
  },
  { given: { startDate: "2025-03-04", endDate: "2025-03-04" }, period: ["2025-03-04", "2025-03-04", "2025-03-04"] },
])("$given is a period", ({ given, period }) => {
  // Comparing the values alone relies on both returns listing the start, the end and the label in
  // that order.
  expect(Object.values(normalizeInvoiceExportPeriod(given))).toEqual(period);
});

test("the archive is named after the store and its period", () => {
  const name = buildSupplierInvoicesZipName({ year: 2025, storeName: "Tienda Doña Ana" });
  expect(name).toBe("quorvi-facturas-proveedores-Tienda-Dona-Ana-2025.zip");
});

/**
 * Months count from zero, so at(2025, 11, 31, 23, 30) is 31 December, 23:30 by the device's clock.
 * West of Greenwich the resulting UTC text can already say 2026.
 */
const at = (...time: [number, number, number, number?, number?]) => new Date(...time).toISOString();

test("an invoice belongs to its own year: by the shop's clock, or by the day that it says", () => {
  const evening = { createdAt: at(2025, 11, 31, 23, 30) };
  expect([2025, 2026].map((year) => isPurchaseInInvoicePeriod(evening, year))).toEqual([true, false]);
  // An empty purchase date falls through to the creation time, so the upload in January doesn't
  // move the invoice to 2026.
  const sentLater = { ...evening, purchaseDate: "", invoiceAsset: { uploadedAt: at(2026, 0, 2) } as never };
  expect([2025, 2026].map((year) => isPurchaseInInvoicePeriod(sentLater, year))).toEqual([true, false]);
  // The invoice was scanned in January, so the two years for which it is kept begin then.
  const scanned = { invoiceDate: "2025-12-30", createdAt: at(2026, 0, 3) };
  expect([2025, 2026].map((year) => isPurchaseInInvoicePeriod(scanned, year))).toEqual([true, false]);
  expect(isWithinInvoiceRetention(scanned, new Date(2028, 0, 1))).toBe(true);
});

test.each([
  { createdAt: at(2023, 2, 4, 10, 0), isKept: true },
  { createdAt: at(2023, 2, 4, 9, 59), isKept: false },
  { createdAt: "2023-03-04", isKept: true },
  { createdAt: "2023-03-03", isKept: false },
  { createdAt: "ayer", isKept: true },
])("two years later, an invoice of $createdAt is kept: $isKept", ({ createdAt, isKept }) => {
  // The limit is 4 March 2023 at 10:00. A bare day counts until 23:59:59.999, so "2023-03-04"
  // passes, and a text without a readable time is kept.
  expect(isWithinInvoiceRetention({ createdAt }, new Date(2025, 2, 4, 10, 0))).toBe(isKept);
});

test("the archive says of each invoice what it was for, and a spreadsheet can add up what it cost", () => {
  const asset = { fileName: "../../factura.pdf" } as never;
  const purchase = normalizeSupplierPurchase({
    id: "p1",
    supplierId: "sup",
    supplierNameSnapshot: 'Café "El Sur", SAS',
    createdAt: at(2026, 11, 31, 19, 5),
    items: [{ productId: "tea", productName: "Té & hierbas", quantity: 1, unitCost: 1_234.56 }],
    total: 1_234.56,
    invoiceAsset: asset,
  });
  const row = buildIndexRow(purchase, new Set());
  // Slashes in the file's name become hyphens, so "../../" can't add folders to the path.
  expect(row.archivo).toBe("Caf-El-Sur-SAS/2026-12-31190500_1235_T-hierbas/..-..-factura.pdf");
  const [table, data] = buildIndexFiles([row]);
  expect(table?.data.split("\n")).toHaveLength(2);
  // Quotes within a value are doubled. The table rounds 1234.56 to 1235, while the JSON file keeps
  // the cents.
  expect(table?.data).toContain('"Café ""El Sur"", SAS","p1","1235","Té & hierbas"');
  expect(data?.data).toContain('"valor": 1234.56');
});
