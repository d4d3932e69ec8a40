import { expect, test } from "vitest";
import { printPage } from "../testing/textPages";
import { buildInvoiceDraftFromPages } from "./draftFromPages";

const CUFE = "0123456789abcdef".repeat(6);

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

test.each([
  { reader: "a PDF's cells", items: printPage(hardwareStore) },
  { reader: "a photo's words", items: printPage(hardwareStore, { pieces: "words" }) },
  { reader: "a sheet that lay askew", items: printPage(hardwareStore, { pieces: "words", slope: 0.05 }) },
])("an invoice is read whole from $reader", async ({ items }) => {
  const draft = await buildInvoiceDraftFromPages({ pages: [{ items }] });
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
