/*
 * Checks the readers of an invoice's head against small pages typed as plain text. A page is laid
 * out as text items, grouped into rows and then given to a finder, while the functions that take a
 * single text are called directly. The amounts' last case supplies its items by hand, because it
 * depends on exact heights.
 */
import { expect, test } from "vitest";
import { printPage } from "../testing/textPages";
import { findCufe } from "./head/cufe";
import { findInvoiceNumber, isPlausibleInvoiceNumber, pickInvoiceNumber } from "./head/invoiceNumber";
import { findInvoiceIssueDate, parseInvoiceDate } from "./head/issueDate";
import { cleanIssuerName, findIssuerName, findIssuerTaxId, isPlausibleSupplierName } from "./head/issuer";
import { amountAfterLabel, findLabelledAmount, summaryLabels } from "./head/labelledAmounts";
import { findCurrency } from "./headerFields";
import { groupTextItemsIntoRows } from "./textRows";

/**
 * Spaces and line breaks in the text matter: the form case needs its date printed below the right
 * label.
 */
const readRows = (text: string) => groupTextItemsIntoRows(printPage(text));

// Numeric dates are read day first, so "03/04/24" is 3 April. 31 February rolls over into March
// and fails the month check, 1850 lies before the accepted years, and "el" fails because the whole
// text must be a date.
test.each([
  ["15 de marzo de 2024", "2024-03-15"],
  ["Mar. 15, 2024", "2024-03-15"],
  ["2024-3-15", "2024-03-15"],
  ["15/MAR/2024", "2024-03-15"],
  ["03/04/24", "2024-04-03"],
  ["31/02/2024", ""],
  ["12/05/1850", ""],
  ["15 de nada de 2024", ""],
  ["el 15/03/2024", ""],
])("the date %s is %s", (text, date) => {
  expect(parseInvoiceDate(text)).toBe(date);
});

// In the ambiguous case both labels score 3, so the higher row wins and the differing value sets
// the flag.
test.each([
  {
    name: "next to the day on which it is due",
    page: "Fecha de vencimiento: 14/04/2024   Fecha de emisión: 15/03/2024",
    date: "2024-03-15",
  },
  {
    name: "twice, with different days",
    page: "Fecha factura 15/03/2024\nFecha de emisión 16/03/2024",
    date: "2024-03-15",
    ambiguous: true,
  },
  {
    name: "in a form, below its label",
    page: "Fecha de emisión   Fecha de entrega   Vence\n15/03/2024         16/03/2024         14/04/2024",
    date: "2024-03-15",
  },
  { name: "too far below its label", page: "Fecha de emisión\n\n\n\n15/03/2024", date: "" },
  { name: "of the numbering's permission alone", page: "Fecha resolución 15/03/2020", date: "" },
])("an issue date $name", ({ page, date, ambiguous = false }) => {
  expect(findInvoiceIssueDate(readRows(page))).toMatchObject({ value: date, ambiguous });
});

// "Pedido" and "Resolución" before a label reject its number, and "Carrera 7" marks the "#" as
// part of an address. "FE 1234" is then found below the title, with 87 points plus 8 for its
// prefix.
test.each([
  ["Factura electrónica de venta No. FE 1234", "FE1234"],
  ["FACTURA DE VENTA\nSETP-990000001", "SETP-990000001"],
  ["No. 2024", ""],
  ["Nº 0042", "0042"],
  ["Pedido No. 555\nFactura # A-17 del 12/05/2024", "A-17"],
  ["Carrera 7 # 127-48   FACTURA ELECTRÓNICA DE VENTA\nResolución No. 18764012345678   FE 1234", "FE1234"],
])("the invoice number of %j is %s", (page, number) => {
  expect(findInvoiceNumber(readRows(page)).value).toBe(number);
});

// "FACTURA-1" fails because its letters alone form a stop word, and "AB" because it is too short
// and has no digit.
test("a number is no word, no date and no year", () => {
  const candidates = ["# fe 0042:", "12345", "FACTURA-1", "2024", "12/05/2024", "AB"];
  expect(candidates.filter(isPlausibleInvoiceNumber)).toEqual(["# fe 0042:", "12345"]);
  expect(pickInvoiceNumber("FACTURA ELECTRONICA DE VENTA No FEV 998")).toBe("FEV998");
});

