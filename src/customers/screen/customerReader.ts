import { createRecordSearch } from "../../core/rules/recordSearch";
import { rememberLast } from "../../core/runtime/rememberLast";
import { buildCustomerHistory, type StoreHistory } from "../customerHistory/customerHistory";
import { createPurchaseIndex, type PurchaseIndex } from "../customerHistory/purchaseIndex";
import {
  type CustomerSort,
  type ListedCustomer,
  listFirstCustomers,
  mergeGeneralCustomers,
  sortCustomers,
} from "../customerList";
import type { CustomerRecord } from "../customerRecord";

export interface WantedList {
  /** With the general customer as one entry. */
  customers: readonly ListedCustomer[];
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
  const describeOrder = ({ sort, history }: WantedList) => ({
    sort,
    countPurchases: (customer: ListedCustomer) => indexPurchases(history).count(customer),
  });
  return {
    search: createRecordSearch<ListedCustomer>(({ name, phone, document, email, city }) => [
      [name, phone, document, email, city],
    ]),
    indexPurchases,
    merge: rememberLast(({ customers, generalName }: StoredList) => mergeGeneralCustomers(customers, generalName)),
    sort: rememberLast((wanted: WantedList) => sortCustomers(wanted.customers, describeOrder(wanted))),
    listFirst: rememberLast((wanted: WantedList) =>
      listFirstCustomers(wanted.customers, describeOrder(wanted), FIRST_SHOWN),
    ),
  };
}

/** More than anybody has in view. */
const FIRST_SHOWN = 60;

export type CustomerReader = ReturnType<typeof createCustomerReader>;

interface StoredList {
  customers: readonly CustomerRecord[];
  /** What the entry that stands for everybody is called. */
  generalName: string;
}
