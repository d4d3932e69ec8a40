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
  /** The customers, with the general ones as a single entry. */
  customers: readonly ListedCustomer[];
  sort: CustomerSort;
  /** Only read when the order depends on the purchases. */
  history: StoreHistory;
}

/**
 * Sorts and searches a store's customers and their purchases. Keep it between two visits of the page: with years of
 * sales, starting over takes a cheap phone a while.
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

/** More than fit on any screen. */
const FIRST_SHOWN = 60;

export type CustomerReader = ReturnType<typeof createCustomerReader>;

interface StoredList {
  customers: readonly CustomerRecord[];
  /** The name of the entry for buyers without a name. */
  generalName: string;
}
