import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import {
  assertInvoiceLineLimit,
  cleanInvoiceText,
  type InvoiceDraftLine,
  type InvoiceFieldReading,
  normalizeConfidence,
  normalizeInvoiceDraftLine,
  toNullableNumber,
} from "./draftLine";
import { type InvoiceDirection, invoiceDirections } from "./limits";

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
  documentType: InvoiceDocumentType;
  documentNumber: string;
  /** As yyyy-mm-dd. */
  issueDate: string;
  currency: string;
  cufe: string;
  issuer: InvoiceParty;
  customer: InvoiceParty;
  lines: InvoiceDraftLine[];
  totals: InvoiceTotals;
  confidence: number;
  fields: Partial<Record<InvoiceHeadField, InvoiceFieldReading>>;
  warnings: string[];
  requiresReview: true;
  /** Missing once somebody has confirmed what was read. */
  originalFile: File | null;
}

interface InvoiceTotals {
  subtotal: number | null;
  discount: number;
  tax: number;
  /** What is paid besides the goods: freight, or a tip. */
  charges: number;
  total: number | null;
}

export type InvoiceHeadField = "documentNumber" | "issueDate" | "issuerName" | "issuerTaxId" | "total";

export interface InvoiceParty {
  taxId: string;
  name: string;
}

const DOCUMENT_TYPES = ["invoice", "credit-note", "debit-note"] as const;
export type InvoiceDocumentType = (typeof DOCUMENT_TYPES)[number];

/** From any reader, or from the form in which somebody corrects it. */
type GivenInvoiceDraft = { readonly [Field in keyof InvoiceDraft]?: unknown };

/**
 * Every reading ends here, and every correction of one: what is missing gets its empty form, and what is too long its end.
 * Only products are never cut off: an invoice with too many is refused.
 */
export function normalizeInvoiceDraft(draft: GivenInvoiceDraft): InvoiceDraft {
  const lines = assertInvoiceLineLimit(asArray(draft.lines));
  const totals = toFields(draft.totals);
  return {
    contractVersion: 1,
    source: normalizeSource(toFields(draft.source)),
    direction: draft.direction === invoiceDirections.OUTBOUND ? invoiceDirections.OUTBOUND : invoiceDirections.INBOUND,
    fingerprint: cleanInvoiceText(draft.fingerprint, 160),
    documentType: DOCUMENT_TYPES.find((type) => type === draft.documentType) ?? "invoice",
    documentNumber: cleanInvoiceText(draft.documentNumber, 120),
    issueDate: cleanInvoiceText(draft.issueDate, 20),
    currency: cleanInvoiceText(draft.currency, 8).toUpperCase() || "COP",
    cufe: cleanInvoiceText(draft.cufe, 180),
    issuer: normalizeParty(toFields(draft.issuer)),
    customer: normalizeParty(toFields(draft.customer)),
    lines: lines.map((line) => normalizeInvoiceDraftLine(toFields(line))),
    totals: {
      subtotal: toNullableNumber(totals.subtotal),
      discount: toNullableNumber(totals.discount) ?? 0,
      tax: toNullableNumber(totals.tax) ?? 0,
      charges: toNullableNumber(totals.charges) ?? 0,
      total: toNullableNumber(totals.total),
    },
    confidence: normalizeConfidence(draft.confidence),
    fields: isRecord(draft.fields) ? draft.fields : {},
    warnings: listWarnings(asArray(draft.warnings)),
    requiresReview: true,
    originalFile: (draft.originalFile as File | undefined) ?? null,
  };
}

/** What a supplier credits goes back to them, whatever somebody chose before the document was read. */
export function returnCreditedGoods(draft: InvoiceDraft): InvoiceDraft {
  return draft.documentType === "credit-note" ? { ...draft, direction: invoiceDirections.OUTBOUND } : draft;
}

/** What somebody has looked through, without the file that it came from. */
export function toConfirmedInvoiceDraft(draft: GivenInvoiceDraft): InvoiceDraft {
  return normalizeInvoiceDraft({ ...draft, originalFile: null });
}

function normalizeSource(source: Fields): InvoiceDraft["source"] {
  return {
    kind: cleanInvoiceText(source.kind, 30),
    fileName: cleanInvoiceText(source.fileName, 240),
    mimeType: cleanInvoiceText(source.mimeType, 120),
    pageCount: Math.max(0, toNullableNumber(source.pageCount) ?? 0),
    textMode: cleanInvoiceText(source.textMode, 30),
  };
}

function normalizeParty(party: Fields): InvoiceParty {
  return { taxId: cleanInvoiceText(party.taxId, 80), name: cleanInvoiceText(party.name, 240) };
}

function listWarnings(warnings: unknown[]): string[] {
  const texts = warnings.map((warning) => cleanInvoiceText(warning, 280));
  return [...new Set(texts.filter(Boolean))];
}
