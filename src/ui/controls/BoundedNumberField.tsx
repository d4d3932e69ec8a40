import { type ComponentProps, useState } from "react";
import { getMoneyDecimals } from "../../core/rules/money";
import { numberWithin } from "../../core/rules/rounding";
import { formatQuorviNumberInputValue } from "./numberInputFormatting";
import { QuorviNumberField } from "./QuorviNumberField";
import { useTypedText } from "./useTypedText";

interface BoundedNumberFieldProps
  extends Omit<
    ComponentProps<typeof QuorviNumberField>,
    "value" | "onChange" | "onBlur" | "error" | "fault" | "min" | "max"
  > {
  value: number;
  min: number;
  max: number;
  decimals?: number;
  /** Always gets a number within the limits. */
  onChange: (value: number) => void;
}

/**
 * A number with limits. Its field shows what was typed until it is left. Where that lies outside, it says the limits: on the way to
 * 30 lies a 3, so that too little counts as such only at the end. Its form isn't sent before somebody has come back and seen the
 * number that counts instead.
 */
export function BoundedNumberField(props: BoundedNumberFieldProps) {
  const { value, min, max, isMoney, decimals = isMoney ? getMoneyDecimals() : 0, onChange, ...field } = props;
  const { typed, type, leave } = useTypedText({ value, read: numberWithin(min, max, min, decimals), onChange });
  const [isCorrected, setIsCorrected] = useState(false);
  const [isSeen, setIsSeen] = useState(true);
  const isOutside = Boolean(typed) && (Number(typed) < min || Number(typed) > max);
  const options = { allowDecimal: decimals > 0, allowNegative: min < 0, isMoney, moneyDecimals: decimals };
  const [least, most] = [min, max].map((limit) => formatQuorviNumberInputValue(limit, options));
  const limits = `De ${least} a ${most}`;
  return (
    <QuorviNumberField
      {...options}
      {...field}
      error={(isCorrected || Number(typed) > max) && limits}
      fault={(isOutside || !isSeen) && limits}
      value={typed ?? value}
      onFocus={(event) => {
        setIsSeen(true);
        field.onFocus?.(event);
      }}
      onChange={({ target }) => {
        setIsCorrected(false);
        type(target.value);
      }}
      onBlur={() => {
        setIsSeen(!isOutside);
        setIsCorrected(typed !== undefined && Number(typed || Number.NaN) !== value);
        leave();
      }}
    />
  );
}
