/*
 * Prints invoices as plain text, places the pieces on pages with `printPage` and checks the draft
 * that `buildInvoiceDraftFromPages` makes of them. One invoice is checked whole in three layouts.
 * The later ones share a head and a table and vary the sums below, so that each case changes what
 * has to be reconciled. The last test compares whole readings through the scoring functions. The
 * expected values depend on each other: a changed price in a shared text also changes the line
 * totals, sums and warnings expected further down.
 */
import { expect, test } from "vitest";
import { printPage } from "../testing/textPages";
import { buildInvoiceDraftFromPages } from "./draftFromPages";
import { scoreInvoiceDraft, scoreInvoiceLines } from "./draftScore";

/**
 * This has 96 characters, too many for one printed row. The invoice below breaks it after 60, so
 * the reader has to join the two parts again.
 */
const CUFE = "0123456789abcdef".repeat(6);

/**
 * Several values here compete for one field. The due date and the validation date stand beside the
 * issue date, and the customer and the software maker have tax ids as well as the issuer. The
 * first product's description continues on a row without a code or amounts. The sums agree: 12.000
 * + 68.000 + 20.000 = 100.000, and 19.000 of tax makes 119.000.
 */
const hardwareStore = `
DISTRIBUIDORA ANDINA S.A.S.                         FACTURA ELECTRÓNICA DE VENTA
NIT 900.123.456-7                                   No. FE 1234
Calle 45 # 12-30 Bogotá                             Fecha de emisión: 15/03/2024
                                                    Fecha de vencimiento: 14/04/2024
Señores: TIENDA LA ESQUINA
NIT: 1.020.304.050-1

Código      Descripción                  Cant.    Vr. Unitario      Total
TORN-38     Tornillo 3/8                    10           1.200     12.000
            cabeza hexagonal
MART-16     Martillo de uña                  2          34.000     68.000
PINT-01     Pintura blanca galón             1          20.000     20.000

                                                      Subtotal: $ 100.000
                                                      IVA 19%: $ 19.000
                                                      Total a pagar: $ 119.000
CUFE: ${CUFE.slice(0, 60)}
${CUFE.slice(60)} Fecha de validación 16/03/2024
Software: FACTURADOR S.A.S. NIT 800.999.888-1
`;

// All three layouts must give the same draft. Loose words have to be put together into cells
// again, and on a sloping sheet the words of one printed row no longer share one height.
test.each([
  { reader: "a PDF's cells", items: printPage(hardwareStore) },
  { reader: "a photo's words", items: printPage(hardwareStore, { pieces: "words" }) },
  { reader: "a sheet that lay askew", items: printPage(hardwareStore, { pieces: "words", slope: 0.05 }) },
])("an invoice is read whole from $reader", async ({ items }) => {
  const draft = await buildInvoiceDraftFromPages({ pages: [{ items }] });
  // A confidence of 0.95 is the most that a draft can get, and one missing or ambiguous head value
  // would lower it to 0.7 or less. The list of warnings stays empty even for the photo's words,
  // because no `textMode` is given and the default isn't "ocr".
  expect(draft).toMatchObject({
    documentNumber: "FE1234",
    issueDate: "2024-03-15",
    currency: "COP",
    cufe: CUFE,
    issuer: { taxId: "900.123.456-7", name: "DISTRIBUIDORA ANDINA S.A.S" },
    totals: { subtotal: 100_000, discount: 0, tax: 19_000, total: 119_000 },
    lines: [
      {
        sku: "TORN-38",
        description: "Tornillo 3/8 cabeza hexagonal",
        quantity: 10,
        unitPrice: 1_200,
        lineTotal: 12_000,
      },
      { sku: "MART-16", description: "Martillo de uña", quantity: 2, unitPrice: 34_000, lineTotal: 68_000 },
      { sku: "PINT-01", description: "Pintura blanca galón", quantity: 1, unitPrice: 20_000, lineTotal: 20_000 },
    ],
    confidence: 0.95,
    warnings: [],
  });
});

