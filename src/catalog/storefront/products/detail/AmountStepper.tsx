import { useState } from "react";
import { getWeightUnit } from "../../../../goods/stock/productWeightPricing";
import { QuantityStepperInput } from "../../../../ui/controls/QuantityStepperInput";
import { Stepper } from "../../../../ui/controls/Stepper";
import type { ProductSelection } from "../../storefrontProps";
import type { ProductChoice } from "./productChoice";

interface AmountStepperProps {
  choice: ProductChoice;
  amount: number;
  onChange: (amount: number) => void;
}

/** The field for the number of units, or for the weight of products sold by weight. */
export function AmountStepper({ choice, amount, onChange }: AmountStepperProps) {
  const { isAvailable, modifiers, mostUnits, weightUnit } = choice;
  const canAdd = isAvailable && modifiers.valid;
  return (
    <Stepper
      name="producto"
      labels={{ less: "Restar unidad", more: "Sumar unidad" }}
      onLess={canAdd && amount > 1 ? () => onChange(amount - 1) : undefined}
      onMore={canAdd && amount < mostUnits ? () => onChange(amount + 1) : undefined}
    >
      {weightUnit ? (
        // The amount can be typed, because nobody wants to press a button 250 times for 250 g.
        <span className="flex items-baseline font-semibold text-small">
          <QuantityStepperInput
            value={amount}
            available={mostUnits}
            onCommit={(typed) => onChange(Math.min(typed, mostUnits))}
          />
          {getWeightUnit(weightUnit).shortLabel}
        </span>
      ) : (
        <output aria-label="Cantidad" className="min-w-8 text-center font-semibold text-input tabular-nums">
          {amount}
        </output>
      )}
    </Stepper>
  );
}

/**
 * Holds the chosen amount, which starts at one for each new choice. If the stock shrinks, the amount is lowered, and
 * doesn't rise by itself when the stock comes back.
 */
export function useAmount({ variantId, addonIds }: ProductSelection, mostUnits: number) {
  const choiceKey = JSON.stringify([variantId, ...addonIds.toSorted()]);
  const [chosen, setChosen] = useState({ choiceKey, amount: 1 });
  const amount = chosen.choiceKey === choiceKey ? Math.min(mostUnits, chosen.amount) : 1;
  if (chosen.choiceKey !== choiceKey || chosen.amount !== amount) setChosen({ choiceKey, amount });
  return [amount, (next: number) => setChosen({ choiceKey, amount: next })] as const;
}
