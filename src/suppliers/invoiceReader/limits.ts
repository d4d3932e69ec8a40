const MEBIBYTE = 1024 * 1024;

/**
 * The largest documents that the reader accepts. Anything larger is refused, because a half-read invoice would look
 * complete.
 */
export const invoiceReaderLimits = Object.freeze({
  /** The size of one file, alone or inside a ZIP. */
  maxBytes: 12 * MEBIBYTE,
  maxPages: 10,
  maxLines: 100,
  maxTextCharacters: 2_000_000,
  /** The number of entries in a ZIP, including its folders. */
  maxZipEntries: 20,
  maxZipExpandedBytes: 24 * MEBIBYTE,
});

/** The accepted files. Either the extension or the type has to match. */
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
  /** The value of a file picker's `accept` attribute. */
  input:
    ".xml,.zip,.pdf,.jpg,.jpeg,.png,.webp,application/xml,text/xml,application/zip,application/pdf,image/jpeg,image/png,image/webp",
});

export const invoiceDirections = Object.freeze({
  /** The store bought the goods. */
  INBOUND: "inbound",
  /** The goods leave the store, such as those that go back to their supplier. */
  OUTBOUND: "outbound",
});

export type InvoiceDirection = (typeof invoiceDirections)[keyof typeof invoiceDirections];

export const invoiceConfidenceLevels = Object.freeze({ NONE: "none", LOW: "low", MEDIUM: "medium", HIGH: "high" });

export type ConfidenceLevel = (typeof invoiceConfidenceLevels)[keyof typeof invoiceConfidenceLevels];

/** A photo whose text has at least this score isn't read a second time with corrected contrast. */
export const ocrGoodEnoughScore = 92;
