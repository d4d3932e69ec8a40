import { createRecordSearch } from "../../core/rules/recordSearch";
import { buildCustomerHistory, type StoreHistory } from "../customerHistory/customerHistory";
import { createPurchaseIndex, type PurchaseIndex } from "../customerHistory/purchaseIndex";
import { type CustomerSort, type ListedCustomer, mergeGeneralCustomers, sortCustomers } from "../customerList";
import type { CustomerRecord } from "../customerRecord";

interface WantedList {
  customers: readonly CustomerRecord[];
  /** What the entry that stands for everybody is called. */
  generalName: string;
  sort: CustomerSort;
  /** Read only where the purchases decide the order. */
  history: StoreHistory;
}

/**
 * All that is worked out of a store's customers and of what they bought. Whoever keeps it between two visits of the page
 * finds it done: with years of sales it takes a cheap phone a while.
 */
export function createCustomerReader() {
  const indexPurchases = rememberLast(
    ({ orders, sales, layaways }: StoreHistory): PurchaseIndex =>
      createPurchaseIndex(buildCustomerHistory({ orders, sales, layaways })),
  );
  const list = rememberLast(({ customers, generalName, sort, purchases }: ListInputs) =>
    sortCustomers(mergeGeneralCustomers(customers, generalName), sort, (customer) => purchases?.count(customer) ?? 0),
  );
  return {
    search: createRecordSearch<ListedCustomer>(({ name, phone, document, email, city }) => [
      [name, phone, document, email, city],
    ]),
    indexPurchases,
    list: ({ history, ...wanted }: WantedList): readonly ListedCustomer[] =>
      list({ ...wanted, purchases: wanted.sort === "purchases" ? indexPurchases(history) : null }),
  };
}

export type CustomerReader = ReturnType<typeof createCustomerReader>;

interface ListInputs extends Omit<WantedList, "history"> {
  purchases: PurchaseIndex | null;
}

/** Works it out anew only when one of the inputs is another one. */
function rememberLast<Inputs extends object, Result>(work: (inputs: Inputs) => Result): (inputs: Inputs) => Result {
  let last: { inputs: Inputs; result: Result } | undefined;
  return (inputs) => {
    const isKnown = last && (Object.keys(inputs) as (keyof Inputs)[]).every((key) => inputs[key] === last?.inputs[key]);
    if (!last || !isKnown) last = { inputs, result: work(inputs) };
    return last.result;
  };
}
