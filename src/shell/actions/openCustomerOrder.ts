import { useOpenStore } from "../state/openStore";
import { useRequests } from "../state/requests";
import { type CustomerFields, createCustomerFocus, getNotedCustomer } from "./openCustomer";
import { openTab } from "./selectTab";

interface CustomerOrder {
  customerSnapshot?: CustomerFields | null;
  [field: string]: unknown;
}

/** From a customer's history to the order itself; closing it leads back to that customer. */
export async function openCustomerOrder(order: CustomerOrder, customer?: CustomerFields | null): Promise<void> {
  const customerFocus = createCustomerFocus(customer, getNotedCustomer(order), order.customerSnapshot);
  if (useOpenStore.getState().flags.restaurantMode) {
    useRequests.setState({ customerFocus });
    // A shop's customers do without the code of it.
    return (await import("./openRestaurantOrder")).openRestaurantOrder(order);
  }
  const restoreNonce = customerFocus.nonce;
  const restoreOrderDetail = { ...order, restoreNonce, returnContext: { tab: "crm" } as const };
  openTab("orders", { customerFocus, restoreOrderDetail });
}
