import { buildInvoiceDraftFromPages } from "./draftFromPages";
import type { InvoiceDraft } from "./invoiceDraft";
import type { InvoiceDirection } from "./limits";
import type { OcrPage } from "./textPage";

interface DocumentKind {
  sourceKind: string;
  textMode: string;
  direction?: InvoiceDirection;
  /** The type of the file, used when the file itself doesn't tell. */
  mimeType?: string;
  fileName?: string;
}

/** Reads an invoice from its pages. Single pages may be blank, such as the back of a sheet, but not all of them. */
export async function buildDocumentDraft(
  pages: OcrPage[],
  file: File | null,
  { mimeType, fileName, ...kind }: DocumentKind,
): Promise<InvoiceDraft> {
  if (pages.every(({ items }) => items.length === 0))
    throw new Error("No hay información suficiente para identificar la factura.");
  return buildInvoiceDraftFromPages({
    ...kind,
    pages,
    fileName: file?.name || fileName,
    mimeType: file?.type || mimeType,
    sourceBytes: file && (await file.arrayBuffer()),
    originalFile: file,
  });
}
