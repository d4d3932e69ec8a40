import { digitsOnly, toLowerText } from "../../core/rules/text";
import { hasRegisteredValue } from "../customerList";
import type { CustomerRecord } from "../customerRecord";

type Identity = Partial<Pick<CustomerRecord, "phone" | "document" | "email">>;

/** Both gave a document, and not the same: a family can share all the rest, and owes each on their own. */
export function hasOtherDocument(one: { document?: unknown }, other: { document?: unknown }): boolean {
  const [own, others] = [digitsOnly(one.document), digitsOnly(other.document)];
  return own !== others && hasRegisteredValue(own) && hasRegisteredValue(others);
}

const readValue = (value: unknown) => toLowerText(value).trim();

/** Somebody else's number is a mistake. Values that weren't given are nobody's. */
export function findSameCustomer(
  customers: readonly CustomerRecord[],
  wanted: Identity,
  fields: readonly (keyof Identity)[],
): CustomerRecord | undefined {
  const known = fields.filter((field) => hasRegisteredValue(wanted[field]));
  const isSame = (customer: CustomerRecord) =>
    known.some((field) => readValue(customer[field]) === readValue(wanted[field]));
  return known.length > 0 ? customers.find(isSame) : undefined;
}
