import { formatPesos } from "../../../core/rules/money";
import type { GastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { computeRecipeAvailability, getRecipeCostPerServing } from "../../../goods/menu/recipeAvailability";
import type { InventoryProduct } from "../../../goods/model/productRecord";

interface DishFiguresProps {
  profile: GastronomyProfile;
  /** Whole: ingredients are kept in its component groups. */
  products: readonly InventoryProduct[];
}

/** What a portion costs, and how many there are. They stay in sight while the recipe is typed. */
export function DishFigures({ profile, products }: DishFiguresProps) {
  const { portions, available } = computeRecipeAvailability(profile, products);
  const tone = portions === null ? "text-muted" : available ? "text-good" : "text-warn";
  return (
    <div className="-top-4 -mx-4 sticky z-1 flex items-center justify-between gap-4 border-line border-y bg-surface px-4 py-2">
      <p className="shrink-0">
        <span className="block text-muted text-small">Costo real por porción</span>
        <strong className="tabular-nums">{formatPesos(getRecipeCostPerServing(profile))}</strong>
      </p>
      <p className={`text-right font-medium text-small tabular-nums ${tone}`}>{describePortions(portions)}</p>
    </div>
  );
}

function describePortions(portions: number | null): string {
  if (portions === null) return "Sin receta activa";
  return `${portions} ${portions === 1 ? "porción disponible" : "porciones disponibles"}`;
}
