// @vitest-environment jsdom
import { strToU8, type Zippable, zipSync } from "fflate";
import { expect, test, vi } from "vitest";
import { buildAttachedDocument, buildUblInvoice } from "../testing/ublInvoices";
import { normalizeInvoiceDraft } from "./invoiceDraft";
import { readUblInvoiceFile } from "./ublInvoice";
import { findZipEndOfCentralDirectory } from "./zipDirectory";
import { analyzeInvoiceZip, readInvoiceZip } from "./zipInvoice";

const MEBIBYTE = 1024 * 1024;
/**
 * The invoice sits inside an attached document here. Other tests use the bare output of
 * `buildUblInvoice`, so both forms get read.
 */
const xml = strToU8(buildAttachedDocument(buildUblInvoice()));
const pdf = strToU8("%PDF");

const pack = (files: Zippable) => new File([zipSync(files)], "factura.zip");

/** Reads XML files for real. Any other file gives an invoice that contains only the file's name. */
const analyzeEntry = vi.fn(async (entry: File) => {
  if (entry.name.endsWith("xml")) return readUblInvoiceFile(entry);
  if (entry.size === 0) throw new Error("El archivo está vacío.");
  // The file's name becomes the document number, so a test can tell from the draft which entry was
  // used.
  return normalizeInvoiceDraft({ documentNumber: entry.name, fingerprint: entry.name });
});
const analyze = (zip: File, signal?: AbortSignal) => analyzeInvoiceZip(zip, { signal }, analyzeEntry);

test("a supplier's ZIP gives the invoice of its XML; its PDF stays closed", async () => {
  // The PDF stands before the XML, so taking the entries in order would open it first. The accents
  // and the upper-case "PDF" test the decoding of names and the matching of endings, and the
  // folder and the text file must drop out.
  const zip = pack({ "año/": new Uint8Array(), "año/café.PDF": pdf, "año/ad09.xml": xml, "léeme.txt": pdf });
  const files = await readInvoiceZip(zip);
  expect(files.map(({ name, type }) => [name, type])).toEqual([
    ["café.PDF", "application/pdf"],
    ["ad09.xml", "application/xml"],
  ]);
  const draft = await analyze(zip);
  // Two empty objects demand exactly two lines, whatever they contain.
  expect(draft).toMatchObject({ documentNumber: "FE-1042", lines: [{}, {}], originalFile: zip });
  expect(draft.source).toMatchObject({ kind: "zip", fileName: "factura.zip", mimeType: "application/zip" });
  // The mock gathers calls from every test in this file, so this list holds because no earlier
  // test calls `analyze`.
  expect(analyzeEntry.mock.calls.map(([{ name }]) => name)).toEqual(["ad09.xml"]);
});

const hostile = strToU8('<!DOCTYPE x [<!ENTITY a "a">]><Invoice/>');
/**
 * Another unique code, 4 × 24 = 96 characters long, makes this a different invoice from `xml`.
 */
const otherXml = strToU8(buildUblInvoice({ cufe: "77ab".repeat(24) }));

test("what one file doesn't give, the next one does", async () => {
  // The declaration makes the XML fail, and the number "b.pdf" shows that the PDF was read in its
  // place.
  expect((await analyze(pack({ "a.xml": hostile, "b.pdf": pdf }))).documentNumber).toBe("b.pdf");
  // Both files carry the same invoice, once wrapped and once bare, so they count as one and not as
  // two.
  expect((await analyze(pack({ "a.xml": xml, "b.xml": strToU8(buildUblInvoice()) }))).documentNumber).toBe("FE-1042");
});

test("an invoice that can't be read isn't left out without a word, and what is no invoice is", async () => {
  const answer = strToU8("<ApplicationResponse/>");
  // The first 3,000 bytes of the other invoice break off before its end. It must be named in a
  // warning, while the answer in c.xml, which is no invoice, must cause none.
  const { documentNumber, warnings } = await analyze(
    pack({ "a.xml": otherXml.slice(0, 3_000), "b.xml": xml, "c.xml": answer }),
  );
  expect(documentNumber).toBe("FE-1042");
  expect(warnings).toEqual(["No se pudo leer a.xml, que también está en el ZIP. Si es otra factura, cárgala aparte."]);
});

test.each<{ fault: string; files: Zippable; message: string }>([
  { fault: "no file that can be read", files: { "a.xml": hostile, "b.pdf": new Uint8Array() }, message: "externas" },
  { fault: "two invoices", files: { "a.xml": xml, "b.xml": otherXml }, message: "El ZIP contiene más de una factura." },
])("a ZIP with $fault is refused", async ({ files, message }) => {
  // `toThrow` accepts part of a message. In the first case both files fail, and "externas" shows
  // that the error of the XML is reported, not the one about the empty PDF.
  await expect(analyze(pack(files))).rejects.toThrow(message);
});

test("who cancels a reading hears of nothing else", async () => {
  const reading = new AbortController();
  // The signal is aborted before the error is thrown, so the reader meets both at once and must
  // report the cancellation, not "Interrumpido".
  const cancel = async () => {
    reading.abort();
    throw new Error("Interrumpido");
  };
  const result = analyzeInvoiceZip(pack({ "a.pdf": pdf }), { signal: reading.signal }, cancel);
  await expect(result).rejects.toMatchObject({ name: "AbortError", message: "Operación cancelada." });
});

