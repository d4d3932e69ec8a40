import { formatMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { getDishAvailability } from "../../../goods/menu/dishOffer";
import { getDishCost } from "../../../goods/menu/dishRecipe";
import type { GastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { getRecipeLinesPerServing } from "../../../goods/menu/recipeAvailability";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { RestaurantTaskProps } from "../../settings/hub/restaurantHub";
import { tryProfile } from "./openedDish";

interface DishFiguresProps extends RestaurantTaskProps {
  profile: GastronomyProfile;
  /** Missing if the menu no longer has the dish. */
  dish?: InventoryProduct;
}

/** What a portion costs, and how many there are. They stay in sight while the recipe is typed. */
export function DishFigures({ hub, profile, dish }: DishFiguresProps) {
  const kitchen = tryProfile(profile, hub);
  const cost = getDishCost(profile, kitchen) || toAmount(dish?.cost);
  // Whether it is sold out says the switch below, and no longer the product.
  const typed = { name: "", ...dish, id: profile.productId, restaurantSoldOut: false };
  const { portions, available } = getDishAvailability(typed, kitchen);
  const unknown = getRecipeLinesPerServing(profile).filter(({ unitCost }) => unitCost === 0).length;
  const tone = portions === null ? "text-muted" : available ? "text-good" : "text-warn";
  return (
    <section
      aria-label="Costo y porciones"
      className="-top-4 -mx-4 sticky z-1 flex items-center justify-between gap-4 border-line border-y bg-surface px-4 py-2"
    >
      <p className="shrink-0">
        <span className="block text-muted text-small">Costo real por porción</span>
        <strong className="tabular-nums">{formatMoney(cost)}</strong>
        {unknown > 0 && (
          <span className="ml-2 text-small text-warn">
            {unknown === 1 ? "falta 1 costo" : `faltan ${unknown} costos`}
          </span>
        )}
      </p>
      <p className={`text-right font-medium text-small tabular-nums ${tone}`}>
        {portions === null ? "Sin receta activa" : `${portions} porciones disponibles`}
      </p>
    </section>
  );
}
