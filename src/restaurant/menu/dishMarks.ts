import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { SOLD_OUT_REASON } from "../../goods/menu/recipeAvailability";
import { createActionId } from "../operations/ownActions";
import { awaitAnswer, beginVisit, type OperationsServices } from "../operations/shellServices";

/** False where it stays as it was, and whoever pressed has read why. */
export type MarkDish = (productId: string, soldOut: boolean) => Promise<boolean>;

interface DishMarksServices extends OperationsServices {
  /** Another device may have sold of it meanwhile: these fields alone are new. */
  showDish(dish: { id: string; restaurantSoldOut: boolean }): void;
}

/** Says of a dish that there is none left, or some again: to each till, waiter, cook and guest. */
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
