import type { ComponentProps } from "react";
import { QuorviNumberField } from "./QuorviNumberField";
import { useTypedText } from "./useTypedText";

interface TypedNumberFieldProps<Value extends number | "">
  extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange" | "onBlur"> {
  /** The value; it may be empty where the field may be. */
  value: Value;
  /** Reads the value from a text that may be half typed, within the number's limits. */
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
