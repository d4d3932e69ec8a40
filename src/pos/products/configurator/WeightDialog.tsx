/*
 * Asks for a product's weight in a form and shows the price of what is typed so far. The typed
 * text lives in the prompt and not in this component: each change goes out through
 * `setWeightInput`, and the field shows what the prompt holds. The subtotal is worked out from
 * that same text at each render. Submitting and closing are left to the cart actions.
 */
import { formatMoney, formatUnitPrice } from "../../../core/rules/money";
import { findVariantByKey } from "../../../goods/model/selectableVariants";
import { getVariantAmount } from "../../../goods/model/variantAmount";
import { computeWeightPricing, getWeightUnit } from "../../../goods/stock/productWeightPricing";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { useCartActions } from "../../cart/useCartActions";
import type { WeightPrompt } from "../../cart/weightEntry";

/** Enters the weight that the scale shows, for a new line or one in the cart. */
export function WeightDialog({ prompt }: { prompt: WeightPrompt }) {
  const { setWeightInput, submitWeight, closePrompt } = useCartActions();
  // A `cartKey` means that a line in the cart is being edited; without one, the title and the
  // button speak of adding.
  const { product, cartKey, weightInput } = prompt;
  // One unit serves the price, the field's label and its kind: grams are entered as a count, such
  // as 500, other units with decimals, such as 0,5.
  const unit = getWeightUnit(product.weightPricingUnit);
  // The price shown per unit and the subtotal both use this value, so they can't disagree.
  const unitPrice = getUnitPrice(prompt);
  return (
    <FormDialog
      tellsFaults
      onClose={closePrompt}
      onSubmit={submitWeight}
      submitLabel={cartKey ? "Actualizar" : "Agregar"}
      title={cartKey ? "Editar peso" : "Ingresar peso"}
      maxWidth="sm:max-w-sm"
      backLayerId="pos:weight-sale"
      backLayerLabel="Peso del producto"
      backLayerPriority={950}
    >
      <div>
        <p className="font-medium text-input">{product.name}</p>
        <p className="text-muted tabular-nums">
          {formatUnitPrice(unitPrice)} por {unit.shortLabel}
        </p>
      </div>
      <QuorviNumberField
        label={`Peso a vender (${unit.shortLabel})`}
        allowDecimal
        // A scale writes "1.250" for a kilogram and a quarter, and nobody is to be asked about that.
        isCount={unit.id === "g" || undefined}
        mustBePositive
        min={0}
        autoFocus
        placeholder={unit.id === "g" ? "Ej. 500" : "Ej. 0,5"}
        value={weightInput}
        onChange={({ target }) => setWeightInput(target.value)}
      />
      <div>
        <p className="flex items-baseline justify-between gap-4">
          <span>Subtotal por peso</span>
          <output className="font-semibold text-title tabular-nums">
            {formatMoney(computeWeightPricing({ weightQuantity: weightInput, unitPrice }).price)}
          </output>
        </p>
        <p className="mt-1 text-muted text-small">
          Los opcionales seleccionados se suman una vez al valor calculado por peso.
        </p>
      </div>
    </FormDialog>
  );
}

/**
 * With no selection the variant's key is undefined, and the price is looked up with whatever
 * variant that finds.
 */
function getUnitPrice({ product, selection }: WeightPrompt): number {
  // This asks whether the field exists, not whether it has a value: a product with
  // `weightUnitPrice: undefined` costs 0 and doesn't fall back to the variant's price.
  if ("weightUnitPrice" in product) return product.weightUnitPrice ?? 0;
  return getVariantAmount("price", product, findVariantByKey(product, selection?.variantId));
}
