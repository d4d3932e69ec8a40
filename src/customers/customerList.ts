import { toLowerText, toText, toValidDate } from "../core/rules/text";
import type { CustomerRecord } from "./customerRecord";

/** What the customers' list, their purchases and the sale screen agree on. */
export const customerSortOptions = [
  { id: "az", label: "De la A a la Z" },
  { id: "recent", label: "Más recientes" },
  { id: "oldest", label: "Más antiguos" },
  { id: "purchases", label: "Con más compras" },
] as const;

export type CustomerSort = (typeof customerSortOptions)[number]["id"];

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
  return Boolean(isGeneralCustomer) || [id, name].some((text) => toLowerText(text).trim() === "general");
}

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

const spanishNames = new Intl.Collator("es", { sensitivity: "base" });
const compareNames = (a: CustomerRecord, b: CustomerRecord) => spanishNames.compare(toText(a.name), toText(b.name));

/** The entry that stands for everybody stays the first, whatever the order. */
export function sortCustomers(
  customers: readonly ListedCustomer[],
  sort: CustomerSort,
  countPurchases: (customer: ListedCustomer) => number,
): readonly ListedCustomer[] {
  const isFirst = ({ __crmMergedCustomerIds }: ListedCustomer) => __crmMergedCustomerIds !== undefined;
  const others = customers.filter((customer) => !isFirst(customer));
  return [...customers.filter(isFirst), ...sortNamed(others, sort, countPurchases)];
}

function sortNamed(
  customers: ListedCustomer[],
  sort: CustomerSort,
  countPurchases: (customer: ListedCustomer) => number,
): ListedCustomer[] {
  if (sort === "az") return customers.sort(compareNames);
  const direction = sort === "oldest" ? 1 : -1;
  const rank = sort === "purchases" ? countPurchases : getRecordTimeMs;
  return customers
    .map((customer) => ({ customer, rank: rank(customer) * direction }))
    .sort((a, b) => a.rank - b.rank || (sort === "purchases" ? compareNames(a.customer, b.customer) : 0))
    .map(({ customer }) => customer);
}
