import { expect, test } from "vitest";
import { computeInvoiceFingerprint, includesFingerprint } from "./fingerprint";
import { validateInvoiceFile } from "./invoiceIntake";

const MAX_BYTES = 12_582_912;
const createFile = (name: string, type = "", size = 1) => new File([new Uint8Array(size)], name, { type });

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

const cufe = "ab12".repeat(24);
const head = { documentNumber: "FE 12", issuerTaxId: "900123456", issueDate: "2026-03-02", total: 119_000 };

test("an invoice has one fingerprint, whatever it was read from", async () => {
  const fromXml = await computeInvoiceFingerprint({ ...head, cufe });
  expect(fromXml).toMatch(/^[\da-f]{64}$/);
  const printed = `${cufe.slice(0, 60).toUpperCase()}\n${cufe.slice(60).toUpperCase()}`;
  expect(await computeInvoiceFingerprint({ cufe: printed, text: "Foto" })).toBe(fromXml);
  expect(includesFingerprint(` ${fromXml.toUpperCase()}`, ["otra", fromXml])).toBe(true);
  expect(includesFingerprint("", [""])).toBe(false);
});

test("without a whole code, number, supplier, day and total tell invoices apart", async () => {
  const known = await computeInvoiceFingerprint(head);
  expect(await computeInvoiceFingerprint({ ...head, cufe: "ab12", documentNumber: " fe  12" })).toBe(known);
  expect(await computeInvoiceFingerprint({ ...head, total: 119_000.01 })).not.toBe(known);
});

test("a file that says nothing of itself is known by its bytes, then by its text", async () => {
  const bytes = new TextEncoder().encode("text:hola");
  const known = await computeInvoiceFingerprint({ issueDate: "2026-03-02", bytes });
  expect(await computeInvoiceFingerprint({ text: " Hola" })).toBe(known);
  await expect(computeInvoiceFingerprint({ text: " " })).rejects.toThrow(
    "No hay información suficiente para identificar la factura.",
  );
});
