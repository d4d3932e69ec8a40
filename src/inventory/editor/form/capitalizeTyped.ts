import type { ChangeEvent } from "react";
import { capitalizeWords } from "../../../core/rules/text";

/** Writes the capitals into the field at once. React would do it later, and send the caret to the end of the name. */
export function capitalizeTyped({ target, nativeEvent }: ChangeEvent<HTMLInputElement>): string {
  const isUndone = nativeEvent instanceof InputEvent && nativeEvent.inputType === "historyUndo";
  const name = isUndone ? target.value : capitalizeWords(target.value);
  if (name !== target.value) {
    const caret = target.selectionStart;
    target.value = name;
    target.setSelectionRange(caret, caret);
  }
  return name;
}
