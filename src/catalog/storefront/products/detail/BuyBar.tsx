import { useState } from "react";
import { formatMoney } from "../../../../core/rules/money";
import { describePrice, getWeightUnit } from "../../../../goods/stock/productWeightPricing";
import { QuantityStepperInput } from "../../../../ui/controls/QuantityStepperInput";
import { QuorviPrimaryButton } from "../../../../ui/controls/QuorviButtons";
import { Stepper } from "../../../../ui/controls/Stepper";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { ProductDetailProps, ProductSelection } from "../../storefrontProps";
import { CardPrice } from "../CardPrice";
import { getSoldOutText } from "../productState";
import { describeAddAction, type ProductChoice } from "./productChoice";

interface BuyBarProps extends Pick<ProductDetailProps, "selection" | "restaurantMode"> {
  choice: ProductChoice;
  onAdd?: (quantity: number) => void;
  className?: string;
}

/** What one unit costs and, where the catalog takes orders, how many a buyer wants. It stays in sight. */
export function BuyBar({ selection, restaurantMode = false, choice, onAdd, className = "" }: BuyBarProps) {
  const { modifiers, isAvailable, mostUnits, weightUnit } = choice;
  const [quantity, setQuantity] = useQuantity(selection, mostUnits);
  const canAdd = isAvailable && modifiers.valid;
  return (
    <div className={`@container ${className}`}>
      <div className="flex flex-wrap items-center gap-3">
        <Price choice={choice} restaurantMode={restaurantMode} />
        {onAdd && (
          <>
            <Stepper
              name="producto"
              labels={{ less: "Restar unidad", more: "Sumar unidad" }}
              onLess={canAdd && quantity > 1 ? () => setQuantity(quantity - 1) : undefined}
              onMore={canAdd && quantity < mostUnits ? () => setQuantity(quantity + 1) : undefined}
            >
              {weightUnit ? (
                // Nobody counts to 250 g with a finger.
                <span className="flex items-baseline font-semibold text-small">
                  <QuantityStepperInput
                    value={quantity}
                    available={mostUnits}
                    onCommit={(typed) => setQuantity(Math.min(typed, mostUnits))}
                  />
                  {getWeightUnit(weightUnit).shortLabel}
                </span>
              ) : (
                <output aria-label="Cantidad" className="min-w-8 text-center font-semibold text-input tabular-nums">
                  {quantity}
                </output>
              )}
            </Stepper>
            <QuorviPrimaryButton
              disabled={!canAdd}
              onClick={() => onAdd(quantity)}
              style={canAdd ? storefrontAccentButtonStyle : undefined}
              className="basis-full @xl:min-w-64 @xl:basis-auto"
            >
              {describeAddAction(modifiers, restaurantMode)}
            </QuorviPrimaryButton>
          </>
        )}
      </div>
    </div>
  );
}

function Price({ choice, restaurantMode }: Pick<BuyBarProps, "choice" | "restaurantMode">) {
  const { price, regularPrice, weightUnit, isAvailable } = choice;
  return (
    <div className="mr-auto min-w-0">
      <CardPrice
        currentLabel={describePrice(price, weightUnit)}
        regularLabel={regularPrice === undefined ? "" : formatMoney(regularPrice)}
        align="left"
      />
      {!isAvailable && <span className="block text-muted text-small">{getSoldOutText(restaurantMode)}</span>}
    </div>
  );
}

/** Begins at one again with each new choice, and never rises by itself: stock that is gone may come back. */
function useQuantity({ variantId, addonIds }: ProductSelection, mostUnits: number) {
  const choiceKey = JSON.stringify([variantId, ...addonIds.toSorted()]);
  const [counted, setCounted] = useState({ choiceKey, quantity: 1 });
  const quantity = counted.choiceKey === choiceKey ? Math.min(mostUnits, counted.quantity) : 1;
  if (counted.choiceKey !== choiceKey || counted.quantity !== quantity) setCounted({ choiceKey, quantity });
  return [quantity, (next: number) => setCounted({ choiceKey, quantity: next })] as const;
}
