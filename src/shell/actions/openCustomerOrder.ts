import { useOpenStore } from "../state/openStore";
import { useRequests } from "../state/requests";
import { type CustomerFields, createCustomerFocus, getNotedCustomer } from "./openCustomer";
import { openTab } from "./selectTab";

interface CustomerOrder {
  customerSnapshot?: CustomerFields | null;
  [field: string]: unknown;
}

/** Opens an order from its customer's history. Closing it leads back to the customer. */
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
