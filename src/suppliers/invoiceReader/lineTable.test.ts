/*
 * Draws invoice pages as plain text, where the position of each word stands for its place on
 * paper, and checks the product lines read from them. The page goes through printPage, is grouped
 * into rows and then becomes lines, so the spacing inside the templates is part of the input.
 * Realigning a column changes what is tested. The last tests cover the small text rules on which
 * the table reading rests.
 */
import { expect, test } from "vitest";
import { printPage } from "../testing/textPages";
import { isInvoiceFooterRow, isLineDescription, isSkuLike, parseQuantityText, splitLeadingSku } from "./lines/lineText";
import { extractInvoiceLinesFromRows } from "./lineTable";
import { groupTextItemsIntoRows } from "./textRows";

/**
 * Rows of all pages go into one call, because a later page may rely on the header of an earlier
 * one. Page numbers start at 1.
 */
const readLines = (...pages: string[]) =>
  extractInvoiceLinesFromRows(
    pages.flatMap((page, index) => groupTextItemsIntoRows(printPage(page), { pageNumber: index + 1 })),
  );
/**
 * Prints the same page word by word, so that a name or a heading of several words arrives in
 * separate pieces.
 */
const readPhotographedLines = (page: string) =>
  extractInvoiceLinesFromRows(groupTextItemsIntoRows(printPage(page, { pieces: "words" })));

