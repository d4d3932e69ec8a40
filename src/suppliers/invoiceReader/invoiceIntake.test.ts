/*
 * Covers what happens to an invoice before it is accepted: the check of the chosen file, and the
 * ways to recognise an invoice that was already bought. A fingerprint is an exact identity built
 * from the best data at hand. A reference is more forgiving, so that a photo and an XML of one
 * invoice still meet although they print its number or tax id differently.
 */
import { expect, test } from "vitest";
import { computeInvoiceFingerprint, getInvoiceReference, includesFingerprint, isInvoiceKnown } from "./fingerprint";
import { validateInvoiceFile } from "./invoiceIntake";

/**
 * 12 × 1024 × 1024, written out so that a changed limit fails here. A file of exactly this size is
 * accepted, and one byte more is refused.
 */
const MAX_BYTES = 12_582_912;
const createFile = (name: string, type = "", size = 1) => new File([new Uint8Array(size)], name, { type });

// Either the extension or the type is enough, and only the text after the last dot counts:
// "factura.v2.pdf" gives "pdf".
test.each([
  { name: "FACTURA.XML", kind: { extension: "xml", mimeType: "" } },
  { name: "scan", type: "image/PNG", kind: { extension: "", mimeType: "image/png" } },
  { name: "factura.v2.pdf", size: MAX_BYTES, kind: { extension: "pdf", mimeType: "" } },
])("$name is taken", ({ name, type, size, kind }) => {
  expect(validateInvoiceFile(createFile(name, type, size))).toEqual(kind);
});

test.each([
  { file: null, message: "Selecciona una factura válida." },
  { file: createFile("vacía.pdf", "", 0), message: "El archivo está vacío." },
  { file: createFile("grande.pdf", "", MAX_BYTES + 1), message: "La factura supera el límite seguro de 12 MB." },
  {
    file: createFile("notes.txt", "text/plain"),
    message: "Formato no compatible. Usa XML, ZIP, PDF, JPEG, PNG o WebP.",
  },
])("refused: $message", ({ file, message }) => {
  expect(() => validateInvoiceFile(file)).toThrow(message);
});

/**
 * 24 × 4 = 96 hexadecimal characters, a whole code.
 */
const cufe = "ab12".repeat(24);
const head = { documentNumber: "FE 12", issuerTaxId: "900123456", issueDate: "2026-03-02", total: 119_000 };

test("an invoice has one fingerprint, whatever it was read from", async () => {
  const fromXml = await computeInvoiceFingerprint({ ...head, cufe });
  expect(fromXml).toMatch(/^[\da-f]{64}$/);
  // A printed code may be in capitals and broken over two rows. Neither that nor the extra text
  // may change the fingerprint.
  const printed = `${cufe.slice(0, 60).toUpperCase()}\n${cufe.slice(60).toUpperCase()}`;
  expect(await computeInvoiceFingerprint({ cufe: printed, text: "Foto" })).toBe(fromXml);
  expect(includesFingerprint(` ${fromXml.toUpperCase()}`, ["otra", fromXml])).toBe(true);
  // An empty fingerprint matches nothing, not even an empty entry in the list. Otherwise two
  // unidentified invoices would count as the same one.
  expect(includesFingerprint("", [""])).toBe(false);
});

test("without a whole code, number, supplier, day and total tell invoices apart", async () => {
  const known = await computeInvoiceFingerprint(head);
  // The code "ab12" is too short to be used, so the head fields decide. Case and repeated spaces
  // in the number are ignored there, but a cent in the total isn't.
  expect(await computeInvoiceFingerprint({ ...head, cufe: "ab12", documentNumber: " fe  12" })).toBe(known);
  expect(await computeInvoiceFingerprint({ ...head, total: 119_000.01 })).not.toBe(known);
});

type InvoiceHead = Parameters<typeof getInvoiceReference>[0];
const invoice: InvoiceHead = {
  documentType: "invoice",
  documentNumber: "FE2041",
  issueDate: "2026-03-14",
  issuer: { taxId: "900123456", name: "El Roble SAS" },
};
/**
 * The name differs from the one in the invoice above, so these cases also show that only the tax
 * id identifies the supplier.
 */
const issuedBy = (taxId: string) => ({ issuer: { taxId, name: "EL ROBLE" } });

// The digit after the nine of the tax id is left out of the comparison, with or without its dash.
test.each<Partial<InvoiceHead>>([
  { documentNumber: "fe-2041" },
  { documentNumber: "FE 2041" },
  ...["900.123.456-7", "900123456-7", "900 123 456 - 7", "900.123.456", "9001234567"].map(issuedBy),
])("a photo that says $documentNumber $issuer.taxId is the XML's invoice", (printed) => {
  expect(getInvoiceReference({ ...invoice, ...printed })).toBe(getInvoiceReference(invoice));
});

test.each<Partial<InvoiceHead>>([
  { documentNumber: "POS2041" },
  { documentNumber: "FE204" },
  { issueDate: "2026-06-14" },
  { documentType: "credit-note" },
  issuedBy("900123457-1"),
])("%o is another invoice", (other) => {
  expect(getInvoiceReference({ ...invoice, ...other })).not.toBe(getInvoiceReference(invoice));
});

// A prefix may be missing on one side, but two different prefixes never match, and the digits have
// to agree in full: 90000123 isn't the end of 990000123 for this purpose.
test.each([
  { bought: "SETP990000123", read: "990000123", isKnown: true },
  { bought: "990000123", read: "SETP - 990000123", isKnown: true },
  { bought: "SETP990000123", read: "FE990000123", isKnown: false },
  { bought: "SETP990000123", read: "90000123", isKnown: false },
  { bought: "A15", read: "5", isKnown: false },
])("after $bought, $read is known: $isKnown", ({ bought, read, isKnown }) => {
  const known = ["otra", getInvoiceReference({ ...invoice, documentNumber: bought })];
  // The fingerprint "foto" isn't in the list, so only the reference can make the invoice known.
  expect(isInvoiceKnown({ ...invoice, documentNumber: read, fingerprint: "foto" }, known)).toBe(isKnown);
});

test.each([{ documentNumber: "" }, { issueDate: "" }, issuedBy("")])("without %o no invoice is known", (unread) => {
  expect(getInvoiceReference({ ...invoice, ...unread })).toBe("");
});

test("a file that says nothing of itself is known by its bytes, then by its text", async () => {
  // The bytes spell what the text " Hola" becomes before it is hashed: trimmed, in lower case and
  // marked with "text:". The day alone identifies nothing, so it leaves the result unchanged.
  const bytes = new TextEncoder().encode("text:hola");
  const known = await computeInvoiceFingerprint({ issueDate: "2026-03-02", bytes });
  expect(await computeInvoiceFingerprint({ text: " Hola" })).toBe(known);
  await expect(computeInvoiceFingerprint({ text: " " })).rejects.toThrow(
    "No hay información suficiente para identificar la factura.",
  );
});
