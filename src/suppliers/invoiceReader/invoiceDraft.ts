/** "inbound": the store bought it. "outbound": goods leave, also those that go back to their supplier. */
export type InvoiceDirection = "inbound" | "outbound";

export type ConfidenceLevel = "none" | "low" | "medium" | "high";

/** In the units of the page that it was read from. */
export interface TextBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a value of the document's head was read, and how surely. */
export interface InvoiceFieldReading {
  value: string | number | null;
  /** 0 to 1, as everywhere in a draft. */
  confidence: number;
  confidenceLabel: ConfidenceLevel;
  source: string;
  page: number | null;
  bounds: TextBounds | null;
}

export interface InvoiceDraftLine {
  id: string;
  /** The supplier's own code. */
  sku: string;
  /** A standard code or a lot. */
  barcode: string;
  description: string;
  quantity: number | null;
  unit: string;
  unitPrice: number | null;
  discount: number;
  tax: number;
  lineTotal: number | null;
  confidence: number;
  source: string;
  page: number | null;
  bounds: TextBounds | null;
  requiresReview: boolean;
}

/** A supplier's invoice as it was read. Nothing is recorded before somebody has looked through it. */
export interface InvoiceDraft {
  contractVersion: 1;
  source: {
    kind: string;
    fileName: string;
    mimeType: string;
    pageCount: number;
    /** "structured", "embedded", "hybrid" or "ocr". */
    textMode: string;
  };
  direction: InvoiceDirection;
  /** The same for every reading of one invoice, whatever the file. */
  fingerprint: string;
  documentType: "invoice" | "credit-note" | "debit-note";
  documentNumber: string;
  /** As yyyy-mm-dd. */
  issueDate: string;
  currency: string;
  cufe: string;
  issuer: { taxId: string; name: string };
  customer: { taxId: string; name: string };
  lines: InvoiceDraftLine[];
  totals: { subtotal: number | null; discount: number; tax: number; total: number | null };
  confidence: number;
  fields: Partial<Record<InvoiceHeadField, InvoiceFieldReading>>;
  warnings: string[];
  requiresReview: true;
  /** Missing once somebody has confirmed what was read. */
  originalFile: File | null;
}

export type InvoiceHeadField = "documentNumber" | "issueDate" | "issuerName" | "issuerTaxId" | "total";
