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

/** How many a buyer wants, or how much of what is weighed. */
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
        // Nobody counts to 250 g with a finger.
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

/** Begins at one again with each new choice, and never rises by itself: stock that is gone may come back. */
export function useAmount({ variantId, addonIds }: ProductSelection, mostUnits: number) {
  const choiceKey = JSON.stringify([variantId, ...addonIds.toSorted()]);
  const [chosen, setChosen] = useState({ choiceKey, amount: 1 });
  const amount = chosen.choiceKey === choiceKey ? Math.min(mostUnits, chosen.amount) : 1;
  if (chosen.choiceKey !== choiceKey || chosen.amount !== amount) setChosen({ choiceKey, amount });
  return [amount, (next: number) => setChosen({ choiceKey, amount: next })] as const;
}
