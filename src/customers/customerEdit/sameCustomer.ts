import { toLowerText } from "../../core/rules/text";
import { hasRegisteredValue } from "../customerList";
import type { CustomerRecord } from "../customerRecord";

type Identity = Partial<Pick<CustomerRecord, "phone" | "document" | "email">>;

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
