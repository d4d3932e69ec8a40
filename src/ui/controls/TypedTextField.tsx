import type { ComponentProps } from "react";
import { QuorviTextField } from "./QuorviFields";
import { useTypedText } from "./useTypedText";

interface TypedTextFieldProps extends Omit<ComponentProps<typeof QuorviTextField>, "value" | "onChange" | "onBlur"> {
  value: string;
  /** Reads the value from a text that may be half typed. */
  read: (typed: string) => string;
  onChange: (value: string) => void;
}

/** A text that is always written as it is kept, while its field shows what was typed until it is left. */
export function TypedTextField({ value, read, onChange, ...field }: TypedTextFieldProps) {
  const { typed, type, leave } = useTypedText({ value, read, onChange });
  return (
    <QuorviTextField {...field} value={typed ?? value} onChange={({ target }) => type(target.value)} onBlur={leave} />
  );
}