/** Changes a value in the directory's entry of the first file. */
function claim(files: Zippable, field: number, value: number, bytes: 2 | 4 = 2): File {
  const zip = zipSync(files);
  const view = new DataView(zip.buffer);
  // The four bytes at 16 in the end record say where the directory starts, and `field` counts from
  // there: 8 is the flags, 10 the method, 16 the checksum, 20 the packed size, 24 the full size,
  // 28 the name's length and 42 the place of the local header. The file's own local header keeps
  // its true values.
  const at = view.getUint32(findZipEndOfCentralDirectory(view) + 16, true) + field;
  if (bytes === 2) view.setUint16(at, value, true);
  else view.setUint32(at, value, true);
  return new File([zip], "factura.zip");
}

/** Changes a value in the record at the end of the ZIP. */
function claimAtEnd(field: number, value: number): File {
  const zip = zipSync({ "a.xml": xml });
  const view = new DataView(zip.buffer);
  // Two bytes are written, little-endian. At 4 they are the disk number, and at 16 the lower half
  // of the directory's offset, so 7 points into the first local header, where no directory
  // signature stands.
  view.setUint16(findZipEndOfCentralDirectory(view) + field, value, true);
  return new File([zip], "factura.zip");
}

/**
 * Folders count as entries: these 20 and one XML make 21, one more than allowed.
 */
const folders = Object.fromEntries(Array.from({ length: 20 }, (_, index) => [`${index}/`, new Uint8Array()]));
/**
 * Zeros shrink to about a thousandth, so the ZIP itself stays small and it is the expanded size
 * that gets refused.
 */
const zeros = (mebibytes: number) => new Uint8Array(mebibytes * MEBIBYTE);
const tooLarge = "El contenido expandido del ZIP supera el límite seguro.";
const notIntact = "No fue posible verificar la integridad de un archivo del ZIP.";

// "PK" has 2 bytes, so the search for the end record would start at 2 - 22 = -20 and finds
// nothing. The hidden huge file claims 100 bytes, which passes the check of the stated size, so
// the inflater has to stop it. The damaged one is stored unpacked but marked as deflated, so
// inflating it fails. The three files of 9 MiB test the limit that shrinks with what was expanded
// before.
test.each([
  { fault: "empty", zip: new File([], "a.zip"), message: "El ZIP supera el límite seguro de 12 MB." },
  {
    fault: "too short",
    zip: new File(["PK"], "a.zip"),
    message: "El ZIP está dañado o no tiene un directorio válido.",
  },
  { fault: "split", zip: claimAtEnd(4, 1), message: "Los ZIP divididos en varios archivos no son compatibles." },
  { fault: "full of folders", zip: pack({ ...folders, "a.xml": xml }), message: "El ZIP contiene más de 20 archivos." },
  { fault: "without its directory", zip: claimAtEnd(16, 7), message: "El directorio del ZIP está incompleto." },
  {
    fault: "with an endless name",
    zip: claim({ "a.xml": xml }, 28, 60_000),
    message: "un nombre de archivo inválido.",
  },
  { fault: "that leads elsewhere", zip: pack({ "a/../b.txt": pdf }), message: "El ZIP contiene rutas no permitidas." },
  { fault: "with a foreign path", zip: pack({ "..\\a.xml": xml }), message: "El ZIP contiene rutas no permitidas." },
  { fault: "that is locked", zip: claim({ "a.xml": xml }, 8, 1), message: "protegidos con contraseña" },
  { fault: "packed otherwise", zip: claim({ "a.xml": xml }, 10, 12), message: "método de compresión no compatible." },
  {
    fault: "without its files",
    zip: claim({ "a.xml": xml }, 42, 9, 4),
    message: "El ZIP contiene una entrada dañada.",
  },
  { fault: "cut short", zip: claim({ "a.xml": xml }, 20, 90_000, 4), message: "El ZIP contiene datos incompletos." },
  { fault: "with changed data", zip: claim({ "a.xml": xml }, 16, 1, 4), message: notIntact },
  { fault: "with damaged data", zip: claim({ "a.xml": [xml, { level: 0 }] }, 10, 8), message: notIntact },
  { fault: "with a huge file", zip: pack({ "a.pdf": zeros(13) }), message: tooLarge },
  { fault: "that hides a huge file", zip: claim({ "a.pdf": zeros(60) }, 24, 100, 4), message: tooLarge },
  { fault: "huge in all", zip: pack({ "a.pdf": zeros(9), "b.pdf": zeros(9), "c.pdf": zeros(9) }), message: tooLarge },
  {
    fault: "without an invoice",
    zip: pack({ "a.txt": pdf, "b.zip": pdf }),
    message: "El ZIP no contiene XML, PDF o imágenes compatibles.",
  },
])("a ZIP $fault is refused", async ({ zip, message }) => {
  await expect(readInvoiceZip(zip)).rejects.toThrow(message);
});

test("a locked file that is no invoice doesn't matter, nor does a long comment", async () => {
  // `claim` changes the first entry, so the text file is the one marked as encrypted. Expanding it
  // would throw, so it has to be passed over before that.
  const zip = claim({ "a.txt": pdf, "b.xml": xml }, 8, 1);
  expect(await readInvoiceZip(zip)).toHaveLength(1);
  // This is the longest comment that the search allows for. The record then lies at the very last
  // position it tries, so a loop that ended one step sooner would miss it.
  const commented = new File([zip, new Uint8Array(65_535)], "factura.zip");
  expect(await readInvoiceZip(commented)).toHaveLength(1);
});
