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

/** A supplier's invoice as it was read. Nothing is recorded until somebody has reviewed it. */
export interface InvoiceDraft {
  contractVersion: 1;
  source: {
    kind: string;
    fileName: string;
    mimeType: string;
    pageCount: number;
    /** How the text was obtained: "structured", "embedded", "hybrid" or "ocr". */
    textMode: string;
  };
  direction: InvoiceDirection;
  /** Identifies the invoice. Every file of the same invoice gives the same fingerprint. */
  fingerprint: string;
  documentType: InvoiceDocumentType;
  /** True for a credit note that lowers a price. No goods go back with it. */
  lowersPrice: boolean;
  documentNumber: string;
  /** The day of issue as yyyy-mm-dd. */
  issueDate: string;
  /** Whether the file says that the invoice is paid later, and until when, as yyyy-mm-dd. The day can be missing. */
  isOnCredit: boolean;
  dueDate: string;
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
  /** The file that was read. Null once somebody has confirmed the draft. */
  originalFile: File | null;
}

interface InvoiceTotals {
  subtotal: number | null;
  discount: number;
  tax: number;
  /** Costs besides the goods, such as freight or a tip. */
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

/** A draft from any reader, or from the form in which somebody corrects it. */
type GivenInvoiceDraft = { readonly [Field in keyof InvoiceDraft]?: unknown };

/**
 * Completes a draft, after every reading and every correction. Missing fields get an empty value and long texts are
 * cut. Lines are never cut off: an invoice with too many of them is refused.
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
    lowersPrice: draft.lowersPrice === true,
    documentNumber: cleanInvoiceText(draft.documentNumber, 120),
    issueDate: cleanInvoiceText(draft.issueDate, 20),
    isOnCredit: draft.isOnCredit === true,
    dueDate: cleanInvoiceText(draft.dueDate, 20),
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

/**
 * Marks a credit note as outbound, since its goods go back to the supplier, whatever direction was chosen before the
 * document was read.
 */
export function returnCreditedGoods(draft: InvoiceDraft): InvoiceDraft {
  return draft.documentType === "credit-note" ? { ...draft, direction: invoiceDirections.OUTBOUND } : draft;
}

/** Returns the reviewed draft without the file that it was read from. */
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
