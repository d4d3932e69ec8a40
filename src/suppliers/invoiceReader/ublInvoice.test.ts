// @vitest-environment jsdom
import { expect, test } from "vitest";
import { validateInvoiceDraft } from "../invoiceScanner/validateInvoiceDraft";
import { buildAttachedDocument, buildUblInvoice, sampleCufe } from "../testing/ublInvoices";
import { computeInvoiceFingerprint } from "./fingerprint";
import { parseUblInvoice, readUblInvoiceFile } from "./ublInvoice";

const createXmlFile = (xml: string) => new File([xml], "factura.xml");
/**
 * Goes through the file reader and not just the parser, so the bytes are decoded first, and a
 * draft without products or identification is refused.
 */
const readXml = (xml: string) => readUblInvoiceFile(createXmlFile(xml));
/**
 * The cases below change pieces of this text with replace, which returns the text unchanged when
 * it finds nothing. Their patterns must therefore stay in step with what the builder writes.
 */
const whole = buildUblInvoice();

/** Builds a container whose invoice is escaped instead of in a CDATA section. In XML both mean the same. */
const buildEscapedContainer = (xml: string) =>
  buildAttachedDocument("").replace("<![CDATA[]]>", xml.replaceAll("&", "&amp;").replaceAll("<", "&lt;"));

test("an invoice brings its parties, its products and every tax", async () => {
  const file = createXmlFile(buildUblInvoice());
  // Without this option the direction would be inbound, so "outbound" in the result shows that the
  // caller's choice gets through.
  const draft = await readUblInvoiceFile(file, { direction: "outbound" });
  expect(draft).toMatchObject({
    source: { kind: "ubl-xml", fileName: "factura.xml", mimeType: "application/xml", textMode: "structured" },
    direction: "outbound",
    documentType: "invoice",
    documentNumber: "FE-1042",
    issueDate: "2026-03-02",
    cufe: sampleCufe,
    currency: "COP",
    confidence: 0.99,
    warnings: [],
    originalFile: file,
    issuer: { taxId: "900123456", name: "Distribuidora El Sol S.A.S." },
    customer: { taxId: "1020304050", name: "Tienda La Esquina" },
    totals: { subtotal: 142_000, discount: 0, tax: 24_560, total: 166_560 },
    fields: { total: { value: 166_560, confidenceLabel: "high", source: "ubl-xml" } },
  });
  expect(draft.lines).toMatchObject([
    {
      id: "1",
      description: "Cable dúplex 2x12",
      sku: "CAB-12",
      barcode: "7701234567897",
      unit: "MTR",
      quantity: 40,
      unitPrice: 3_000,
      discount: 0,
      tax: 22_800,
      lineTotal: 120_000,
    },
    { id: "2", description: "Café molido 500 g", sku: "CAF-5", discount: 8_000, tax: 1_760, lineTotal: 22_000 },
  ]);
  // The reader also hands over the number, the day, the total and the bytes. The fingerprint still
  // equals that of the code alone, so they don't count while there is a code.
  expect(draft.fingerprint).toBe(await computeInvoiceFingerprint({ cufe: sampleCufe.toUpperCase() }));
  expect(validateInvoiceDraft(draft).issues).toEqual([]);
});

// The line is worth 10 × 10,000 = 100,000, so the taxes are 19,000 + 8,000 = 27,000. Only the
// first amount in each TaxTotal is added, because the parts that follow it would count the same
// tax twice.
test("a line with two taxes has both", async () => {
  const lines = [{ description: "Gaseosa", quantity: 10, unitPrice: 10_000, taxes: { IVA: 19, INC: 8 } }];
  const { lines: read, totals } = await readXml(buildUblInvoice({ lines }));
  expect([read[0]?.tax, totals.tax, totals.total]).toEqual([27_000, 27_000, 127_000]);
});

// The list decides what the code is good for. From 010 it is a barcode. From 999 it is the sku,
// but only if the item has no other. From 001 it is neither, and 020 doesn't make it a barcode.
test.each([
  { barcodeList: "999", sku: "MAR-1", codes: { sku: "MAR-1", barcode: "" } },
  { barcodeList: "999", sku: undefined, codes: { sku: "7701", barcode: "" } },
  { barcodeList: "001", sku: undefined, codes: { sku: "", barcode: "" } },
  { barcodeList: "020", sku: "MAR-1", codes: { sku: "MAR-1", barcode: "" } },
  { barcodeList: "010", sku: "MAR-1", codes: { sku: "MAR-1", barcode: "7701" } },
])("the code 7701 from the list $barcodeList beside $sku gives $codes", async ({ codes, ...line }) => {
  const lines = [{ description: "Martillo", quantity: 30, unitPrice: 20_000, barcode: "7701", ...line }];
  expect((await readXml(buildUblInvoice({ lines }))).lines).toMatchObject([codes]);
});

