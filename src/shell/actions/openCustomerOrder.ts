import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { setActiveTab } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { type CustomerFields, createCustomerFocus, getNotedCustomer } from "./openCustomer";

interface CustomerOrder {
  customerSnapshot?: CustomerFields | null;
  [field: string]: unknown;
}

/** From a customer's history to the order itself; closing it leads back to that customer. */
export function openCustomerOrder(order: CustomerOrder, customer?: CustomerFields | null): void {
  const customerFocus = createCustomerFocus(customer, getNotedCustomer(order), order.customerSnapshot);
  useRequests.setState({ customerFocus });
  const { restaurantMode, canUseOperations } = getCurrentAccess(useSession.getState(), useCollections.getState());
  if (restaurantMode && !canUseOperations) {
    showNotification("Este perfil no tiene permiso para abrir la operación del restaurante.", "error");
    return;
  }
  const restoreNonce = customerFocus.nonce;
  useRequests.setState({ restoreOrderDetail: { ...order, restoreNonce, returnContext: { tab: "crm" } } });
  setActiveTab("orders");
}
