import {
  type ClipboardEvent,
  type InputHTMLAttributes,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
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

export interface NumberChange {
  target: { value: string; name: string; id: string };
  currentTarget: { value: string; name: string; id: string };
}

interface NumberInputProps extends Omit<InputHTMLAttributes<HTMLInputElement>, "onChange" | "value">, NumberOptions {
  /** Keep the text as it comes: a number would lose the comma that was just typed. */
  value?: string | number;
  onChange?: (change: NumberChange) => void;
  ref?: Ref<HTMLInputElement>;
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
  name = "",
  id = "",
  ref,
  ...attributes
}: NumberInputProps) {
  const options = { allowDecimal, allowNegative };
  const input = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => input.current as HTMLInputElement);
  const [isFocused, setIsFocused] = useState(false);
  /** Where the caret belongs once the new text is there. */
  const caretTokens = useRef<number>(undefined);
  const text = isFocused ? formatEditableDraftValue(value, options) : formatQuorviNumberInputValue(value, options);

  useLayoutEffect(() => {
    const element = input.current;
    if (caretTokens.current === undefined || !element || document.activeElement !== element) return;
    const caret = getCaretFromTokenCount(element.value, caretTokens.current, { allowDecimal });
    caretTokens.current = undefined;
    element.setSelectionRange(caret, caret);
  });

  const tell = (cleanText: string) => {
    const target = { value: normalizeQuorviNumberInputValue(cleanText, options), name, id };
    onChange?.({ target, currentTarget: target });
  };

  const change = (element: HTMLInputElement) => {
    const raw = element.value;
    const cleanText = sanitizeEditableNumberText(raw, options);
    // "," becomes "0,".
    const gainsZero = allowDecimal && /^-?[.,]/.test(cleanText) ? 1 : 0;
    caretTokens.current = countCaretTokens(raw, element.selectionStart ?? raw.length, options) + gainsZero;
    redraw();
    tell(cleanText);
  };

  /** Also when the value stays the same, since the typed character must go. */
  const [, setChanges] = useState(0);
  const redraw = () => setChanges((count) => count + 1);

  /** A pasted number may be written in either way. In the middle of another one it counts as typing. */
  const paste = (event: ClipboardEvent<HTMLInputElement>) => {
    onPaste?.(event);
    const { selectionStart, selectionEnd, value: present } = event.currentTarget;
    const replacesAll = selectionStart === 0 && selectionEnd === present.length;
    if (event.defaultPrevented || !replacesAll) return;
    event.preventDefault();
    caretTokens.current = Number.POSITIVE_INFINITY;
    redraw();
    tell(readPastedNumber(event.clipboardData.getData("text"), options));
  };

  return (
    <input
      {...attributes}
      ref={input}
      id={id || undefined}
      name={name || undefined}
      type="text"
      inputMode={inputMode}
      value={text}
      onChange={(event) => change(event.target)}
      onPaste={paste}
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
