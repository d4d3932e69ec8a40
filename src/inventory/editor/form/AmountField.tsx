import type { ComponentProps } from "react";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";

interface AmountFieldProps extends Omit<ComponentProps<typeof QuorviNumberField>, "onChange"> {
  value: string;
  onType: (value: string) => void;
}

/**
 * Amounts as the store pays them, and whole units. What the record holds in parts, such as an average cost of 1533.333, keeps its decimals:
 * read as a whole number, it would be a million and a half.
 */
export function AmountField({ value, onType, allowDecimal, ...field }: AmountFieldProps) {
  return (
    <QuorviNumberField
      {...field}
      value={value}
      allowDecimal={allowDecimal || value.includes(".")}
      onChange={({ target }) => onType(target.value)}
    />
  );
}
