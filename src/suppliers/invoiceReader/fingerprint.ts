import { toLowerText, toText } from "../../core/rules/text";
import type { InvoiceDraft } from "./invoiceDraft";

/** What distinguishes one invoice from another. Each reader gives the fields that it has. */
export interface InvoiceIdentity {
  cufe?: string;
  documentNumber?: string;
  issuerTaxId?: string;
  issueDate?: string;
  total?: number | null;
  bytes?: Uint8Array<ArrayBuffer> | ArrayBuffer | null;
  text?: string;
}

const SHORTEST_CUFE = 32;

/**
 * Computes the same fingerprint for the PDF and the electronic file of one invoice. Photos rarely show the whole CUFE,
 * so `isInvoiceKnown` compares more than this.
 */
export async function computeInvoiceFingerprint(invoice: InvoiceIdentity): Promise<string> {
  const cufe = compactInvoiceCufe(invoice.cufe);
  if (cufe.length >= SHORTEST_CUFE) return hashInvoiceSha256(`cufe:${cufe}`);

  const head = [invoice.documentNumber, invoice.issuerTaxId, invoice.issueDate].map(normalizeFingerprintText);
  if (head.every(Boolean)) return hashInvoiceSha256(`invoice:${[...head, writeTotal(invoice.total)].join("|")}`);

  if (invoice.bytes) return hashInvoiceSha256(invoice.bytes);

  const text = normalizeFingerprintText(invoice.text);
  if (text) return hashInvoiceSha256(`text:${text}`);
  throw new Error("No hay información suficiente para identificar la factura.");
}

function normalizeFingerprintText(value: unknown): string {
  return toText(value).normalize("NFKC").toLowerCase().replace(/\s+/g, " ").trim();
}

/** Returns the document's unique code in one form, however it was printed. */
function compactInvoiceCufe(value: unknown): string {
  return toText(value)
    .replace(/[^a-z\d]/gi, "")
    .toLowerCase()
    .slice(0, 160);
}

export async function hashInvoiceSha256(input: string | Uint8Array<ArrayBuffer> | ArrayBuffer): Promise<string> {
  // Pages that are opened over plain HTTP in the local network have no access to this function.
  if (!globalThis.crypto?.subtle) {
    throw new Error("Este navegador no ofrece la verificación criptográfica requerida.");
  }
  const bytes = typeof input === "string" ? new TextEncoder().encode(input) : input;
  const digest = await crypto.subtle.digest("SHA-256", bytes);
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

export function includesFingerprint(fingerprint: unknown, known: readonly unknown[]): boolean {
  const normalize = (value: unknown) => toLowerText(value).trim();
  const wanted = normalize(fingerprint);
  return wanted !== "" && known.some((entry) => normalize(entry) === wanted);
}

type InvoiceHead = Pick<InvoiceDraft, "documentType" | "documentNumber" | "issueDate" | "issuer">;

/**
 * Returns the type, issuer, number and day of an invoice as one text, independent of how a file writes them. Returns an
 * empty text when one of them is missing. The day is needed because some suppliers begin again at 1 with each new book
 * of invoices.
 */
export function getInvoiceReference({ documentType, documentNumber, issueDate, issuer }: InvoiceHead): string {
  const number = documentNumber.toUpperCase().replace(/[^A-Z\d]/g, "");
  const taxId = issuer.taxId.replace(SEPARATE_CHECK_DIGIT, "").replace(/\D/g, "").slice(0, TAX_ID_LENGTH);
  return number && taxId && issueDate ? [documentType, taxId, number, issueDate].join("|") : "";
}

/** Finds the check digit behind a tax id: "900.123.456-7" is 900123456. */
const SEPARATE_CHECK_DIGIT = /\D+\d\D*$/;
const TAX_ID_LENGTH = 9;

type IdentifiedInvoice = InvoiceHead & Pick<InvoiceDraft, "fingerprint">;

/**
 * Returns true when the store already has this invoice, from whatever file it was read. `known` holds the fingerprints
 * and references of the store's invoices.
 */
export function isInvoiceKnown(invoice: IdentifiedInvoice, known: readonly unknown[]): boolean {
  const reference = getInvoiceReference(invoice);
  return includesFingerprint(invoice.fingerprint, known) || known.some((entry) => isSameReference(reference, entry));
}

/**
 * Many suppliers print the prefix apart from the number, so that a photo gives the number alone: "SETP990000123" is also
 * 990000123. Two different prefixes tell two invoices apart.
 */
function isSameReference(reference: string, known: unknown): boolean {
  const [one, other] = [toLowerText(reference).trim(), toLowerText(known).trim()];
  const [number, otherNumber] = [one, other].map((written) => written.replace(NUMBER_PREFIX, "|"));
  return one !== "" && (one === other || (number === otherNumber && (one === number || other === otherNumber)));
}

/** Finds the letters before the digits of a reference's third part, which is the number. */
const NUMBER_PREFIX = /\|[a-z]+(?=\d+\|[^|]+$)/;

export function assertNewInvoice(invoice: IdentifiedInvoice, known: readonly unknown[]): void {
  if (!isInvoiceKnown(invoice, known)) return;
  throw new Error("Esta factura ya fue escaneada. Abre el registro existente para consultarla.");
}

function writeTotal(total: unknown): string {
  const number = Number(total ?? 0);
  return Number.isFinite(number) ? number.toFixed(2) : "";
}
