const MEBIBYTE = 1024 * 1024;

/** What the reader takes on. Whatever is larger is refused: half an invoice would pass for a whole one. */
export const invoiceReaderLimits = Object.freeze({
  /** Of a file, alone or inside a ZIP. */
  maxBytes: 12 * MEBIBYTE,
  maxPages: 10,
  maxLines: 100,
  maxTextCharacters: 2_000_000,
  /** Folders count too. */
  maxZipEntries: 20,
  maxZipExpandedBytes: 24 * MEBIBYTE,
});

/** A file needs one of both: an accepted extension, or an accepted type. */
export const invoiceInputFormats = Object.freeze({
  extensions: ["xml", "zip", "pdf", "jpg", "jpeg", "png", "webp"],
  mimeTypes: [
    "application/xml",
    "text/xml",
    "application/zip",
    "application/x-zip-compressed",
    "application/pdf",
    "image/jpeg",
    "image/png",
    "image/webp",
  ],
  /** For the file picker. */
  input:
    ".xml,.zip,.pdf,.jpg,.jpeg,.png,.webp,application/xml,text/xml,application/zip,application/pdf,image/jpeg,image/png,image/webp",
});

export const invoiceDirections = Object.freeze({
  /** The store bought it. */
  INBOUND: "inbound",
  /** Goods leave, also those that go back to their supplier. */
  OUTBOUND: "outbound",
});

export type InvoiceDirection = (typeof invoiceDirections)[keyof typeof invoiceDirections];

export const invoiceConfidenceLevels = Object.freeze({ NONE: "none", LOW: "low", MEDIUM: "medium", HIGH: "high" });

export type ConfidenceLevel = (typeof invoiceConfidenceLevels)[keyof typeof invoiceConfidenceLevels];

/** A photo whose text scores this much isn't read a second time with corrected contrast. */
export const ocrGoodEnoughScore = 92;
