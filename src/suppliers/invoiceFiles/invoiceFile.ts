import { toLowerText, toText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { toSafePathSegment } from "../supplierRecord";
import type { SupplierInvoiceAsset } from "./invoiceAsset";

/** The invoice of a purchase, as somebody chose it or took a photo of it. */
export interface PurchaseInvoiceFile {
  file: File;
  storeId: string;
  purchaseId: string;
  /** When the purchase was made, as a time or a day. */
  createdAt?: string;
}

const EXTENSIONS: Record<string, string> = {
  "application/pdf": "pdf",
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
};
const MAX_BYTES = 12 * 1_048_576;

/**
 * Describes a file for its purchase's record, wherever the file is stored. Throws when it is no invoice or too large.
 */
export function describeInvoiceFile({
  file,
  purchaseId,
  createdAt,
}: PurchaseInvoiceFile): Omit<SupplierInvoiceAsset, "path" | "localKey" | "storageMode"> {
  const contentType = toLowerText(file.type).trim();
  const extension = EXTENSIONS[contentType];
  if (!extension || file.size <= 0 || file.size > MAX_BYTES) throw new Error("supplier-invoice-file-invalid");
  const uploadedAt = new Date().toISOString();
  const originalName = toText(file.name).trim().slice(0, 140);
  const baseName = originalName.replace(/\.[^.]*$/, "") || purchaseId || "factura";
  const time = (createdAt || uploadedAt).replace(/[:.]/g, "-");
  return {
    originalName,
    fileName: `${time}-${toSafePathSegment(baseName, "factura")}.${extension}`,
    contentType,
    size: file.size,
    year: getCalendarYear(createdAt),
    uploadedAt,
  };
}

/** Returns the year by the device's calendar. */
function getCalendarYear(createdAt: string | undefined): number {
  return Number(toIsoDateText(createdAt).slice(0, 4)) || new Date().getFullYear();
}
