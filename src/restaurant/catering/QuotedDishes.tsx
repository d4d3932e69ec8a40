/*
 * Edits the dishes of a quote, one row for each, and keeps no state: each change goes up as a new
 * list with the row replaced, added or removed by position. The presentations and extras a row
 * offers follow from its dish, which is looked up in a map shared by the rows. The rules for
 * switching dishes and toggling extras live in `cateringQuote`.
 */
import { Plus, Trash2 } from "lucide-react";
import { useMemo } from "react";
import { formatMoney } from "../../core/rules/money";
import { getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getVariantKey } from "../../goods/model/selectableVariants";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { CATERING_LIMITS, type CateringItem } from "./cateringEvent";
import { chooseDish, createCateringItem, listDishAddons, listPresentations, toggleAddon } from "./cateringQuote";

interface QuotedDishesProps {
  dishes: readonly InventoryProduct[];
  /**
   * The order matters, since a row is known by its index and nothing else.
   */
  items: readonly CateringItem[];
  /**
   * Receives the complete new list; the one passed in is never changed in place.
   */
  onChange: (items: CateringItem[]) => void;
}

/** What is cooked for an event. */
export function QuotedDishes({ dishes, items, onChange }: QuotedDishesProps) {
  // Keys are made strings because items and select values hold ids as text. A map does not treat
  // the number 7 and the text "7" as the same key.
  const dishesById = useMemo(() => new Map(dishes.map((dish) => [String(dish.id), dish])), [dishes]);
  // Built once for all rows. The empty first option is what a row shows while it has no dish.
  const options = useMemo(
    () => [
      { value: "", label: "Selecciona un plato o bebida" },
      ...dishes.map(({ id, name }) => ({ value: String(id), label: name })),
    ],
    [dishes],
  );
  return (
    <fieldset className="flex flex-col gap-3">
      <legend className="mb-2 font-semibold">Platos y bebidas cotizados</legend>
      {items.map((item, index) => (
        <DishRow
          // biome-ignore lint/suspicious/noArrayIndexKey: nothing else names a row
          key={index}
          item={item}
          position={index + 1}
          dishes={dishesById}
          options={options}
          onChange={(changed) => onChange(items.with(index, changed))}
          onRemove={items.length > 1 ? () => onChange(items.toSpliced(index, 1)) : undefined}
        />
      ))}
      <QuorviSecondaryButton
        icon={Plus}
        disabled={items.length >= CATERING_LIMITS.items}
        onClick={() => onChange([...items, createCateringItem()])}
        className="self-start"
      >
        Agregar plato o bebida
      </QuorviSecondaryButton>
    </fieldset>
  );
}

interface DishRowProps {
  item: CateringItem;
  /**
   * Counts from 1, and names the row until a dish is chosen: the second one reads "plato o bebida
   * 2".
   */
  position: number;
  dishes: ReadonlyMap<string, InventoryProduct>;
  options: readonly { value: string; label: string }[];
  /**
   * Takes the whole item, not a patch, so a caller that changes one field must spread the rest.
   */
  onChange: (item: CateringItem) => void;
  /** Missing for the only dish. */
  onRemove: (() => void) | undefined;
}

function DishRow({ item, position, dishes, options, onChange, onRemove }: DishRowProps) {
  // Undefined both for a row not yet filled in and for a dish that has left the menu. Either way
  // the select shows the empty option and, being required, asks for a choice.
  const dish = dishes.get(item.productId);
  const name = dish?.name ?? `plato o bebida ${position}`;
  // A presentation saved earlier may no longer be among these. The select then shows nothing
  // chosen and has to be answered again, while the item keeps its old `variantId` until that
  // happens.
  const presentations = listPresentations(dish);
  const addons = listDishAddons(dish);
  return (
    <fieldset className="quorvi-field-row grid grid-cols-[1fr_auto] gap-3 rounded-card border border-line p-3 sm:grid-cols-[1fr_8rem_auto]">
      <legend className="sr-only">{name}</legend>
      <LabelledField label="Plato o bebida" className="max-sm:col-span-2">
        <QuorviSelect
          ariaLabel="Plato o bebida"
          modalTitle="Plato o bebida"
          options={options}
          required
          // A dish that is gone has to be chosen anew.
          value={dish ? item.productId : ""}
          onChange={(productId) => onChange(chooseDish(item, dishes.get(productId)))}
        />
      </LabelledField>
      <BoundedNumberField
        label="Cantidad"
        min={1}
        max={CATERING_LIMITS.quantity}
        value={item.quantity}
        onChange={(quantity) => onChange({ ...item, quantity })}
      />
      <QuorviSecondaryButton
        icon={Trash2}
        aria-label={`Quitar ${name}`}
        disabled={!onRemove}
        onClick={onRemove}
        className="w-11 px-0"
      />
      {presentations.length > 0 && (
        <LabelledField label="Presentación" className="col-span-full">
          <QuorviSelect
            ariaLabel="Presentación"
            modalTitle={`Presentación de ${name}`}
            options={presentations.map((variant) => ({ value: getVariantKey(variant), label: variant.name }))}
            required
            value={presentations.some((variant) => getVariantKey(variant) === item.variantId) ? item.variantId : ""}
            onChange={(variantId) => onChange({ ...item, variantId })}
          />
        </LabelledField>
      )}
      {addons.length > 0 && (
        <div className="col-span-full grid gap-x-4 sm:grid-cols-2">
          {addons.map((addon) => {
            // The item stores this key and not the extra's name, so the tick and the toggle must
            // both go by it.
            const key = getAddonKey(addon);
            // An extra that costs nothing gets `false` as its description, and so no "+ 0" beside
            // it.
            const price = getAddonPrice(addon);
            return (
              <QuorviCheckbox
                key={key}
                label={addon.name}
                description={price > 0 && `+ ${formatMoney(price)}`}
                checked={item.addonIds.includes(key)}
                onChange={() => onChange(toggleAddon(item, key))}
              />
            );
          })}
        </div>
      )}
    </fieldset>
  );
}
