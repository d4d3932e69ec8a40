import { useState } from "react";

interface TypedValue<Value> {
  value: Value;
  /** What counts of a text that may still be half typed. */
  read: (text: string) => Value;
  onChange: (value: Value) => void;
}

/**
 * For a field whose value isn't kept as it is typed: on the way to "2,5" lies "2,", which is the number 2, and a name that
 * gets a second word ends with a blank for a moment. What was typed shows until the field is left, as long as it stands for
 * the value.
 */
export function useTypedText<Value>({ value, read, onChange }: TypedValue<Value>) {
  const [text, setText] = useState<string>();
  return {
    /** Undefined where the value itself is to be shown. */
    typed: text !== undefined && read(text) === value ? text : undefined,
    type: (next: string) => {
      setText(next);
      onChange(read(next));
    },
    leave: () => setText(undefined),
  };
}
