import { toLowerText } from "../../core/rules/text";
import { cleanInvoiceText } from "./draftLine";
import { invoiceInputFormats, invoiceReaderLimits } from "./limits";

interface InvoiceFileKind {
  /** The extension and the type of the file. One of them may be empty, but not both. */
  extension: string;
  mimeType: string;
}

/** Checks a file before any of it is read. Throws when it can't be an invoice. */
export function validateInvoiceFile(file: File | null | undefined): InvoiceFileKind {
  if (typeof file?.arrayBuffer !== "function") throw new Error("Selecciona una factura válida.");
  if (!(file.size > 0)) throw new Error("El archivo está vacío.");
  if (file.size > invoiceReaderLimits.maxBytes) throw new Error("La factura supera el límite seguro de 12 MB.");
  const kind = { extension: getInvoiceFileExtension(file), mimeType: toLowerText(file.type) };
  const { extensions, mimeTypes } = invoiceInputFormats;
  if (extensions.includes(kind.extension) || mimeTypes.includes(kind.mimeType)) return kind;
  throw new Error("Formato no compatible. Usa XML, ZIP, PDF, JPEG, PNG o WebP.");
}

/** Returns an empty text for a name without a dot. */
export function getInvoiceFileExtension({ name }: { name: string }): string {
  const dot = name.lastIndexOf(".");
  return dot < 0 ? "" : cleanInvoiceText(name.slice(dot + 1).toLowerCase(), 12);
}
