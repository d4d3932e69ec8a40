import { digitsOnly, toLowerText } from "../../core/rules/text";
import { hasOtherDocument, readPhoneIdentity } from "../customerEdit/sameCustomer";
import { findGeneralCustomer, hasRegisteredValue, isGeneralCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import type { RestorePayload } from "./restoreRows";

/** The most reliable first. */
const IDENTITY_FIELDS = ["document", "email", "phone"] as const;
type IdentityField = (typeof IDENTITY_FIELDS)[number];

const read = (value: unknown) => toLowerText(value).trim();

/** Compares digits alone, since older records hold numbers with dots and spaces. */
function readIdentity(person: Partial<Record<IdentityField, unknown>>, field: IdentityField): string {
  if (field === "phone") return readPhoneIdentity(person.phone);
  return field === "email" ? read(person.email) : digitsOnly(person.document);
}

/**
 * Finds the customer that each row of a file stands for, if any. Each customer matches once. People with a document
 * don't match others by phone, since families often share one.
 */
export function matchCustomers(
  payloads: readonly RestorePayload[],
  customers: readonly CustomerRecord[],
): ReadonlyMap<RestorePayload, CustomerRecord> {
  const matches = new Map<RestorePayload, CustomerRecord>();
  const general = findGeneralCustomer(customers);
  const named = customers.filter((customer) => !isGeneralCustomer(customer));
  const waiting = new Set(payloads);
  for (const payload of payloads.filter(isGeneralCustomer)) {
    if (general) matches.set(payload, general);
    waiting.delete(payload);
  }
  const taken = new Set<CustomerRecord>();
  for (const field of IDENTITY_FIELDS) {
    const known = groupBy(named, (customer) => readIdentity(customer, field));
    // If several customers share a phone, the one with the same name matches first.
    for (const needsName of [true, false]) {
      for (const payload of waiting) {
        const isMeant = (customer: CustomerRecord) =>
          !taken.has(customer) &&
          !hasOtherDocument(payload, customer) &&
          (!needsName || read(customer.name) === read(payload.name));
        const match = hasRegisteredValue(payload[field]) && known.get(readIdentity(payload, field))?.find(isMeant);
        if (!match) continue;
        matches.set(payload, match);
        taken.add(match);
        waiting.delete(payload);
      }
    }
  }
  const unnumbered = groupBy(named.filter(hasNoIdentity), describePerson);
  for (const payload of waiting) {
    const match = hasNoIdentity(payload) && unnumbered.get(describePerson(payload))?.pop();
    if (match) matches.set(payload, match);
  }
  return matches;
}

type Person = Partial<Record<keyof RestorePayload, unknown>>;

/**
 * Many customers of a small shop have nothing but a name. Where a row says the same of one, it is that one: otherwise a file
 * that is restored again, since the first time broke off, would add all of them twice.
 */
const hasNoIdentity = (person: Person) => !IDENTITY_FIELDS.some((field) => hasRegisteredValue(person[field]));

const describePerson = ({ name, address, neighborhood, city, department, notes }: Person) =>
  JSON.stringify([name, address, neighborhood, city, department, notes].map(read));

function groupBy(customers: readonly CustomerRecord[], readValue: (customer: CustomerRecord) => string) {
  const groups = new Map<string, CustomerRecord[]>();
  for (const customer of customers) {
    const value = readValue(customer);
    if (!hasRegisteredValue(value)) continue;
    const group = groups.get(value);
    if (group) group.push(customer);
    else groups.set(value, [customer]);
  }
  return groups;
}
