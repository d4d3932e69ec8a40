/** Where the file of a purchase's invoice is: in the cloud, or only on this device. */
export interface SupplierInvoiceAsset {
  path?: string;
  /** The key of the file in the device's own database of invoices. */
  localKey?: string;
  originalName: string;
  fileName: string;
  contentType: string;
  size: number;
  year: number;
  uploadedAt: string;
  storageMode?: "local";
}
