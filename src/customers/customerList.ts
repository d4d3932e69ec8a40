import { toText, toValidDate } from "../core/rules/text";
import type { CustomerRecord } from "./customerRecord";

/** The orders that the list of customers, their purchases and the sale screen have in common. */
export const customerSortOptions = [
  { value: "az", label: "De la A a la Z" },
  { value: "recent", label: "Más recientes" },
  { value: "oldest", label: "Más antiguos" },
  { value: "purchases", label: "Con más compras" },
] as const;

export type CustomerSort = (typeof customerSortOptions)[number]["value"];

/** The values as they are typed. */
export interface CustomerContact {
  name: string;
  phone: string;
  document: string;
  email: string;
}

export const createEmptyCustomerContact = (): CustomerContact => ({ name: "", phone: "", document: "", email: "" });

interface CustomerIdentity {
  id?: unknown;
  name?: unknown;
  isGeneralCustomer?: unknown;
}

/**
 * The customer who stands for everybody that buys without giving a name. Older stores can only be recognised by its
 * name or id.
 */
export function isGeneralCustomer(customer: CustomerIdentity | null | undefined): boolean {
  if (!customer) return false;
  const { id, name, isGeneralCustomer } = customer;
  return Boolean(isGeneralCustomer) || GENERAL.test(toText(id)) || GENERAL.test(toText(name));
}

/** A regular expression is the quickest check for a list of twenty thousand. */
const GENERAL = /^\s*general\s*$/i;

/** Missing phones and documents are stored as "0". */
export function hasRegisteredValue(text: unknown): boolean {
  return /[^0]/.test(toText(text).trim());
}

export function formatRegisteredValue(text: unknown): string {
  return hasRegisteredValue(text) ? toText(text).trim() : "Sin registrar";
}

/** When the record was created, or 0 if it doesn't say. */
export function getRecordTimeMs(record: { createdAt?: unknown; date?: unknown; updatedAt?: unknown }): number {
  return toValidDate(record.createdAt || record.date || record.updatedAt).getTime();
}

/** A customer as the list shows them. The additional fields are never stored. */
export interface ListedCustomer extends CustomerRecord {
  /** Set on the entry that represents all general customers of an older store. */
  __crmMergedCustomerIds?: readonly string[];
}

/** Older stores have several general customers. This is the one that counts. */
export function findGeneralCustomer(customers: readonly CustomerRecord[]): CustomerRecord | undefined {
  const rank = ({ isGeneralCustomer: isMarked }: CustomerRecord) => (isMarked ? 0 : 1);
  const [first] = customers
    .filter(isGeneralCustomer)
    .sort((a, b) => rank(a) - rank(b) || getRecordTimeMs(a) - getRecordTimeMs(b));
  return first;
}

/** Replaces all general customers by a single entry at the top. */
export function mergeGeneralCustomers(customers: readonly CustomerRecord[], name: string): readonly ListedCustomer[] {
  const [general, others]: [CustomerRecord[], CustomerRecord[]] = [[], []];
  for (const customer of customers) (isGeneralCustomer(customer) ? general : others).push(customer);
  const shown = findGeneralCustomer(general);
  if (!shown) return others;
  const ids = general.map(({ id }) => id);
  return [{ ...shown, name, isGeneralCustomer: true, __crmMergedCustomerIds: ids }, ...others];
}

/** The values by which customers are sorted. */
interface RankedCustomer {
  customer: ListedCustomer;
  isFirst: boolean;
  rank: number;
}

interface CustomerOrder {
  sort: CustomerSort;
  countPurchases: (customer: ListedCustomer) => number;
}

/** The general customer stays at the top in every order. */
export function sortCustomers(customers: readonly ListedCustomer[], order: CustomerOrder): readonly ListedCustomer[] {
  return customers
    .map(createRanking(order))
    .sort(compareRanked(order.sort))
    .map(({ customer }) => customer);
}

/** Sorts only as many as are in sight, which takes a tenth of the time. */
export function listFirstCustomers(
  customers: readonly ListedCustomer[],
  order: CustomerOrder,
  count: number,
): readonly ListedCustomer[] {
  const compare = compareRanked(order.sort);
  const rank = createRanking(order);
  const first: RankedCustomer[] = [];
  for (const customer of customers) {
    const ranked = rank(customer);
    const last = first.at(-1);
    if (first.length === count && last && compare(ranked, last) >= 0) continue;
    const place = first.findIndex((other) => compare(ranked, other) < 0);
    first.splice(place < 0 ? first.length : place, 0, ranked);
    if (first.length > count) first.pop();
  }
  return first.map(({ customer }) => customer);
}

function createRanking({ sort, countPurchases }: CustomerOrder) {
  const ranks: Record<CustomerSort, (customer: ListedCustomer) => number> = {
    az: () => 0,
    recent: (customer) => -getRecordTimeMs(customer),
    oldest: getRecordTimeMs,
    purchases: (customer) => -countPurchases(customer),
  };
  return (customer: ListedCustomer): RankedCustomer => ({
    customer,
    isFirst: customer.__crmMergedCustomerIds !== undefined,
    rank: ranks[sort](customer),
  });
}

const spanishNames = new Intl.Collator("es", { sensitivity: "base" });

function compareRanked(sort: CustomerSort): (a: RankedCustomer, b: RankedCustomer) => number {
  const isByName = sort === "az" || sort === "purchases";
  return (a, b) =>
    Number(b.isFirst) - Number(a.isFirst) ||
    a.rank - b.rank ||
    (isByName ? spanishNames.compare(toText(a.customer.name), toText(b.customer.name)) : 0);
}