/**
 * Each text becomes one page. The pages carry no numbers, so they are counted from 1 in the order
 * given, and there are no file bytes that a fingerprint could fall back on.
 */
const readPages = (...pages: string[]) =>
  buildInvoiceDraftFromPages({ pages: pages.map((page) => ({ items: printPage(page) })) });

/**
 * The labels stand above their values instead of beside them, and the address has a number with a
 * dash that isn't the invoice's. The day comes first in the dates: 05/02/2024 is 5 February.
 */
const HEAD = `
LÁCTEOS DEL VALLE LTDA                       Factura de venta
NIT 800.111.222-3                            No.
Carrera 7 # 127-48 Cajicá                    LV-8812

Fecha de expedición     Fecha de vencimiento
05/02/2024              05/03/2024
`;

/**
 * The comma marks decimals and the point thousands, so 0,500 is a half and 24.000 is twenty-four
 * thousand. The second line has a discount in percent: 1.25 × 20.000 = 25.000, less 10% is 22.500.
 * Both lines together make 34.500, on which the sums in the tests below rely.
 */
const TABLE = `
REF      DETALLE                CANT      V/UNIT    % DTO     V/TOTAL
Q-10     Queso doble crema     0,500      24.000        0      12.000
Q-22     Quesillo              1,250      20.000       10      22.500
`;

// In the second case the discount of 2.500 is already in the line totals, so the draft's own
// discount must be 0; the taxes add up to 2.280 + 1.125 = 3.405. In the third, 28.992 + 5.508 =
// 34.500 is already the sum of the lines, so the tax becomes 0. The credit note also names the
// invoice that it corrects, whose number must not be taken for its own.
test.each([
  {
    name: "sold by weight, with a head in two columns",
    page: `${HEAD}${TABLE}
SUBTOTAL          34.500
TOTAL             34.500`,
    draft: {
      documentNumber: "LV-8812",
      issueDate: "2024-02-05",
      issuer: { taxId: "800.111.222-3", name: "LÁCTEOS DEL VALLE LTDA" },
      lines: [
        { quantity: 0.5, discount: 0, lineTotal: 12_000 },
        { quantity: 1.25, discount: 2_500, lineTotal: 22_500 },
      ],
      totals: { subtotal: 34_500, discount: 0, tax: 0, total: 34_500 },
    },
  },
  {
    name: "whose discounts are named once more below, with two taxes",
    page: `${HEAD}${TABLE}
Valor bruto       37.000
Descuento          2.500
Subtotal          34.500
IVA 19%            2.280
IVA 5%             1.125
Total a pagar     37.905`,
    draft: { totals: { subtotal: 34_500, discount: 0, tax: 3_405, total: 37_905 }, warnings: [], confidence: 0.95 },
  },
  {
    name: "whose prices have their taxes in them",
    page: `${HEAD}${TABLE}
Subtotal          28.992
IVA 19%            5.508
Total a pagar     34.500`,
    draft: {
      totals: { subtotal: 34_500, tax: 0, total: 34_500 },
      warnings: ["Los precios de los productos ya incluyen los impuestos; por eso no se suman otra vez."],
    },
  },
  {
    name: "that takes goods back",
    page: `
DISTRIBUIDORA ANDINA S.A.S.        NOTA CRÉDITO ELECTRÓNICA No. NC 55
Factura afectada No. FE 1234 del 15/03/2024${TABLE}`,
    draft: { documentType: "credit-note", documentNumber: "NC55" },
  },
])("an invoice $name", async ({ page, draft }) => {
  expect(await readPages(page)).toMatchObject(draft);
});

const REBUILT_TAX =
  "Los impuestos se reconstruyeron conciliando subtotal, descuentos y total; confírmalos antes de continuar.";