// The word "software" drops the first tax id. The buyer's gets no 100 points, since "Señores" ends
// the issuer's rows.
test("the issuer is the company at the top, not the buyer and not the maker of the software", () => {
  const rows = readRows(`
Software contable S.A.S. NIT 800.999.888-1
COMERCIALIZADORA SAN JOSE LTDA     15/03/2024
NIT 900.123.456-7                  15/03/2024
Señores: TIENDA LA ESQUINA S.A.S.  NIT 901.000.111-2`);
  // The tax id comes first because its row ranks the names: one row away earns 26 points, two rows
  // only 14.
  const taxId = findIssuerTaxId(rows);
  expect(taxId.value).toBe("900.123.456-7");
  expect(findIssuerName(rows, taxId.row).value).toBe("COMERCIALIZADORA SAN JOSE LTDA");
});

// The final point is lost because the match ends at the legal form's last letter. The last name
// fails with 15 words, one over the limit.
test("a company's name ends with its legal form", () => {
  expect(cleanIssuerName("Razón social: DISTRIBUIDORA ANDINA S.A.S. NIT 123")).toBe("DISTRIBUIDORA ANDINA S.A.S");
  const names = ["Papeles del Sur S.A.S.", "Nuestro cliente", "45 esquinas", "uno ".repeat(15)];
  expect(names.filter(isPlausibleSupplierName)).toEqual(["Papeles del Sur S.A.S."]);
});

const CUFE = "0123456789abcdef".repeat(6);

// The length of 96 must be tried before 40, or the first row of the three-row code would pass as a
// complete older code.
test.each([
  { name: "with a date behind it", page: `CUFE: ${CUFE} Fecha 15/03/2024`, cufe: CUFE },
  {
    name: "on three rows",
    page: `CUDE ${CUFE.slice(0, 40)}\n${CUFE.slice(40, 80)}\n${CUFE.slice(80)} Fecha`,
    cufe: CUFE,
  },
  { name: "below its label", page: `CUFE:\n${CUFE}\n2024`, cufe: CUFE },
  { name: "of the older, shorter kind", page: `CUFE ${CUFE.slice(0, 40)}\n2024 Feb`, cufe: CUFE.slice(0, 40) },
  { name: "that is only spoken of", page: "Consulte el CUFE en la página de la autoridad", cufe: "" },
  { name: "with a letter that no code has", page: `CUFE ${CUFE.replace("0", "O")}`, cufe: "" },
])("a code $name", ({ page, cufe }) => {
  expect(findCufe(readRows(page))).toBe(cufe);
});

/** The amounts lie a little lower than their labels, as on a photo that was taken at an angle. */
const loweredAmounts = [
  ["Sub total", "100.000"],
  ["Impuestos", "19.000"],
  ["TOTAL:", "119.000"],
].flatMap(([label, amount], index) => [
  { text: label, x: 300, y: 40 * index, width: 60, height: 10 },
  { text: amount, x: 400, y: 40 * index + 9, width: 60, height: 10 },
]);

// Lowered amounts lie 9 below their labels. A label 10 high reaches 12.5, so it finds its own
// amount but not one 31 away.
test.each([
  { name: "in one row", items: printPage("Subtotal $ 100.000 IVA 19% $ 19.000 Total $ 119.000") },
  { name: "in a row each", items: printPage("Subtotal   100.000\nTotal IVA   19.000\nTotal a pagar   119.000") },
  { name: "a little lower than their labels", items: loweredAmounts },
])("amounts $name", ({ items }) => {
  const rows = groupTextItemsIntoRows(items);
  const { subtotal, tax, total, discount } = summaryLabels;
  const amounts = [subtotal, tax, total, discount].map((labels) => findLabelledAmount(rows, labels).value);
  expect(amounts).toEqual([100_000, 19_000, 119_000, null]);
});

// The search stops at "Descuentos", so the subtotal stays null instead of taking 5.000.
test("an amount behind the next label belongs to that one", () => {
  expect(amountAfterLabel("Subtotal Descuentos 5.000", /subtotal/i)).toBeNull();
  expect(amountAfterLabel("Subtotal 100.000 IVA 19.000", /subtotal/i)).toBe(100_000);
});

test("pesos, unless the invoice names another currency", () => {
  expect(["Total 5", "Total US$ 5", "Valores en USD", "Total 5 €"].map(findCurrency)).toEqual([
    "COP",
    "USD",
    "USD",
    "EUR",
  ]);
});
