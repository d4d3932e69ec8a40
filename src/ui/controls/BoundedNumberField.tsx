import type { ComponentProps } from "react";
import { numberWithin } from "../../core/rules/rounding";
import { formatQuorviNumberInputValue } from "./numberInputFormatting";
import { QuorviNumberField } from "./QuorviNumberField";
import { useTypedText } from "./useTypedText";

interface BoundedNumberFieldProps
  extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange" | "onBlur" | "min" | "max"> {
  value: number;
  min: number;
  max: number;
  decimals?: number;
  /** Always gets a number within the limits. */
  onChange: (value: number) => void;
}

/** A number with limits. Its field shows what was typed until it is left, and says the limits where that lies outside. */
export function BoundedNumberField({
  value,
  min,
  max,
  decimals = 0,
  hint,
  onChange,
  ...field
}: BoundedNumberFieldProps) {
  const { typed, type, leave } = useTypedText({ value, read: numberWithin(min, max, min, decimals), onChange });
  const options = { allowDecimal: decimals > 0, allowNegative: min < 0 };
  const [least, most] = [min, max].map((limit) => formatQuorviNumberInputValue(limit, options));
  const isOutside = typed !== undefined && Number(typed || Number.NaN) !== value;
  return (
    <QuorviNumberField
      {...options}
      {...field}
      hint={isOutside ? `De ${least} a ${most}` : hint}
      value={typed ?? value}
      onChange={({ target }) => type(target.value)}
      onBlur={leave}
    />
  );
}
