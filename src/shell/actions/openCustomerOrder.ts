import { toText } from "../../core/rules/text";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { setActiveTab } from "../state/navigation";
import { type CustomerFocus, useRequests } from "../state/requests";
import { useSession } from "../state/session";

type Customer = Partial<Record<keyof Omit<CustomerFocus, "nonce">, unknown>>;

interface CustomerOrder {
  customerSnapshot?: Customer | null;
  [field: string]: unknown;
}

/** From a customer's history to the order itself; closing it leads back to that customer. */
export function openCustomerOrder(order: CustomerOrder, customer?: Customer | null): void {
  const { customerSnapshot: snapshot } = order;
  const now = Date.now();
  const customerFocus = {
    id: firstText(customer?.id, order.customerId, snapshot?.id),
    name: firstText(customer?.name, order.customerName, snapshot?.name),
    document: firstText(customer?.document, order.customerDocument, snapshot?.document),
    phone: firstText(customer?.phone, order.customerPhone, snapshot?.phone),
    email: firstText(customer?.email, order.customerEmail, snapshot?.email).toLowerCase(),
    nonce: now,
  };
  useRequests.setState({ customerFocus });
  const { restaurantMode, canUseOperations } = getCurrentAccess(useSession.getState(), useCollections.getState());
  if (restaurantMode && !canUseOperations) {
    showNotification("Este perfil no tiene permiso para abrir la operación del restaurante.", "error");
    return;
  }
  useRequests.setState({ restoreOrderDetail: { ...order, restoreNonce: now, returnContext: { tab: "crm" } } });
  setActiveTab("orders");
}

const firstText = (...values: unknown[]) => values.map((value) => toText(value).trim()).find(Boolean) ?? "";
