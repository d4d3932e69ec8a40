import { type ChangeEvent, type ComponentProps, useLayoutEffect, useRef, useState } from "react";
import { FIELD_STYLE } from "./fieldStyle";
import {
  countCaretTokens,
  formatEditableDraftValue,
  formatQuorviNumberInputValue,
  getCaretFromTokenCount,
  type NumberOptions,
  normalizeQuorviNumberInputValue,
  readPastedNumber,
  sanitizeEditableNumberText,
} from "./numberInputFormatting";
import { createValueChange, type ValueChange } from "./valueChange";

interface NumberInputProps extends Omit<ComponentProps<"input">, "onChange" | "value">, NumberOptions {
  /** Keep the text as it comes: a number would lose the comma that was just typed. */
  value?: string | number;
  onChange?: (change: ValueChange) => void;
}

/** Where the caret belongs once the new text is there. */
interface CaretPlace {
  input: HTMLInputElement;
  tokens: number;
  options: NumberOptions;
}

/** Amounts, prices, quantities and weights, written the Colombian way. */
export function QuorviNumberInput({
  value = "",
  onChange,
  onBlur,
  onFocus,
  onPaste,
  allowDecimal = false,
  allowNegative = false,
  inputMode = allowDecimal ? "decimal" : "numeric",
  className = FIELD_STYLE,
  ...attributes
}: NumberInputProps) {
  const options = { allowDecimal, allowNegative };
  const [isFocused, setIsFocused] = useState(false);
  /** New with each change, so that a character which can't stay is drawn away though the value is the same. */
  const [caret, setCaret] = useState<CaretPlace>();
  const pasteReplacesAll = useRef(false);

  useLayoutEffect(() => {
    if (!caret || document.activeElement !== caret.input) return;
    const place = getCaretFromTokenCount(caret.input.value, caret.tokens, caret.options);
    caret.input.setSelectionRange(place, place);
  }, [caret]);

  const accept = (input: HTMLInputElement, text: string, tokens: number) => {
    setCaret({ input, tokens, options });
    onChange?.(createValueChange(normalizeQuorviNumberInputValue(text, options), input));
  };
  const change = ({ target: input, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    const raw = input.value;
    const isPasted = nativeEvent instanceof InputEvent && nativeEvent.inputType === "insertFromPaste";
    // A pasted number may be written in either way. In the middle of another one it counts as typing.
    if (isPasted && pasteReplacesAll.current) return accept(input, readPastedNumber(raw, options), raw.length);
    const text = sanitizeEditableNumberText(raw, options);
    // "," becomes "0,".
    const gainsZero = allowDecimal && /^-?[.,]/.test(text) ? 1 : 0;
    accept(input, text, countCaretTokens(raw, input.selectionStart ?? raw.length, options) + gainsZero);
  };

  return (
    <input
      {...attributes}
      type="text"
      inputMode={inputMode}
      className={className}
      value={isFocused ? formatEditableDraftValue(value, options) : formatQuorviNumberInputValue(value, options)}
      onChange={change}
      onPaste={(event) => {
        const { selectionStart, selectionEnd, value: present } = event.currentTarget;
        pasteReplacesAll.current = selectionStart === 0 && selectionEnd === present.length;
        onPaste?.(event);
      }}
      onFocus={(event) => {
        setIsFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setIsFocused(false);
        onBlur?.(event);
      }}
    />
  );
}
