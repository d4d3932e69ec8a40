import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import type { GastronomyProfile, RecipeIngredient } from "../../../goods/menu/gastronomyProfile";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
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
  type Ingredient,
  listIngredientChoices,
} from "./ingredients";
import { type ProfileEdit, replaceAt } from "./profileEdit";
import { usePurchaseCosts } from "./usePurchaseCosts";

interface RecipeFieldsProps extends ProfileEdit {
  hub: RestaurantHub;
  /** Missing for one that the menu doesn't have any more. */
  dish?: InventoryProduct;
}

/** What a batch is made of, and how many portions come of it. */
export function RecipeFields({ profile, change, hub }: RecipeFieldsProps) {
  const { recipe } = profile;
  const [openLine, setOpenLine] = useState("");
  const costs = usePurchaseCosts(hub.account.storeId);
  const choices = listIngredientChoices(listIngredientGroups(hub.products));
  const edit = (patch: Partial<GastronomyProfile["recipe"]>) => change({ recipe: { ...recipe, ...patch } });
  const add = (place: Ingredient) => {
    const line = createRecipeLine(`ingredient-${generateShortId()}`, place, { restaurant: hub.restaurant, costs });
    change({ recipe: addRecipeLine(profile, line) });
    setOpenLine(line.id);
  };
  const changeLine = (index: number, patch: Partial<RecipeIngredient>) =>
    edit({ ingredients: replaceAt(recipe.ingredients, index, patch) });
  return (
    <SettingsBlock title="Receta y costo">
      <QuorviSwitch
        label="Descontar receta"
        description="Cada porción que se pide descuenta sus ingredientes de las existencias."
        checked={recipe.enabled}
        onChange={({ target }) => edit({ enabled: target.checked })}
      />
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
        disabled={choices.length === 0}
        options={choices.map(describeIngredient)}
        onChange={(key) => {
          const chosen = choices.find((choice) => choice.key === key);
          if (chosen) add(chosen);
        }}
      />
    </SettingsBlock>
  );
}
