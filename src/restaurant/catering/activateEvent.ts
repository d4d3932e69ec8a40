import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { awaitAnswer, beginVisit, type OperationsServices } from "../operations/shellServices";
import type { RestaurantAccount } from "../settings/hub/useTableList";
import { type DueCateringEvent, readCateringEvent } from "./cateringEvent";
import { buildCateringActionId } from "./cateringQuote";

export const ACTIVATION_FAULT = "No fue posible crear el pedido programado.";

/** Makes an event's order. There is one, however often it is asked for. */
export async function activateEvent(account: RestaurantAccount, { id, revision }: DueCateringEvent) {
  const asked = { eventId: id, expectedRevision: revision, actionId: buildCateringActionId("activate") };
  const answer = toFields(await awaitAnswer(restaurantClient.restaurantCateringActivate({ ...account, ...asked })));
  return {
    event: readCateringEvent(answer.event),
    notice: `Pedido ${toText(answer.orderNumber)} creado y enviado a caja y cocina.`,
  };
}

/** Sends an event to the kitchen from the board, which is read again afterwards, since it has one order more. */
export function createEventActivation(services: OperationsServices, refresh: () => Promise<unknown>) {
  return async (event: DueCateringEvent): Promise<boolean> => {
    const { request, tell } = beginVisit(services);
    try {
      tell((await activateEvent(request, event)).notice);
      void refresh();
      return true;
    } catch (error) {
      tell(describeFailure(error, ACTIVATION_FAULT), "error");
      return false;
    }
  };
}