// Amounts are checked against each other. A discount is stored as money: 2 × 5.000 with 10 % gives
// 1.000 and a total of 9.000. Tax is taken out of a total that contains it: 11.900 becomes 10.000.
// A missing quantity follows from the rest: 12.000 / 1.200 = 10. The product also settles what a
// separator means: "1,250" at 16.000 makes 20.000 only as 1.25, and "1.250" at 16 only as 1250.
test.each([
  {
    name: "whose header has two rows",
    page: `
Ref.      Descripción         Cant.
                                        Vr. Unit.     Dcto %      Total
7701234   Café molido 500 g       2        5.000          10      9.000`,
    line: {
      sku: "7701234",
      description: "Café molido 500 g",
      quantity: 2,
      unitPrice: 5_000,
      discount: 1_000,
      lineTotal: 9_000,
    },
  },
  {
    name: "with the code in front of the name",
    page: `
Producto                       Cantidad    Precio     Importe
AB-1234 | Tornillo 3/8 12 UN         10     1.200      12.000`,
    line: { sku: "AB-1234", description: "Tornillo 3/8", quantity: 10 },
  },
  {
    name: "whose numbers stand right of their headings",
    page: `
Descripción               Cant.         Precio         Total
Repisa flotante de pino            4        38.000        152.000
Gancho                            10         3.200         32.000`,
    line: { description: "Repisa flotante de pino", quantity: 4, unitPrice: 38_000, lineTotal: 152_000 },
  },
  {
    name: "whose headings stand in the middle of wide columns",
    page: `
Código              Descripción                 Cantidad     Vr. Unit.     Total
P-1      Lápiz                                         3        1.000      3.000`,
    line: { sku: "P-1", description: "Lápiz", quantity: 3, unitPrice: 1_000 },
  },
  {
    name: "of the tax office's own form, whose total is called a price",
    page: `
Nro.   Código   Descripción      U/M   Cantidad   Precio      Descuento   Recargo   IVA    Precio unitario
                                                  unitario    detalle     detalle          de venta
1      LCH1     Lechuga crespa   KGM       3,00   4.000,00         0,00      0,00   0,00         12.000,00`,
    line: { sku: "LCH1", description: "Lechuga crespa", quantity: 3, unitPrice: 4_000, lineTotal: 12_000, discount: 0 },
  },
  {
    name: "with totals before and after its discount",
    page: `
Item   Ref.   Producto       Cant   Vr. Unitario   % Dcto   % IVA   Valor bruto   Valor neto
1      F-22   Filtro de aire    2        145.000       10      19       290.000      261.000`,
    line: { sku: "F-22", quantity: 2, discount: 29_000, lineTotal: 261_000, confidence: 0.92 },
  },
  {
    name: "whose discounted quantity wasn't recognised",
    page: `
Producto       Cant   Vr. Unitario   % Dcto        Total
Correa                      62.300        5       59.185`,
    line: { quantity: 1, discount: 3_115, lineTotal: 59_185, confidence: 0.92 },
  },
  {
    name: "whose discount stands under its sign",
    page: `
Producto       Cant   Vr. Unitario   Dcto %    Total
Correa            2          5.000       10    9.000`,
    line: { quantity: 2, discount: 1_000, lineTotal: 9_000 },
  },
  {
    name: "whose total has its tax in it, named by its rate",
    page: `
Producto       Cant   Vr. Unitario   IVA       Total
Correa            2          5.000   19%      11.900`,
    line: { quantity: 2, unitPrice: 5_000, lineTotal: 10_000, confidence: 0.92 },
  },
  {
    name: "whose total has its tax in it, named by its amount",
    page: `
Producto       Cant   Vr. Unitario   Valor IVA       Total
Correa            2          5.000       1.900      11.900`,
    line: { lineTotal: 10_000, confidence: 0.92 },
  },
  {
    name: "above a note that runs across all columns",
    page: `
Producto       Cant       Precio        Total
Correa            1       62.300       62.300
Entregar 3 cajas en la bodega 2 antes del 15 de marzo`,
    line: { description: expect.stringContaining("Correa"), quantity: 1, unitPrice: 62_300, lineTotal: 62_300 },
  },
  {
    name: "sold by weight",
    page: `
Descripción         Cant.     Precio     Total
Queso campesino     1,250     16.000    20.000`,
    line: { quantity: 1.25, confidence: 0.92 },
  },
  {
    name: "sold by weight, whose discount nobody recognised",
    page: `
Descripción         Cant.     Precio     Total
Queso campesino     1,250     16.000    18.000`,
    line: { quantity: 1.25, confidence: 0.55 },
  },
  {
    name: "by the thousand",
    page: `
Descripción         Cant.     Precio     Total
Tornillo            1.250         16    20.000`,
    line: { quantity: 1_250, confidence: 0.92 },
  },
  {
    name: "without a quantity",
    page: `
Descripción         Cant.     Precio     Total
Tornillo                       1.200    12.000`,
    line: { quantity: 10, confidence: 0.92 },
  },
  {
    name: "with a stray number in its quantity",
    page: `
Descripción         Cant.     Precio     Total
Tornillo             10 1      1.200    12.000`,
    line: { quantity: 10, confidence: 0.92 },
  },
  {
    name: "that contradicts itself",
    page: `
Descripción         Cant.     Precio     Total
Tornillo                9      1.200    12.000`,
    line: { quantity: 9, confidence: 0.55 },
  },
  {
    name: "that a long code has pushed out from under its headings",
    page: `
Código      Descripción                Cant.    Vr. Unit.      Total
770211122233344455-AZUL  Cuaderno cuadriculado 100 h    10        3.800     38.000`,
    line: {
      sku: "770211122233344455-AZUL",
      description: "Cuaderno cuadriculado 100 h",
      quantity: 10,
      unitPrice: 3_800,
      lineTotal: 38_000,
      confidence: 0.7,
    },
  },
  {
    name: "that was pushed, and has no discount",
    page: `
Código      Descripción         Cant.    Precio    Dcto     Total
770211122233344455  Cuaderno cuadriculado 100 h    10     3.800              38.000
L-1         Lápiz                   5     1.000     500     4.500`,
    line: { quantity: 10, unitPrice: 3_800, discount: 0, lineTotal: 38_000, confidence: 0.7 },
  },
  {
    name: "that was pushed, and has a discount but no tax",
    page: `
Código      Descripción               U.M.   Cantidad  Vr. Unit.     Dcto   IVA %       Total
7702111222333XXXX-AZUL  Cuaderno cuadriculado 100 h  UND  5  3.800    500              18.500
P-316       Lápiz                     UND          24      3.800      500              90.700`,
    line: { quantity: 5, unitPrice: 3_800, discount: 500, lineTotal: 18_500, confidence: 0.7 },
  },
  {
    name: "that was pushed, and doesn't add up",
    page: `
Código      Descripción                Cant.       Precio      Total
770211122233344455  Cuaderno cuadriculado 100 h    10        3.800     36.100`,
    line: { quantity: 10, unitPrice: 3_800, lineTotal: 36_100, confidence: 0.55 },
  },
  {
    name: "without a header",
    page: "Cel. 310 555 1234\nTORN-38 Tornillo 3/8 10) | 1.200 $ 12.000",
    line: {
      sku: "TORN-38",
      description: "Tornillo 3/8",
      quantity: 10,
      unitPrice: 1_200,
      lineTotal: 12_000,
      confidence: 0.7,
    },
  },
  {
    name: "whose header names two columns at once",
    page: `
Descripción         Cant.     Precio total
Tornillo 10 1.200 12.000`,
    line: { description: "Tornillo", quantity: 10, confidence: 0.7 },
  },
])("a product $name", ({ page, line }) => {
  // Only the first line is compared, and only in the fields that a case names. The confidences
  // follow a pattern: 0.92 when the amounts stand under their headings and add up, 0.7 when they
  // add up but the headings couldn't place them, and 0.55 when they contradict each other. In that
  // last case the printed values stay: 9 × 1.200 is 10.800 and not 12.000, yet the quantity
  // remains 9.
  expect(readLines(page)[0]).toMatchObject(line);
  expect(readPhotographedLines(page)[0]).toMatchObject(line);
});