// Only the code 2 means credit, and only then is a due date kept. A date that can't be read, such
// as "30 días", becomes empty, but the invoice stays on credit.
test.each([
  { payment: { code: "2", dueDate: "2026-04-01" }, read: { isOnCredit: true, dueDate: "2026-04-01" } },
  { payment: { code: "2", dueDate: "30 días" }, read: { isOnCredit: true, dueDate: "" } },
  { payment: { code: "1", dueDate: "2026-03-02" }, read: { isOnCredit: false, dueDate: "" } },
  { payment: undefined, read: { isOnCredit: false, dueDate: "" } },
])("what is paid as $payment is read as $read", async ({ payment, read }) => {
  expect(await readXml(buildUblInvoice({ payment }))).toMatchObject(read);
});

// The total is 142,000 + 24,560 + 15,000 = 181,560. The validation has to count the charge too, or
// it would report a difference of 15,000.
test("freight on the whole invoice is a part of what is paid", async () => {
  const draft = await readXml(buildUblInvoice({ charge: 15_000 }));
  expect(draft.totals).toMatchObject({ tax: 24_560, charges: 15_000, total: 181_560 });
  expect(validateInvoiceDraft(draft).issues).toEqual([]);
});

// The line's total is 3 × 50,000 - 2,000 + 10,000 = 158,000. The charge is spread over the units,
// 50,000 + 10,000 / 3, and rounded to four decimals. The higher price is kept only if quantity,
// price and discount still agree with the total, so that check must tolerate the tiny remainder of
// the rounding.
test("what a line charges besides is a part of what its units cost", async () => {
  const lines = [{ description: "Gas", quantity: 3, unitPrice: 50_000, discount: 2_000, charge: 10_000 }];
  const draft = await readXml(buildUblInvoice({ lines }));
  expect(draft.lines).toMatchObject([{ unitPrice: 53_333.3333, discount: 2_000, lineTotal: 158_000 }]);
  expect(validateInvoiceDraft(draft).issues).toEqual([]);
});

// The product's name has a CDATA section of its own, and such sections can't be nested: the first
// "]]>" ends the outer one. The name must still arrive whole, with its "<" and "&" as plain text.
test("the container gives its invoice, not itself", async () => {
  const lines = [{ description: "PLANO", quantity: 1, unitPrice: 5_000 }];
  const xml = buildUblInvoice({ lines }).replace("PLANO", '<![CDATA[Tubo <1/2"> & codo ]]>');
  const draft = await readXml(buildAttachedDocument(xml));
  expect(draft).toMatchObject({ documentNumber: "FE-1042", issueDate: "2026-03-02", issuer: { taxId: "900123456" } });
  expect(draft.lines.map(({ description }) => description)).toEqual(['Tubo <1/2"> & codo']);
});

/**
 * The lazy match ends at the first closing tag, so it holds one line and not both. The s flag lets
 * the dot cross line breaks.
 */
const [firstLine = ""] = /<cac:InvoiceLine>.*?<\/cac:InvoiceLine>/s.exec(whole) ?? [];
// Each case changes how the invoice is written, not what it says. A commented line is no element,
// so it isn't counted. The number and the day are sought only among the header's direct children,
// which passes over those in an extension. Elements are found by their names without prefixes, so
// it doesn't matter which prefix is used, or whether there is one.
test.each([
  { written: "with a line that is commented out", xml: whole.replace(firstLine, `<!-- ${firstLine} -->${firstLine}`) },
  {
    written: "with a number that is commented out",
    xml: whole.replace("<cbc:ID>", "<!-- <cbc:ID>1</cbc:ID> --><cbc:ID>"),
  },
  {
    written: "with another number in an extension",
    xml: whole.replace(
      "<ext:ExtensionContent/>",
      "<ext:ExtensionContent><cbc:ID>1</cbc:ID><cbc:IssueDate>2020-01-01</cbc:IssueDate></ext:ExtensionContent>",
    ),
  },
  { written: "with a mark in an attribute", xml: whole.replace("<cbc:ID>", '<cbc:ID schemeName="a>b">') },
  { written: "with prefixes of its own", xml: whole.replaceAll("cbc:", "basic:").replace("xmlns:cbc", "xmlns:basic") },
  { written: "without prefixes", xml: whole.replaceAll(/(<\/?)c[ab]c:/g, "$1") },
  { written: "behind a mark of its byte order and an empty line", xml: `\ufeff\n${whole}` },
  { written: "escaped in its container", xml: buildEscapedContainer(whole) },
])("an invoice $written is the same invoice", async ({ xml }) => {
  const { documentNumber, issueDate, issuer, lines, totals } = await readUblInvoiceFile(createXmlFile(xml));
  expect([documentNumber, issueDate]).toEqual(["FE-1042", "2026-03-02"]);
  expect(issuer.name).toBe("Distribuidora El Sol S.A.S.");
  expect(lines.map(({ description }) => description)).toEqual(["Cable dúplex 2x12", "Café molido 500 g"]);
  expect(totals.total).toBe(166_560);
});

