import { toFields } from "../../core/rules/cloudValues";
import { keepBetterCopies } from "../../core/rules/recordCopies";
import { toLowerText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";

/** What is compared of two copies of one sale, or of one order. */
interface SaleCopy {
  id?: unknown;
  storeId?: unknown;
  orderNumber?: unknown;
  clientMutationId?: unknown;
  editedAt?: unknown;
  updatedAt?: unknown;
  createdAt?: unknown;
  date?: unknown;
  editCount?: unknown;
  customerId?: unknown;
  customerName?: unknown;
  customerSnapshot?: unknown;
  customer?: unknown;
  localFirst?: unknown;
}

/** Each sale once, as its better copy. A record with a number but no id isn't a sale. */
export function dedupeSalesByOrderNumber<Sale extends SaleCopy>(sales: readonly Sale[], fallbackStoreId = ""): Sale[] {
  const stored = sales.filter(({ id, orderNumber }) => id || !toText(orderNumber).trim());
  return keepBetterCopies(stored, compareSaleRecordPreference, fallbackStoreId);
}

/** The better of several copies. */
export function pickPreferredSaleRecord<Sale extends SaleCopy>(copies: readonly Sale[]): Sale | null {
  const [first, ...others] = copies.filter(({ id }) => id);
  if (!first) return null;
  return others.reduce((best, copy) => (compareSaleRecordPreference(copy, best) > 0 ? copy : best), first);
}

/** Above 0 when the first is the better copy. */
function compareSaleRecordPreference(first: SaleCopy, second: SaleCopy): number {
  return (
    getRecordActivityTime(first) - getRecordActivityTime(second) ||
    (Number(first.editCount) || 0) - (Number(second.editCount) || 0) ||
    getSaleCustomerCompleteness(first) - getSaleCustomerCompleteness(second) ||
    (toText(first.id) > toText(second.id) ? 1 : -1)
  );
}

function getRecordActivityTime({ editedAt, updatedAt, createdAt, date, localFirst }: SaleCopy): number {
  const { updatedAtLocal } = toFields(localFirst);
  const times = [editedAt, updatedAt, updatedAtLocal, createdAt, date];
  return Math.max(...times.map((time) => toTimestampMs(time) ?? 0));
}

/** How well the buyer is known: who it is counts most, then the name, then how to reach them. */
function getSaleCustomerCompleteness(sale: SaleCopy): number {
  const { id, name, phone, document, email } = toFields(sale.customerSnapshot || sale.customer);
  const isIdentified = !["", "anonymous"].includes(toLowerText(sale.customerId || id).trim());
  const isNamed = !["", "general", "cliente general"].includes(toLowerText(sale.customerName || name).trim());
  return (isIdentified ? 4 : 0) + (isNamed ? 2 : 0) + (phone || document || email ? 1 : 0);
}
