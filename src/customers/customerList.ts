import { toText, toValidDate } from "../core/rules/text";
import type { CustomerRecord } from "./customerRecord";

/** What the customers' list, their purchases and the sale screen agree on. */
export const customerSortOptions = [
  { value: "az", label: "De la A a la Z" },
  { value: "recent", label: "Más recientes" },
  { value: "oldest", label: "Más antiguos" },
  { value: "purchases", label: "Con más compras" },
] as const;

export type CustomerSort = (typeof customerSortOptions)[number]["value"];

/** As typed into a form. */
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

/** Stands for everybody who buys without giving a name. Older stores have it only by its name or id. */
export function isGeneralCustomer(customer: CustomerIdentity | null | undefined): boolean {
  if (!customer) return false;
  const { id, name, isGeneralCustomer } = customer;
  return Boolean(isGeneralCustomer) || GENERAL.test(toText(id)) || GENERAL.test(toText(name));
}

/** As a pattern: a list of twenty thousand asks it of everybody. */
const GENERAL = /^\s*general\s*$/i;

/** Phones and documents that weren't given are stored as "0". */
export function hasRegisteredValue(text: unknown): boolean {
  return /[^0]/.test(toText(text).trim());
}

export function formatRegisteredValue(text: unknown): string {
  return hasRegisteredValue(text) ? toText(text).trim() : "Sin registrar";
}

/** When the record began, as far as it says so; 0 when it doesn't. */
export function getRecordTimeMs(record: { createdAt?: unknown; date?: unknown; updatedAt?: unknown }): number {
  return toValidDate(record.createdAt || record.date || record.updatedAt).getTime();
}

/** As a list shows a customer. What it adds is for the eye, and never stored. */
export interface ListedCustomer extends CustomerRecord {
  /** Of all the records that stand for everybody: the list has one entry for them. */
  __crmMergedCustomerIds?: readonly string[];
}

/** Older stores have several that stand for everybody: this one goes before the others. */
export function findGeneralCustomer(customers: readonly CustomerRecord[]): CustomerRecord | undefined {
  const rank = ({ isGeneralCustomer: isMarked }: CustomerRecord) => (isMarked ? 0 : 1);
  const [first] = customers
    .filter(isGeneralCustomer)
    .sort((a, b) => rank(a) - rank(b) || getRecordTimeMs(a) - getRecordTimeMs(b));
  return first;
}

/** All that stand for everybody as one entry, before the others. */
export function mergeGeneralCustomers(customers: readonly CustomerRecord[], name: string): readonly ListedCustomer[] {
  const [general, others]: [CustomerRecord[], CustomerRecord[]] = [[], []];
  for (const customer of customers) (isGeneralCustomer(customer) ? general : others).push(customer);
  const shown = findGeneralCustomer(general);
  if (!shown) return others;
  const ids = general.map(({ id }) => id);
  return [{ ...shown, name, isGeneralCustomer: true, __crmMergedCustomerIds: ids }, ...others];
}

/** What decides a customer's place. */
interface RankedCustomer {
  customer: ListedCustomer;
  isFirst: boolean;
  rank: number;
}

interface CustomerOrder {
  sort: CustomerSort;
  countPurchases: (customer: ListedCustomer) => number;
}

/** The entry that stands for everybody stays the first, whatever the order. */
export function sortCustomers(customers: readonly ListedCustomer[], order: CustomerOrder): readonly ListedCustomer[] {
  return customers
    .map(createRanking(order))
    .sort(compareRanked(order.sort))
    .map(({ customer }) => customer);
}

/** As many as are in view, in a tenth of the time that all of them take. */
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
