import { useState } from "react";

interface TypedValue<Value> {
  value: Value;
  /** Reads the value from a text that may be half typed. */
  read: (text: string) => Value;
  onChange: (value: Value) => void;
}

/**
 * Keeps the typed text of a field until it is left, as long as it still stands for the value. Otherwise typing would be
 * disturbed: on the way to "2,5" lies "2,", which is the number 2, and a name that gets a second word ends with a blank
 * for a moment.
 */
export function useTypedText<Value>({ value, read, onChange }: TypedValue<Value>) {
  const [text, setText] = useState<string>();
  return {
    /** The typed text; undefined if the value itself is to be shown. */
    typed: text !== undefined && read(text) === value ? text : undefined,
    type: (next: string) => {
      setText(next);
      onChange(read(next));
    },
    leave: () => setText(undefined),
  };
}
