import type { ComponentProps } from "react";
import { QuorviNumberField } from "./QuorviNumberField";
import { useTypedText } from "./useTypedText";

interface TypedNumberFieldProps<Value extends number | "">
  extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange" | "onBlur"> {
  /** Empty where the field may be. */
  value: Value;
  /** What counts of a text that may still be half typed, within the number's limits. */
  read: (typed: string) => Value;
  onChange: (value: Value) => void;
}

/** A number that is always within its limits, while its field shows what was typed until it is left. */
export function TypedNumberField<Value extends number | "">(props: TypedNumberFieldProps<Value>) {
  const { value, read, onChange, ...field } = props;
  const { typed, type, leave } = useTypedText({ value, read, onChange });
  return (
    <QuorviNumberField {...field} value={typed ?? value} onChange={({ target }) => type(target.value)} onBlur={leave} />
  );
}
