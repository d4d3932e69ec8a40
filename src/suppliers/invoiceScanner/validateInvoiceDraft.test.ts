/*
 * Checks which faults the invoice check reports for a draft, and in which order. Each table starts
 * from a sound line or sound totals and changes a few figures, so the listed codes come from that
 * change alone. The later tests cover line taxes, the full texts of the findings, a missing
 * number, the limit on lines and a tolerance of zero.
 */
import { expect, test } from "vitest";
import { type CheckedInvoice, validateInvoiceDraft } from "./validateInvoiceDraft";

const line = { description: "Café", quantity: 2, unitPrice: 10_000, discount: 0, tax: 0, lineTotal: 20_000 };
const totals = { subtotal: 100_000, discount: 0, tax: 19_000, total: 119_000 };
/** An invoice whose only line has no total that could contradict the invoice's totals. */
const invoice: CheckedInvoice = {
  documentNumber: "FE 12",
  lines: [{ ...line, quantity: 1, unitPrice: 100_000, lineTotal: null }],
  totals,
};

/**
 * Without a tolerance, `undefined` is passed on and the default of 2 applies.
 */
const listCodes = (draft: CheckedInvoice, tolerance?: number) =>
  validateInvoiceDraft(draft, { tolerance }).issues.map(({ code }) => code);

// The line is worth 2 × 10,000 = 20,000, so a total of 20,001.5 is within the tolerance of 2 and
// 20,002.01 is not. Without a quantity the highest discount is 0 + 2, which lets 2 pass but not 3.
// The price of -1 gives 2 × -1 + 1 = -1, only 1 away from the total of -2, so no mismatch joins
// the other faults.
test.each([
  [{}, []],
  [{ lineTotal: 20_001.5 }, []],
  [{ lineTotal: 20_002.01 }, ["line-total-mismatch"]],
  [{ lineTotal: null, tax: null, discount: null }, []],
  [{ quantity: 0, lineTotal: 0 }, ["invalid-quantity"]],
  [{ quantity: null, discount: 2 }, ["invalid-quantity"]],
  [{ quantity: null, discount: 3 }, ["invalid-quantity", "invalid-line-discount"]],
  [{ unitPrice: null }, ["invalid-unit-price"]],
  [
    { unitPrice: -1, lineTotal: -2, discount: -1 },
    ["invalid-unit-price", "invalid-line-discount", "invalid-line-total"],
  ],
  [{ tax: -1 }, ["invalid-line-tax"]],
  [{ description: "  " }, ["missing-description"]],
])("a line with %o has the faults %j", (fields, codes) => {
  expect(listCodes({ documentNumber: "1", lines: [{ ...line, ...fields }] })).toEqual(codes);
});

// The expected total is 100,000 - 0 + 19,000 = 119,000. With a subtotal of 100,003 the total still
// fits, but the lines add up to 100,000, which is 3 off. Two negative figures give a single
// finding, and without a subtotal there is nothing to compare the total with.
test.each([
  [{}, []],
  [{ total: 119_001 }, []],
  [{ total: 119_003 }, ["invoice-total-mismatch"]],
  [{ charges: 15_000, total: 134_000 }, []],
  [{ subtotal: 100_003, total: 119_003 }, ["subtotal-mismatch"]],
  [{ discount: 100_003, total: null }, ["invalid-invoice-discount"]],
  [{ discount: -1, tax: -1, total: null }, ["negative-invoice-total"]],
  [{ subtotal: null, discount: 5, total: 1 }, []],
])("totals with %o have the faults %j", (fields, codes) => {
  expect(listCodes({ ...invoice, totals: { ...totals, ...fields } })).toEqual(codes);
});

test("only lines with a tax are compared with the invoice's tax", () => {
  const withTaxes = (...taxes: number[]) => ({
    ...invoice,
    lines: taxes.map((tax) => ({ ...line, tax })),
    totals: { tax: 19_000 },
  });
  expect(listCodes(withTaxes(0, 0))).toEqual([]);
  expect(listCodes(withTaxes(10_000, 9_000))).toEqual([]);
  expect(listCodes(withTaxes(10_000, 0))).toEqual(["tax-total-mismatch"]);
});

test("findings say where and how much, in the order of the invoice", () => {
  // The second line is worth 0 × 10,000 - 5 = -5, so the lines add up to 19,995, 5 less than the
  // subtotal. Its discount of 5 exceeds the 0 + 2 allowed.
  const draft = {
    lines: [line, { ...line, quantity: 0, discount: 5, lineTotal: 20_002.01 }],
    totals: { subtotal: 20_000 },
  };
  expect(validateInvoiceDraft(draft)).toEqual({
    valid: false,
    calculatedSubtotal: 19_995,
    issues: [
      {
        code: "line-total-mismatch",
        severity: "error",
        lineIndex: 1,
        message:
          "La linea 2 no coincide: cantidad por costo menos descuento da -5.00, pero el documento indica 20002.01.",
      },
      {
        code: "invalid-quantity",
        severity: "error",
        lineIndex: 1,
        message: "La cantidad de la linea 2 debe ser mayor que cero.",
      },
      {
        code: "invalid-line-discount",
        severity: "error",
        lineIndex: 1,
        message: "El descuento de la linea 2 no es valido.",
      },
      {
        code: "subtotal-mismatch",
        severity: "error",
        message: "La suma de lineas (19995.00) no coincide con el subtotal (20000.00).",
      },
      { code: "missing-document-number", severity: "warning", message: "No se detecto el numero de factura." },
    ],
  });
});

test("a missing number alone doesn't keep an invoice from being confirmed", () => {
  expect(validateInvoiceDraft({ ...invoice, documentNumber: " " }).valid).toBe(true);
  expect(validateInvoiceDraft({})).toMatchObject({ valid: false, calculatedSubtotal: null });
  expect(listCodes({})).toEqual(["missing-lines", "missing-document-number"]);
});

test("more lines than the reader takes are refused, and without tolerance every cent counts", () => {
  expect(listCodes({ documentNumber: "1", lines: Array(101).fill(line) })).toEqual(["too-many-lines"]);
  // One cent is over a tolerance of 0, though far below the default of 2.
  expect(listCodes({ ...invoice, totals: { ...totals, total: 119_000.01 } }, 0)).toEqual(["invoice-total-mismatch"]);
});
