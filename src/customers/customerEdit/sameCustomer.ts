import { normalizeSearchText } from "../../core/rules/search";
import { digitsOnly, toLowerText } from "../../core/rules/text";
import { normalizeWhatsAppNumber } from "../../core/rules/whatsApp";
import { hasRegisteredValue } from "../customerList";
import type { CustomerRecord } from "../customerRecord";

type Identity = Partial<Pick<CustomerRecord, "phone" | "document" | "email">>;

/**
 * True when both gave a document and these differ. Members of a family can share all other data, and owe separately.
 */
export function hasOtherDocument(one: { document?: unknown }, other: { document?: unknown }): boolean {
  const [own, others] = [digitsOnly(one.document), digitsOnly(other.document)];
  return own !== others && hasRegisteredValue(own) && hasRegisteredValue(others);
}

export function isPartOfName(name: unknown, whole: unknown): boolean {
  const words = normalizeSearchText(whole).split(" ");
  return normalizeSearchText(name)
    .split(" ")
    .every((word) => words.includes(word));
}

/** "Rosa" and "Doña Rosa" can be one person. "Doña Rosa" and "Doña Luz" can't. */
export const isSameName = (one: unknown, other: unknown): boolean =>
  isPartOfName(one, other) || isPartOfName(other, one);

/** The phone to compare by. Address books add the country code, and people who type a number mostly leave it out. */
export const readPhoneIdentity = (phone: unknown) => normalizeWhatsAppNumber(phone) || digitsOnly(phone);

const readValue = (person: Identity, field: keyof Identity) =>
  field === "phone" ? readPhoneIdentity(person.phone) : toLowerText(person[field]).trim();

/** Finds another customer with the same number, which must be a mistake. Missing values match nobody. */
export function findSameCustomer(
  customers: readonly CustomerRecord[],
  wanted: Identity,
  fields: readonly (keyof Identity)[],
): CustomerRecord | undefined {
  const known = fields.filter((field) => hasRegisteredValue(wanted[field]));
  const isSame = (customer: CustomerRecord) =>
    known.some((field) => readValue(customer, field) === readValue(wanted, field));
  return known.length > 0 ? customers.find(isSame) : undefined;
}
