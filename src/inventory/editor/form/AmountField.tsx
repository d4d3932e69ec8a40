import type { ComponentProps } from "react";
import { UNIT_COST_DECIMALS } from "../../../core/rules/money";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";

interface AmountFieldProps extends Omit<ComponentProps<typeof QuorviNumberField>, "onChange"> {
  value: string;
  onType: (value: string) => void;
}

/**
 * A field for amounts in the store's currency, and for whole units. With `allowDecimal` it also takes parts of a unit,
 * and the cost of a gram. A stored amount with decimals, such as an average cost of 1533.333, keeps them: read as a
 * whole number, it would be a million and a half.
 */
export function AmountField({ value, onType, allowDecimal, ...field }: AmountFieldProps) {
  return (
    <QuorviNumberField
      {...field}
      value={value}
      allowDecimal={allowDecimal || value.includes(".")}
      moneyDecimals={allowDecimal ? UNIT_COST_DECIMALS : undefined}
      onChange={({ target }) => onType(target.value)}
    />
  );
}
