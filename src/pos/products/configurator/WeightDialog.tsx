import type { FormEvent } from "react";
import { formatMoney } from "../../../core/rules/money";
import { getVariantAmount } from "../../../inventory/model/variantAmount";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviNumberInput } from "../../../ui/controls/QuorviNumberInput";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { useCartActions } from "../../cart/useCartActions";
import type { WeightPrompt } from "../../cart/weightEntry";
import { computeWeightPricing, getWeightUnit } from "../../stock/productWeightPricing";
import { findVariant } from "./configuratorRules";

/** What the scale shows, for a new line or for one in the cart. */
export function WeightDialog({ prompt }: { prompt: WeightPrompt }) {
  const { setWeightInput, submitWeight, closePrompt } = useCartActions();
  const { product, cartKey, weightInput } = prompt;
  const unit = getWeightUnit(product.weightPricingUnit);
  const unitPrice = getUnitPrice(prompt);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    submitWeight();
  };
  return (
    <QuorviModal
      isOpen
      onClose={closePrompt}
      title={cartKey ? "Editar peso" : "Ingresar peso"}
      maxWidth="sm:max-w-sm"
      backLayerId="pos:weight-sale"
      backLayerLabel="Peso del producto"
      backLayerPriority={950}
    >
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        <div>
          <p className="break-words font-medium text-input">{product.name}</p>
          <p className="text-muted tabular-nums">
            {formatMoney(unitPrice)} por {unit.shortLabel}
          </p>
        </div>
        <label className="flex flex-col gap-1.5">
          <span className="font-medium text-small">Peso a vender ({unit.shortLabel})</span>
          <QuorviNumberInput
            allowDecimal
            required
            min={0}
            autoFocus
            placeholder={unit.id === "g" ? "Ej. 500" : "Ej. 0,5"}
            value={weightInput}
            onChange={({ target }) => setWeightInput(target.value)}
          />
        </label>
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
        <div data-quorvi-modal-actions="true" className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton onClick={closePrompt}>Cancelar</QuorviSecondaryButton>
          <QuorviPrimaryButton type="submit">{cartKey ? "Actualizar" : "Agregar"}</QuorviPrimaryButton>
        </div>
      </form>
    </QuorviModal>
  );
}

function getUnitPrice({ product, selection }: WeightPrompt): number {
  if ("weightUnitPrice" in product) return product.weightUnitPrice ?? 0;
  return getVariantAmount("price", product, findVariant(product, selection?.variantId));
}
