import { type Fields, toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { asArray, firstText } from "../../core/rules/text";
import type { FocusFailure, OperationFocusRequest } from "../../restaurant/operations/operationsState";
import { showNotification } from "../services/notices";
import { useRestaurantOperations } from "../state/restaurant";
import { refreshRestaurantOperations } from "./restaurantOperations";
import { openTab } from "./selectTab";

/** Shows an order on the operations board, from a notice or somebody's history. The board may have to read it first. */
export async function openRestaurantOrder(record: Fields): Promise<void> {
  useRestaurantOperations.setState({ focusRequest: null });
  if (!openTab("orders")) return;
  const orderId = findOrderId(record);
  if (!orderId) {
    showNotification(
      "Este historial no tiene un pedido operativo enlazado. Actualizando Operación para verificar.",
      "error",
    );
    await refreshRestaurantOperations();
    return;
  }
  const isLoaded = useRestaurantOperations.getState().orders.some(({ id }) => id === orderId);
  const nonce = `restaurant-order-focus-${Date.now()}-${generateShortId()}`;
  const orderNumber = firstText(record.orderNumber);
  useRestaurantOperations.setState({ focusRequest: { orderId, orderNumber, nonce, refreshSettled: isLoaded } });
  if (isLoaded) return;
  showNotification("El pedido no está en la cola cargada. Actualizando Operación para buscarlo.", "info");
  await refreshRestaurantOperations();
  useRestaurantOperations.setState(({ focusRequest }) =>
    focusRequest?.nonce === nonce ? { focusRequest: { ...focusRequest, refreshSettled: true } } : {},
  );
}

/** A sale names the order that it came from, itself or in its lines. */
function findOrderId({ restaurantOrderId, orderId, items, cartItems, id, sourceType }: Fields): string {
  const lines = asArray(items ?? cartItems).map((line) => toFields(line).restaurantOrderId);
  return firstText(restaurantOrderId, orderId, ...lines, sourceType === "order" ? id : "").trim();
}

const focusFailures: Partial<Record<FocusFailure, string>> = {
  closed: "Este pedido ya está cerrado y no forma parte de la cola operativa activa.",
  unsupported_source:
    "El pedido no tiene un canal operativo válido para mostrarlo en Caja, Cocina, Mesas o Domicilios.",
};

const NOT_LOADED =
  "El pedido no aparece en la cola operativa cargada. Puede estar cerrado o fuera del tramo disponible.";

export function onFocusUnavailable({ nonce }: OperationFocusRequest, { reason }: { reason: FocusFailure }): void {
  useRestaurantOperations.setState(({ focusRequest }) => (focusRequest?.nonce === nonce ? { focusRequest: null } : {}));
  showNotification(focusFailures[reason] ?? NOT_LOADED, "error");
}
