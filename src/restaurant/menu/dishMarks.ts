import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { SOLD_OUT_REASON } from "../../goods/menu/recipeAvailability";
import { createActionId } from "../operations/ownActions";
import { awaitAnswer, beginVisit, type OperationsServices } from "../operations/shellServices";

/** Resolves to false if nothing changed; the person has been told why. */
export type MarkDish = (productId: string, soldOut: boolean) => Promise<boolean>;

interface DishMarksServices extends OperationsServices {
  /** Shows the dish's mark. Other fields stay, since another device may have sold some of it meanwhile. */
  showDish(dish: { id: string; restaurantSoldOut: boolean }): void;
}

/** Marks a dish as sold out, or as available again, for every till, waiter, cook and guest. */
export function createDishMarks(services: DishMarksServices): MarkDish {
  return async (productId, soldOut) => {
    const { request, isCurrent, tell } = beginVisit(services);
    const mark = { productId, soldOut, reason: soldOut ? SOLD_OUT_REASON : "", actionId: createActionId("dish") };
    try {
      if (!services.isOnline()) throw new Error("Sin conexión nadie más lo sabría. Avísales, y márcalo cuando vuelva.");
      const answer = await awaitAnswer(restaurantClient.restaurantGastronomySetSoldOut({ ...request, ...mark }));
      const restaurantSoldOut = toFields(answer).soldOut === true;
      if (isCurrent()) services.showDish({ id: productId, restaurantSoldOut });
      tell(restaurantSoldOut ? "Plato o bebida marcado como Agotado/86." : "Plato o bebida disponible nuevamente.");
      return true;
    } catch (error) {
      tell(describeFailure(error, "No fue posible cambiar la disponibilidad."), "error");
      return false;
    }
  };
}
