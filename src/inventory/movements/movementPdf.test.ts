/*
 * Checks the PDF report and the texts around it. One movement row, built by the real row builder,
 * is repeated to fill pages, and the finished file is loaded again to count them. Smaller tests
 * fix how quantities, restaurant wording and file names are written.
 */
import { PDFDocument } from "pdf-lib";
import { expect, test } from "vitest";
import { buildMovementReportFileName } from "./generateReport";
import { buildInventoryMovementPdf } from "./movementPdf";
import { formatMovementQuantity } from "./movementQuantity";
import { buildInventoryMovementRow } from "./movementRow";
import { toRestaurantMovementWording } from "./movementTexts";

// The counts lie on both sides of a page break: the first page holds 14 rows and a later one 16,
// so 30 rows fill two pages exactly and the 31st opens a third.
test.each([
  { rows: 14, pages: 1 },
  { rows: 15, pages: 2 },
  { rows: 30, pages: 2 },
  { rows: 31, pages: 3 },
])("$rows movements fill $pages pages", async ({ rows, pages }) => {
  // The default runs if the builder returns no row. Time 0 is a valid moment, not a missing one.
  const [row = expect.fail()] = buildInventoryMovementRow({
    id: "sale:1:0",
    time: 0,
    type: "exit",
    source: "Venta",
    quantity: 1,
    responsible: "",
    notes: "",
    productId: "tea",
    productName: "Té 茶 ☕ – “suelto”",
    sku: "",
    variantName: "",
    reference: "V-1",
  });
  const file = await buildInventoryMovementPdf({ rows: Array(rows).fill(row), restaurantMode: rows === 15 });
  const document = await PDFDocument.load(await file.arrayBuffer());
  expect(document.getPageCount()).toBe(pages);
});

// The second sum gives about -0.00000000000000003, which must not appear as "-0".
test("quantities have up to three decimals", () => {
  expect([1_234.5678, 0.3 - 0.1 - 0.2].map(formatMovementQuantity)).toEqual(["1.234,568", "0"]);
});

test("a restaurant has its own words", () => {
  const sources = ["Venta", "Anulacion de venta", "Ajuste de inventario", "Compra a proveedor"];
  expect(sources.map(toRestaurantMovementWording)).toEqual([
    ...["pedido", "Anulacion de pedido", "Ajuste de existencias", "Compra a proveedor"],
  ]);
});

test("the file is called after the store and the period", () => {
  const period = { dateFrom: "2026-03-01", dateTo: "2026-03-31" };
  const name = buildMovementReportFileName({ storeName: " La Ñapa & Cía. ", ...period });
  expect(name).toBe("la-napa-cia-movimientos-2026-03-01-2026-03-31.pdf");
  expect(buildMovementReportFileName({ storeName: "茶" })).toBe("quorvi-movimientos-inicio-hoy.pdf");
});
