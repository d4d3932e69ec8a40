import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { holdOrder, patchReadOrder, type QueueStore } from "../operations/operationsQueue";
import { awaitAnswer, beginVisit, type OperationsServices } from "../operations/shellServices";
import { type RestaurantOrder, readRestaurantDelivery } from "../orders/restaurantOrder";
import type { CourierAssignment } from "./deliveryDetails";

/** Assigns a courier. That needs the cloud, since another device may be sending somebody else. */
export function createCourierAssignment(queue: QueueStore, services: OperationsServices) {
  return async (order: RestaurantOrder, assignment: CourierAssignment): Promise<boolean> => {
    if (!order.id || queue.getState().updatingOrderId === order.id) return false;
    const { request, isCurrent, tell } = beginVisit(services);
    const release = holdOrder(queue, order.id);
    try {
      const wanted = { ...request, ...assignment, orderId: order.id };
      const answer = await awaitAnswer(restaurantClient.restaurantDeliveryAssignCourier(wanted));
      const { restaurantDelivery } = toFields(answer);
      const patch = (known: RestaurantOrder) => ({
        ...known,
        restaurantDelivery: readRestaurantDelivery(restaurantDelivery) ?? known.restaurantDelivery,
      });
      if (isCurrent()) queue.setState((held) => patchReadOrder(held, order.id, patch));
      tell("Domiciliario asignado. La orden ya puede despacharse.");
      return true;
    } catch (error) {
      tell(describeFailure(error, "No fue posible asignar el domiciliario."), "error");
      return false;
    } finally {
      release();
    }
  };
}
