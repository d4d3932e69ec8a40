/** The file of a purchase's invoice: in the cloud, or on this device alone. */
export interface SupplierInvoiceAsset {
  path?: string;
  /** Its key in the device's own database. */
  localKey?: string;
  originalName: string;
  fileName: string;
  contentType: string;
  size: number;
  year: number;
  uploadedAt: string;
  storageMode?: "local";
}
