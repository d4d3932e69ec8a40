import { toLowerText, toText, toValidDate } from "../core/rules/text";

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
