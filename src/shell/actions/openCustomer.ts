import { toText } from "../../core/rules/text";
import type { CustomerFocus } from "../../customers/screen/focusedCustomer";
import { showNotification } from "../services/notices";
import { type CustomerReturnContext, useRequests } from "../state/requests";
import { openTab } from "./selectTab";

export type CustomerFields = Partial<Record<keyof Omit<CustomerFocus, "nonce">, unknown>>;

/** Names the customer who is meant: for each field, the first source that has it counts. */
export function createCustomerFocus(...sources: (CustomerFields | null | undefined)[]): CustomerFocus {
  const find = (field: keyof CustomerFields) =>
    sources.map((source) => toText(source?.[field]).trim()).find(Boolean) ?? "";
  return {
    id: find("id"),
    name: find("name"),
    document: find("document"),
    phone: find("phone"),
    email: find("email").toLowerCase(),
    nonce: Date.now(),
  };
}

/** The customer's fields that a sale or an order holds, besides its copy of the customer's record. */
export const getNotedCustomer = (record: Record<string, unknown>): CustomerFields => ({
  id: record.customerId,
  name: record.customerName,
  document: record.customerDocument,
  phone: record.customerPhone,
  email: record.customerEmail,
});

/** A sale, an order or another record that names a customer; or the customer's own. */
interface CustomerSource extends CustomerFields {
  customerSnapshot?: CustomerFields | null;
  customer?: CustomerFields | null;
  returnContext?: Omit<CustomerReturnContext, "nonce"> | null;
  [field: string]: unknown;
}

/** Opens the customer of a record. `returnFromCustomerView` leads back to the record. */
export function openCustomerInCrm(record: CustomerSource): void {
  const customerFocus = createCustomerFocus(getNotedCustomer(record), findCustomer(record));
  const { nonce, ...known } = customerFocus;
  if (!Object.values(known).some(Boolean)) {
    showNotification("Este registro no tiene cliente asociado.", "error");
    return;
  }
  const { returnContext } = record;
  openTab("crm", { customerFocus, customerReturnContext: returnContext ? { ...returnContext, nonce } : null });
}

function findCustomer(record: CustomerSource): CustomerFields | null {
  const { customerSnapshot, customer, name, document, phone, email } = record;
  // A sale without a customer has an id too: its own.
  const isCustomer = [name, document, phone, email].some(Boolean);
  return customerSnapshot || customer || (isCustomer ? record : null);
}

/** Back to the page, and to the detail, that the customer was opened from. False when it was none. */
export function returnFromCustomerView(): boolean {
  const { customerReturnContext: context } = useRequests.getState();
  if (!context?.tab) return false;
  const { tab, saleDetail, orderDetail } = context;
  const restoreNonce = Date.now();
  useRequests.setState({ customerFocus: null, customerReturnContext: null });
  openTab(tab, {
    ...(tab === "finances" && saleDetail && { restoreSaleDetail: { ...saleDetail, restoreNonce } }),
    ...(tab === "orders" && orderDetail && { restoreOrderDetail: { ...orderDetail, restoreNonce } }),
  });
  return true;
}