// The reader takes CreditedQuantity, DebitedQuantity and RequestedMonetaryTotal as well as the
// names that an invoice uses. The quantity and the totals are checked here because they would be
// empty if a name were missing from those lists.
test.each([
  { kind: "credit-note", number: "NC-8" },
  { kind: "debit-note", number: "ND-3" },
] as const)("a $kind says what it is", async ({ kind, number }) => {
  const draft = await readXml(buildUblInvoice({ kind, number }));
  expect(draft).toMatchObject({ documentType: kind, documentNumber: number, totals: { total: 166_560 } });
  expect(draft.lines[0]).toMatchObject({ quantity: 40, unit: "MTR", lineTotal: 120_000 });
});

// Only the reasons 3 and 4 of a credit note lower a price. The type of document is checked as
// well, so a debit note with the reason 3 doesn't, and neither does a note that gives no reason.
test.each([
  { kind: "credit-note", reason: "1", lowersPrice: false },
  { kind: "credit-note", reason: "3", lowersPrice: true },
  { kind: "credit-note", reason: "4", lowersPrice: true },
  { kind: "credit-note", reason: undefined, lowersPrice: false },
  { kind: "debit-note", reason: "3", lowersPrice: false },
] as const)("a $kind with the reason $reason lowers a price: $lowersPrice", async ({ lowersPrice, ...note }) => {
  expect(await readXml(buildUblInvoice(note))).toMatchObject({ lowersPrice });
});

test("charges aren't discounts, and lines with one number stay two", async () => {
  // The element is still open here, and the replacement below closes it. The capital in "True"
  // matters: if it weren't recognised, the 500 would count as a discount, and the lines would have
  // 500 and 8,500 instead of 0 and 8,000.
  const charge = "<cac:AllowanceCharge><cbc:ChargeIndicator>True</cbc:ChargeIndicator><cbc:Amount>500</cbc:Amount>";
  const xml = buildUblInvoice()
    .replaceAll("</cac:InvoiceLine>", `${charge}</cac:AllowanceCharge></cac:InvoiceLine>`)
    .replace("<cbc:ID>2</cbc:ID>", "<cbc:ID>1</cbc:ID>");
  const { lines } = await readXml(xml);
  // The second line now repeats the id "1", so it is named after its position instead.
  expect(lines.map(({ id, discount }) => [id, discount])).toEqual([
    ["1", 0],
    ["xml-line-2", 8_000],
  ]);
});

// With an empty code the fingerprint rests on the number, the issuer, the day and the total. The
// file's bytes are handed over too, but don't change it.
test("without its unique code an invoice is known by what it says", async () => {
  const draft = await readXml(buildUblInvoice({ cufe: "" }));
  expect(draft.warnings).toEqual(["No se encontró CUFE/CUDE; la deduplicación usará los demás datos de la factura."]);
  const { documentNumber, issuer, issueDate, totals } = draft;
  const identity = { documentNumber, issuerTaxId: issuer.taxId, issueDate, total: totals.total };
  expect(draft.fingerprint).toBe(await computeInvoiceFingerprint(identity));
});

const cutInHalf = Buffer.from(whole.replace("molido", "m\u0001lido")).map((byte) => (byte === 1 ? 0xc3 : byte));

