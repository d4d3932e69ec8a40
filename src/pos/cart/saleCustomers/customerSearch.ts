import { createSearchMatcher } from "../../../core/rules/search";
import { getRecordTimeMs } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";

const MOST_SHOWN = 30;

/** Customers that match the typed text, the newest first. */
export function findCustomers(customers: readonly CustomerRecord[], query: string): CustomerRecord[] {
  const matches = createSearchMatcher(query);
  return customers
    .filter(({ name, phone, document, email, city }) => matches([name, phone, document, email, city]))
    .sort((a, b) => getRecordTimeMs(b) - getRecordTimeMs(a))
    .slice(0, MOST_SHOWN);
}
