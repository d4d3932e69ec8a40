import type { ComponentProps } from "react";
import { QuorviNumberField } from "./QuorviNumberField";
import { useTypedText } from "./useTypedText";

interface TypedNumberFieldProps
  extends Omit<ComponentProps<typeof QuorviNumberField>, "value" | "onChange" | "onBlur"> {
  value: number;
  /** What counts of a text that may still be half typed, within the number's limits. */
  read: (typed: string) => number;
  onChange: (value: number) => void;
}

/** A number that is always within its limits, while its field shows what was typed until it is left. */
export function TypedNumberField({ value, read, onChange, ...field }: TypedNumberFieldProps) {
  const { typed, type, leave } = useTypedText({ value, read, onChange });
  return (
    <QuorviNumberField {...field} value={typed ?? value} onChange={({ target }) => type(target.value)} onBlur={leave} />
  );
}