// The subtotal closes only its own page. Transporte fits the columns but stands below it, so it is
// no product, while Martillo on the next page is read without a header of its own.
test("the next pages go on with the columns of the first, each until its amounts begin", () => {
  const lines = readLines(
    `
Descripción         Cant.     Precio     Total
Tornillo               10      1.200    12.000
galvanizado
Subtotal: $ 12.000
Transporte              1      5.000     5.000`,
    `
Martillo                2      1.000     2.000`,
  );
  // The id holds the page and the row within it. Tornillo is the second row after the header, and
  // "galvanizado" has no numbers, so it joins the name above.
  expect(lines.map(({ id, description, page }) => ({ id, description, page }))).toEqual([
    { id: "text-line-1-2", description: "Tornillo galvanizado", page: 1 },
    { id: "text-line-2-1", description: "Martillo", page: 2 },
  ]);
});

// The row with the numbers may be the middle or the last one of a name. "Botella de" must go to
// the product below it, and not to the printer above.
test("a long name begins above its numbers where they stand in its middle", () => {
  const lines = readLines(`
Código    Descripción              Cant.     Precio       Total

          Impresora de tinta
IMP-4     continua                     2    689.000   1.378.000
          con pantalla

          Botella de
TIN-6     tinta negra                 10     42.500     425.000`);
  const names = ["Impresora de tinta continua con pantalla", "Botella de tinta negra"];
  expect(lines.map(({ description }) => description)).toEqual(names);
});

test("a header is never joined from two pages", () => {
  // Together the two pages would name description, quantity and price, which would be enough to
  // place 10 and 1.200. Apart, neither half is a header, and nothing may be read.
  expect(readLines("Descripción   Cant.", "Precio\nTornillo   10   1.200")).toEqual([]);
});

// Words of totals, pages and document titles rule a text out, even with a digit misread for a
// letter as in "Impue5tos". So do a long code and a text without letters.
test.each([
  ["Tornillo 3/8", true],
  ["Total: $ 5", false],
  ["No. remisión 123", false],
  ["Página 1 de 2", false],
  ["Impue5tos: 19.000", false],
  ["Factura electrónica de venta", false],
  ["0123456789abcdef01234567", false],
  ["12 345", false],
])("whether %s names a product: %s", (text, isProduct) => {
  expect(isLineDescription(text)).toBe(isProduct);
});

test("the small parts of a line", () => {
  // A code needs a digit, but digits alone don't settle it: 7701 passes, while 2024 reads like a
  // year and doesn't.
  expect(["TORN-38", "7701", "2024", "AB", "1,5", "Tornillo"].map(isSkuLike)).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
  ]);
  // The first word has no digit, so it stays in the name.
  expect(splitLeadingSku("Tornillo 3/8")).toEqual({ sku: "", description: "Tornillo 3/8" });
  // A unit after the number is ignored. Zero and 1.500.000 are refused as quantities, and the
  // leading zero in "0,500" makes its comma a decimal one.
  expect(["10 UN", "0", "1.500.000", "0,500"].map(parseQuantityText)).toEqual([10, null, null, 0.5]);
  // "Total" has to be a word of its own, or products such as this one would end the table.
  expect(isInvoiceFooterRow("Totalizador eléctrico 5")).toBe(false);
});