// In the second case no accented letter can be read as UTF-8, so the bytes are decoded again as
// windows-1252. In the third the other accents are readable, so the text stays UTF-8 and loses one
// letter. Decoding it again would turn "Café" into "CafÃ©".
test.each([
  {
    named: "ISO-8859-1",
    bytes: Buffer.from(whole.replace("UTF-8", "ISO-8859-1"), "latin1"),
    name: "Café molido 500 g",
  },
  { named: "UTF-8, though it is in another", bytes: Buffer.from(whole, "latin1"), name: "Café molido 500 g" },
  { named: "UTF-8, with half a letter", bytes: cutInHalf, name: "Café m\ufffdlido 500 g" },
])("letters are read from a file that names $named", async ({ bytes, name }) => {
  const { lines } = await readUblInvoiceFile(new File([bytes], "factura.xml"));
  expect(lines.map(({ description }) => description)).toEqual(["Cable dúplex 2x12", name]);
});

/**
 * One line more than the limit of 100.
 */
const tooManyLines = Array.from({ length: 101 }, () => ({ description: "Clavo", quantity: 1, unitPrice: 10 }));

// The checks run in a fixed order, before the parser sees the text. The length is compared before
// trimming, so trailing spaces count. An escaped declaration goes unnoticed in the container and
// is found when the inner text passes the same checks. A lone "&" followed by a space is no
// entity, so it is the parser that refuses it.
test.each([
  { fault: "blank", xml: " \n", message: "El XML está vacío." },
  { fault: "too long", xml: whole.padEnd(2_000_001), message: "El XML supera el límite seguro de procesamiento." },
  {
    fault: "with a declaration",
    xml: whole.replace("<Invoice", '<! doctype x [<!ENTITY a "aaaa">]><Invoice'),
    message: "El XML contiene declaraciones externas no permitidas.",
  },
  {
    fault: "with a declaration in its container",
    xml: buildEscapedContainer(whole.replace("<Invoice", "<!DOCTYPE x><Invoice")),
    message: "El XML contiene declaraciones externas no permitidas.",
  },
  {
    fault: "with more elements than any invoice has",
    xml: whole.replace("<cac:InvoiceLine>", `${"<a/>".repeat(100_000)}$&`),
    message: "El XML supera el límite seguro de procesamiento.",
  },
  {
    fault: "with an entity",
    xml: whole.replace("FE-1042", "FE&nbsp;1042"),
    message: "El XML contiene entidades no permitidas.",
  },
  {
    fault: "of another kind",
    xml: "<Order><ID>1</ID></Order>",
    message: "El XML no corresponde a una factura electrónica UBL compatible.",
  },
  {
    fault: "in another encoding",
    xml: whole.replace("UTF-8", "UTF-16"),
    message: "La codificación XML utf-16 no es compatible.",
  },
  {
    fault: "cut off on its way",
    xml: whole.slice(0, whole.lastIndexOf("<cac:InvoiceLine>")),
    message: "Pide al proveedor que lo envíe de nuevo, o carga el PDF de la factura.",
  },
  {
    fault: "with a name that isn't escaped",
    xml: whole.replace("El Sol", "Sol & Luna"),
    message: "Pide al proveedor que lo envíe de nuevo, o carga el PDF de la factura.",
  },
  {
    fault: "without a number or a code",
    xml: buildUblInvoice({ number: "", cufe: "" }),
    message: "El XML no contiene una factura UBL completa con identificación y productos.",
  },
  {
    fault: "with too many products",
    xml: buildUblInvoice({ lines: tooManyLines }),
    message: "La factura contiene mas de 100 lineas.",
  },
])("an XML $fault is refused", async ({ xml, message }) => {
  // The error only has to contain this text. The damaged files are therefore told apart by the
  // advice that follows the general sentence about an incomplete invoice.
  await expect(readXml(xml)).rejects.toThrow(message);
});

// This calls the parser directly, because the file reader would throw for a draft without lines.
test("a document without products says so", async () => {
  const draft = await parseUblInvoice(buildUblInvoice({ lines: [] }));
  expect(draft).toMatchObject({ confidence: 0.8, source: { fileName: "factura.xml" } });
  expect(draft.warnings).toEqual(["El XML no contiene líneas de productos reconocibles."]);
});

/**
 * Each of these texts would keep a careless regular expression busy for minutes, because it would search the rest of
 * the text again for every piece.
 */
test.each(["<a", "<! ", "<![CDATA[", "&a", "&#1"])(
  "two million characters of %s are done with at once",
  async (piece) => {
    // The text has to stay under the length limit, or it would be refused before the regular
    // expressions run. Where the division leaves a fraction, repeat rounds the count down.
    const hostile = piece.repeat(1_900_000 / piece.length);
    const started = performance.now();
    // Whether the text is refused or read doesn't matter here, only how long it takes.
    await readXml(whole.replace("FE-1042", hostile)).catch(() => {});
    expect(performance.now() - started).toBeLessThan(15_000);
  },
);
