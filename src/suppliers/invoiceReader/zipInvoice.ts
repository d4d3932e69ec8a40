/*
 * Turns a supplier's ZIP into a single invoice draft. The archive's usable files are expanded in
 * memory, handed one at a time to the caller's analyzer in order of reliability, and the resulting
 * drafts are reduced to one per fingerprint. Exactly one draft must remain, and it is returned
 * with the ZIP itself as its original file. Failed files are collected on the way: they supply the
 * error when no draft came out, and otherwise warnings on the draft.
 */
import { throwIfAborted } from "./cancellation";
import type { ReadingOptions } from "./invoiceAnalyzer";
import { type InvoiceDraft, normalizeInvoiceDraft } from "./invoiceDraft";
import { invoiceReaderLimits } from "./limits";
import { NO_INVOICE } from "./ublInvoice";
import { expandZipEntry, listZipEntries } from "./zipDirectory";

const PHOTO_EXTENSIONS = ["jpg", "jpeg", "png", "webp"];

/** The file types, the most reliable first. Once a file of one group could be read, the next groups aren't opened. */
const READING_ORDER = [["xml"], ["pdf"], PHOTO_EXTENSIONS];

/** The files in a ZIP that can be an invoice. Others are skipped, including further ZIPs. */
const zipEntryMimeTypes: Partial<Record<string, string>> = {
  xml: "application/xml",
  pdf: "application/pdf",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
};

type AnalyzeEntry = (file: File) => Promise<InvoiceDraft>;

/** Reads the one invoice in a supplier's ZIP, which may hold it in several files. */
export async function analyzeInvoiceZip(
  file: File,
  { signal, onProgress }: Pick<ReadingOptions, "signal" | "onProgress">,
  analyzeEntry: AnalyzeEntry,
): Promise<InvoiceDraft> {
  onProgress?.({ phase: "zip", current: 0, total: 1, label: "Verificando contenido del ZIP" });
  const { drafts, failures } = await analyzeZipEntries({ entries: await readInvoiceZip(file), analyzeEntry, signal });
  const [draft, ...others] = dedupeDraftsByFingerprint(drafts);
  // Two files with the fingerprints a and a leave one draft and pass; a and b leave b in `others`,
  // and the ZIP is refused.
  if (others.length > 0) {
    throw new Error(
      "El ZIP contiene más de una factura. Carga cada factura por separado para contabilizarla correctamente.",
    );
  }
  // Failures are in reading order, so the error of a broken XML is thrown rather than that of a
  // photo tried after it.
  if (!draft) throw failures[0]?.error ?? new Error("El ZIP no contiene una factura compatible.");
  const source = { ...draft.source, kind: "zip", fileName: file.name, mimeType: file.type || "application/zip" };
  const warnings = [...draft.warnings, ...listUnreadInvoices(failures)];
  return normalizeInvoiceDraft({ ...draft, source, warnings, originalFile: file });
}

interface ZipFailure {
  name: string;
  error: unknown;
}

/**
 * A file that was read but holds no invoice gives no warning. It is recognised by its message
 * alone, so analyzers must throw exactly NO_INVOICE for it.
 */
const listUnreadInvoices = (failures: readonly ZipFailure[]): string[] =>
  failures
    .filter(({ error }) => !(error instanceof Error && error.message === NO_INVOICE))
    .map(({ name }) => `No se pudo leer ${name}, que también está en el ZIP. Si es otra factura, cárgala aparte.`);

/** Returns the files that can be an invoice. One unsafe file makes the whole ZIP fail. */
export async function readInvoiceZip(zip: Blob): Promise<File[]> {
  // Checked before `arrayBuffer()`, so an oversized ZIP is never loaded into memory.
  if (zip.size === 0 || zip.size > invoiceReaderLimits.maxBytes) {
    throw new Error("El ZIP supera el límite seguro de 12 MB.");
  }
  const bytes = new Uint8Array(await zip.arrayBuffer());
  const files: File[] = [];
  let expandedBytes = 0;
  for (const entry of listZipEntries(bytes)) {
    const segments = entry.path.split("/");
    const name = segments.at(-1) ?? "";
    // A folder's path ends in a slash: "facturas/" splits into "facturas" and "", which leaves no
    // name.
    if (!name) continue;
    // Comes before the type check, so such a path fails the ZIP even on a file that would have
    // been skipped.
    if (entry.path.includes("\\") || segments.includes("..")) throw new Error("El ZIP contiene rutas no permitidas.");
    const type = zipEntryMimeTypes[getZipEntryExtension(name)];
    if (!type) continue;
    // Each call receives the bytes expanded so far, so the sum must be raised before the next
    // entry.
    const content = await expandZipEntry(bytes, entry, expandedBytes);
    expandedBytes += content.length;
    files.push(new File([content], name.slice(0, 240), { type }));
  }
  if (files.length === 0) throw new Error("El ZIP no contiene XML, PDF o imágenes compatibles.");
  return files;
}

function getZipEntryExtension(name: string): string {
  // "Factura.XML" gives "xml". Without a dot `lastIndexOf` returns -1, and the whole name is
  // taken.
  return name.slice(name.lastIndexOf(".") + 1).toLowerCase();
}

interface ZipReading {
  entries: readonly File[];
  analyzeEntry: AnalyzeEntry;
  signal?: AbortSignal;
}

async function analyzeZipEntries({ entries, analyzeEntry, signal }: ZipReading) {
  const drafts: InvoiceDraft[] = [];
  const failures: ZipFailure[] = [];
  for (const extensions of READING_ORDER) {
    // All files of a group are read even after one succeeds, so that a second invoice among them
    // is noticed.
    for (const entry of entries.filter(({ name }) => extensions.includes(getZipEntryExtension(name)))) {
      throwIfAborted(signal);
      try {
        drafts.push(await analyzeEntry(entry));
      } catch (error) {
        // Cancelling can make the analyzer reject too. Without this check, that would be recorded
        // as an unreadable file.
        throwIfAborted(signal);
        failures.push({ name: entry.name, error });
      }
    }
    if (drafts.length > 0) break;
  }
  return { drafts, failures };
}

function dedupeDraftsByFingerprint(drafts: readonly InvoiceDraft[]): InvoiceDraft[] {
  return drafts.filter(
    ({ fingerprint }, index) => drafts.findIndex((draft) => draft.fingerprint === fingerprint) === index,
  );
}
