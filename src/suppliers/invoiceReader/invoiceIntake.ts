import { toLowerText } from "../../core/rules/text";
import { cleanInvoiceText } from "./draftLine";
import { invoiceInputFormats, invoiceReaderLimits } from "./limits";

interface InvoiceFileKind {
  /** Either may be empty, not both. */
  extension: string;
  mimeType: string;
}

/** The first look at a file, before anything of it is read. */
export function validateInvoiceFile(file: File | null | undefined): InvoiceFileKind {
  if (typeof file?.arrayBuffer !== "function") throw new Error("Selecciona una factura válida.");
  if (!(file.size > 0)) throw new Error("El archivo está vacío.");
  if (file.size > invoiceReaderLimits.maxBytes) throw new Error("La factura supera el límite seguro de 12 MB.");
  const kind = { extension: getInvoiceFileExtension(file), mimeType: toLowerText(file.type) };
  const { extensions, mimeTypes } = invoiceInputFormats;
  if (extensions.includes(kind.extension) || mimeTypes.includes(kind.mimeType)) return kind;
  throw new Error("Formato no compatible. Usa XML, ZIP, PDF, JPEG, PNG o WebP.");
}

/** Empty for a name without a dot. */
export function getInvoiceFileExtension({ name }: { name: string }): string {
  const dot = name.lastIndexOf(".");
  return dot < 0 ? "" : cleanInvoiceText(name.slice(dot + 1).toLowerCase(), 12);
}
