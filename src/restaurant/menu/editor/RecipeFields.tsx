import { useMemo, useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { listDishIngredients } from "../../../goods/menu/dishRecipe";
import { type GastronomyProfile, MOST_INGREDIENTS, type RecipeIngredient } from "../../../goods/menu/gastronomyProfile";
import { getRecipeLinesPerServing } from "../../../goods/menu/recipeAvailability";
import type { ComponentRequirement, InventoryProduct } from "../../../goods/model/productRecord";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import type { RestaurantHub } from "../../settings/hub/restaurantHub";
import { listIngredientGroups } from "../menuItems";
import { IngredientFields } from "./IngredientFields";
import {
  addRecipeLine,
  createRecipeLine,
  describeIngredient,
  getIngredientKey,
  type IngredientPlace,
  listIngredientChoices,
} from "./ingredients";
import { type ProfileEdit, replaceAt } from "./profileEdit";
import { usePurchaseCosts } from "./usePurchaseCosts";

interface RecipeFieldsProps extends ProfileEdit {
  hub: RestaurantHub;
  /** Missing if the menu no longer has the dish. */
  dish?: InventoryProduct;
}

/** What a batch is made of, and how many portions come of it. */
export function RecipeFields({ profile, change, hub, dish }: RecipeFieldsProps) {
  const { recipe } = profile;
  const [openLine, setOpenLine] = useState("");
  const costs = usePurchaseCosts(hub.account.storeId);
  const choices = useMemo(() => listIngredientChoices(listIngredientGroups(hub.products)), [hub.products]);
  const ofSizes = dish?.variants?.length ? ", igual en todas sus presentaciones" : "";
  const edit = (patch: Partial<GastronomyProfile["recipe"]>) => change({ recipe: { ...recipe, ...patch } });
  const createLine = (place: IngredientPlace) =>
    createRecipeLine(`ingredient-${generateShortId()}`, place, { restaurant: hub.restaurant, costs });
  const add = (place: IngredientPlace) => {
    const line = createLine(place);
    change({ recipe: addRecipeLine(profile, line) });
    setOpenLine(line.id);
  };
  const changeLine = (index: number, patch: Partial<RecipeIngredient>) =>
    edit({ ingredients: replaceAt(recipe.ingredients, index, patch) });
  return (
    <SettingsBlock title="Receta y costo">
      <QuorviSwitch
        label="Descontar receta"
        description={`Cada porción que se pide descuenta sus ingredientes de las existencias${ofSizes}.`}
        checked={recipe.enabled}
        onChange={({ target }) => edit({ enabled: target.checked })}
      />
      {dish?.componentStockEnabled && getRecipeLinesPerServing(profile).length === 0 && (
        <OwnRecipeNote
          needs={recipe.ingredients.length === 0 ? listDishIngredients(dish, { restaurant: {}, inventory: [] }) : []}
          onTake={(needs) =>
            edit({
              enabled: true,
              yieldQuantity: 1,
              // The amounts are in the stock's units, whichever units other recipes use.
              ingredients: needs.map((need) => ({
                ...createLine(need),
                quantity: need.quantity,
                conversionFactor: 1,
                unit: "unidad",
              })),
            })
          }
        />
      )}
      <div className="quorvi-field-row grid grid-cols-2 gap-3 sm:grid-cols-3">
        <BoundedNumberField
          label="Rendimiento del lote"
          min={0.001}
          max={100_000}
          decimals={3}
          value={recipe.yieldQuantity}
          onChange={(yieldQuantity) => edit({ yieldQuantity })}
        />
        <TypedTextField
          label="Unidad de rendimiento"
          maxLength={30}
          value={recipe.yieldUnit}
          read={(typed) => typed || "porciones"}
          onChange={(yieldUnit) => edit({ yieldUnit })}
        />
        <BoundedNumberField
          label="Preparación (min)"
          min={1}
          max={180}
          value={profile.prepMinutes}
          onChange={(prepMinutes) => change({ prepMinutes })}
        />
      </div>
      <header>
        <h4 className="font-semibold">Ingredientes y conversiones</h4>
        <p className="text-muted text-small">Cantidad del lote × conversión ÷ rendimiento = consumo por porción.</p>
      </header>
      {recipe.ingredients.map((line, index) => (
        <IngredientFields
          key={line.id}
          line={line}
          yieldQuantity={recipe.yieldQuantity}
          choices={choices}
          lastCost={costs.get(getIngredientKey(line))}
          isOpen={line.id === openLine}
          onToggle={() => setOpenLine(line.id === openLine ? "" : line.id)}
          onChange={(patch) => changeLine(index, patch)}
          onRemove={() => edit({ ingredients: recipe.ingredients.toSpliced(index, 1) })}
        />
      ))}
      <QuorviSelect
        ariaLabel="Ingrediente"
        modalTitle="Ingrediente"
        placeholder={choices.length > 0 ? "Agregar ingrediente" : "Aún no hay insumos en el inventario"}
        disabled={choices.length === 0 || recipe.ingredients.length >= MOST_INGREDIENTS}
        options={choices.map(describeIngredient)}
        onChange={(key) => {
          const chosen = choices.find((choice) => choice.key === key);
          if (chosen) add(chosen);
        }}
      />
    </SettingsBlock>
  );
}

interface OwnRecipeProps {
  /** Empty for a dish whose sizes have recipes of their own. */
  needs: readonly ComponentRequirement[];
  onTake: (needs: readonly ComponentRequirement[]) => void;
}

/** A dish is cooked by one recipe. Whoever writes a second one learns which of them counts. */
function OwnRecipeNote({ needs, onTake }: OwnRecipeProps) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-3 rounded-control bg-info-ground p-3 text-info text-small">
      <p className="grow basis-60">
        Hoy descuenta los insumos de su ficha en el menú. Con «Descontar receta» cuenta solo lo que escribas aquí.
      </p>
      {needs.length > 0 && (
        <QuorviSecondaryButton onClick={() => onTake(needs)}>Traer esos insumos</QuorviSecondaryButton>
      )}
    </div>
  );
}
