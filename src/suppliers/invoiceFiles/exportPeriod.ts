import { firstText } from "../../core/rules/text";
import { parseIsoDateAtNoon, toIsoDateText } from "../../ui/controls/calendarDates";
import type { SupplierPurchaseRecord } from "../purchases";
import { toSafePathSegment } from "../supplierRecord";

/** The first and the last day, by the device's calendar. */
interface InvoiceExportPeriod {
  startDate: string;
  endDate: string;
  /** The part of the archive's name that tells the period. */
  label: string;
}

export type GivenPeriod = number | string | { startDate?: string; endDate?: string };

/** Returns a whole year, or the days between two dates. */
export function normalizeInvoiceExportPeriod(given: GivenPeriod = {}): InvoiceExportPeriod {
  const thisYear = new Date().getFullYear();
  if (typeof given !== "object") {
    const year = Number(given);
    const label = String(Number.isFinite(year) && year ? year : thisYear);
    return { startDate: `${label}-01-01`, endDate: `${label}-12-31`, label };
  }
  const today = toIsoDateText(new Date());
  const readDay = (value: string) => (parseIsoDateAtNoon(value) ? toIsoDateText(value) : today);
  const days = [readDay(given.startDate || `${thisYear}-01-01`), readDay(given.endDate || today)] as const;
  const [startDate, endDate] = days[0] > days[1] ? [days[1], days[0]] : days;
  return { startDate, endDate, label: startDate === endDate ? startDate : `${startDate}_a_${endDate}` };
}

type DatedPurchase = Pick<
  SupplierPurchaseRecord,
  "purchaseDate" | "invoiceDate" | "invoiceAsset" | "createdAt" | "updatedAt"
>;

/** Returns the day or time from which the two years of keeping an invoice are counted. */
function getInvoiceReferenceDate({ purchaseDate, invoiceAsset, createdAt, updatedAt }: DatedPurchase): string {
  return firstText(purchaseDate, invoiceAsset?.uploadedAt, createdAt, updatedAt) || new Date().toISOString();
}

const YEARS_KEPT = 2;

/**
 * Returns true for an invoice whose file the cloud still keeps, which it does for two years. When only the day is
 * known, the invoice is kept until that day ends.
 */
export function isWithinInvoiceRetention(purchase: DatedPurchase, now = new Date()): boolean {
  const reference = getInvoiceReferenceDate(purchase);
  const isDay = toIsoDateText(reference) === reference;
  const time = Date.parse(isDay ? `${reference}T23:59:59.999` : reference);
  const limit = new Date(now);
  limit.setFullYear(limit.getFullYear() - YEARS_KEPT);
  return Number.isNaN(time) || time >= limit.getTime();
}

/** The folders of invoices' files. Each file lies below the year in which it came. */
const INVOICE_PATH = /^(?:supplierInvoices\/[^/]+|invoiceScannerSources\/[^/]+\/[^/]+)\/(\d{4})\//;

/**
 * Returns true for the path of an invoice that is old enough to be deleted. Everybody who buys can write any path into a
 * purchase, and whoever exports the invoices may delete files that they may not.
 */
export function isExpiredInvoicePath(path = "", now = new Date()): boolean {
  const [, year] = INVOICE_PATH.exec(path) ?? [];
  return Number(year) <= now.getFullYear() - YEARS_KEPT;
}

/** The day of the purchase counts. Its file can reach the cloud days later, in another year. */
export function isPurchaseInInvoicePeriod(purchase: DatedPurchase, given: GivenPeriod): boolean {
  const { startDate, endDate } = normalizeInvoiceExportPeriod(given);
  const { invoiceDate, purchaseDate, createdAt } = purchase;
  const day = invoiceDate || toIsoDateText(purchaseDate || createdAt || getInvoiceReferenceDate(purchase));
  return startDate <= day && day <= endDate;
}

export function buildSupplierInvoicesZipName({
  year,
  startDate,
  endDate,
  storeName = "tienda",
}: {
  year?: number;
  startDate?: string;
  endDate?: string;
  storeName?: string;
}): string {
  const { label } = normalizeInvoiceExportPeriod(startDate || endDate ? { startDate, endDate } : (year ?? 0));
  return `quorvi-facturas-proveedores-${toSafePathSegment(storeName, "tienda")}-${label}.zip`;
}