// The first three cases leave out one or two sums, which follow from the others: 41.055 − 34.500 =
// 6.555 of tax, for example. In the last two the printed sums contradict each other or the lines,
// and the draft keeps them as printed: 42.000 stays, although 34.500 + 6.555 is 41.055.
test.each([
  { sums: "Subtotal 34.500\nTotal: 41.055", totals: { tax: 6_555, total: 41_055 }, warning: REBUILT_TAX },
  {
    sums: "Total: 34.500",
    totals: { subtotal: 34_500 },
    warning: "El subtotal se reconstruyó con la suma de las líneas detectadas; confírmalo antes de continuar.",
  },
  {
    sums: "Subtotal 34.500\nTotal IVA 6.555",
    totals: { total: 41_055 },
    warning: "El total se reconstruyó conciliando subtotal, descuentos e impuestos; confírmalo antes de continuar.",
  },
  {
    sums: "Subtotal 34.500\nTotal IVA 6.555\nTotal: 42.000",
    totals: { tax: 6_555, total: 42_000 },
    warning:
      "El total leído no coincide con subtotal menos descuentos más impuestos. Corrige los valores antes de confirmar.",
  },
  {
    sums: "Subtotal 50.000\nTotal IVA 0\nTotal: 50.000",
    totals: { subtotal: 50_000 },
    warning:
      "El subtotal leído no coincide con la suma interna de los productos. Revisa si falta o sobra una línea antes de confirmar.",
  },
])("the reviewer learns what doesn't add up in: $sums", async ({ sums, totals, warning }) => {
  const draft = await readPages(`${HEAD}${TABLE}\n${sums}`);
  // Other warnings may accompany the expected one.
  expect(draft).toMatchObject({ totals, warnings: expect.arrayContaining([warning]) });
});

test("the reviewer learns what wasn't found, and on which pages", async () => {
  const draft = await readPages(`LÁCTEOS DEL VALLE LTDA${TABLE}`, "Gracias por su compra", "Términos");
  expect(draft.confidence).toBeLessThanOrEqual(0.7);
  // This compares the whole list, so it also fixes the order: the date, the totals, then the
  // missing parts.
  expect(draft.warnings).toEqual([
    "No se detectó una fecha de emisión válida; revísala en la factura.",
    "El subtotal se reconstruyó con la suma de las líneas detectadas; confírmalo antes de continuar.",
    "No se detectaron productos en las paginas 2, 3. Verifica que no falten lineas antes de confirmar.",
    "No se detectó el número de factura.",
  ]);
});

test("pages without any text are no invoice, and a hundred products are the most", async () => {
  // With no number, date, bytes or text, `computeInvoiceFingerprint` has nothing left to hash and
  // throws.
  await expect(readPages("")).rejects.toThrow("No hay información suficiente para identificar la factura.");
  // This is one line above the limit. The reading must fail as a whole instead of dropping the
  // last product.
  const lines = Array.from({ length: 101 }, () => "Tornillo 10 1.200 12.000");
  await expect(readPages(lines.join("\n"))).rejects.toThrow("La factura contiene mas de 100 lineas.");
});

test("of two readings, the one that adds up scores higher", async () => {
  // The lines are the same in both, so the subtotal decides. Their sum of 34.500 matches the first
  // and earns 100 points; against 99.000 it is off by about 65% and loses 65.
  const [right, wrong] = await Promise.all(
    ["34.500", "99.000"].map((subtotal) => readPages(`${HEAD}${TABLE}\nSubtotal ${subtotal}`)),
  );
  expect(scoreInvoiceDraft(right)).toBeGreaterThan(scoreInvoiceDraft(wrong));
  // This is below the −400 for a draft without lines, so any draft beats none.
  expect(scoreInvoiceDraft(null)).toBe(-500);
  const line = right?.lines.slice(0, 1) ?? [];
  // One consistent line is worth 10 points, and a matching subtotal adds 100. Without a subtotal
  // nothing is added or taken away.
  expect([scoreInvoiceLines(line, 12_000), scoreInvoiceLines([]), scoreInvoiceLines(line, null)]).toEqual([
    110, -400, 10,
  ]);
});
