import { type ChangeEvent, type ComponentProps, useLayoutEffect, useRef, useState } from "react";
import { getCentsStyle } from "./centsFormatting";
import { BelowField, useFieldMessage } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";
import {
  formatEditableDraftValue,
  formatQuorviNumberInputValue,
  getCaretFromTokenCount,
  type NumberOptions,
  normalizeQuorviNumberInputValue,
  type OpenMark,
  readNumberChange,
} from "./numberInputFormatting";
import { createValueChange, type ValueChange } from "./valueChange";

interface NumberInputProps extends Omit<ComponentProps<"input">, "onChange" | "value">, NumberOptions {
  /** Keep the text as it comes: a number would lose the comma that was just typed. */
  value?: string | number;
  onChange?: (change: ValueChange) => void;
  /** The amount there is only proposed: whoever comes to the field types over it, whether by a tap, a key or its label. */
  isProposed?: boolean;
  /** Neither nothing nor zero will do. */
  mustBePositive?: boolean;
  /** A fault of the value besides being missing. It is shown once the form is sent. */
  fault?: string | false;
}

/** The caret's place after the text has changed. */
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
  onClick,
  allowDecimal = false,
  allowNegative = false,
  isMoney = false,
  isPesos = false,
  isCount,
  moneyDecimals,
  inputMode = allowDecimal || getCentsStyle({ isMoney }) ? "decimal" : "numeric",
  className = FIELD_STYLE,
  autoFocus = false,
  isProposed = false,
  mustBePositive = false,
  fault = mustBePositive &&
    !(Number(normalizeQuorviNumberInputValue(value, { allowDecimal, isMoney, moneyDecimals })) > 0) &&
    "Escribe un valor mayor que cero.",
  ...attributes
}: NumberInputProps) {
  const message = useFieldMessage();
  const options = { allowDecimal, allowNegative, isMoney, isPesos, isCount, moneyDecimals };
  // A field that has the focus from the start may get no focus event.
  const [isFocused, setIsFocused] = useState(autoFocus);
  /** New with each change, so that a character which can't stay is drawn away though the value is the same. */
  const [caret, setCaret] = useState<CaretPlace>();

  useLayoutEffect(() => {
    if (!caret || document.activeElement !== caret.input) return;
    const place = getCaretFromTokenCount(caret.input.value, caret.tokens, caret.options);
    caret.input.setSelectionRange(place, place);
  }, [caret]);

  /**
   * The field whose amount is to be typed over. The Tab key selects it by itself, but written without its groups the amount would lose
   * that. A phone's key for the next field leaves the caret at the end.
   */
  const wholeSelection = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    if (isFocused) wholeSelection.current?.select();
    wholeSelection.current = null;
  }, [isFocused]);

  /** The browser puts the caret where somebody taps, after the focus. A second tap leaves it there. */
  const isJustReached = useRef(false);
  /** Only the window was left: whoever has looked something up goes on typing where they were. */
  const isKept = useRef(false);

  /** A window that opens on an amount only proposes it. */
  useLayoutEffect(() => {
    const field = document.activeElement;
    if (autoFocus && field instanceof HTMLInputElement) field.select();
  }, [autoFocus]);

  const [openMark, setOpenMark] = useState<OpenMark>({});
  /** What has come meanwhile from elsewhere, such as a proposed amount, has no cents. */
  const kept = normalizeQuorviNumberInputValue(value, options);
  const cents = openMark.value === kept ? openMark.cents : undefined;

  const change = ({ target: input, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    const read = readNumberChange(input, nativeEvent, options, value, { ...openMark, cents });
    const { value: changed, caretTokens } = read;
    setOpenMark(read);
    isJustReached.current = false;
    setCaret({ input, tokens: caretTokens, options });
    onChange?.(createValueChange(changed, input));
  };

  const { value: read = "", otherwise = "" } = openMark;
  const readOtherwise = () => {
    if (!caret) return;
    // Some forms keep a number when its field is left.
    caret.input.focus();
    setOpenMark({ value: otherwise, otherwise: String(Number(read)) });
    onChange?.(createValueChange(otherwise, caret.input));
  };

  return (
    <>
      <input
        {...message}
        {...attributes}
        required={attributes.required || mustBePositive}
        data-fault={fault || undefined}
        // biome-ignore lint/a11y/noAutofocus: whoever shows the field knows whether it comes first
        autoFocus={autoFocus}
        type="text"
        inputMode={inputMode}
        className={className}
        value={
          isFocused
            ? formatEditableDraftValue(value, options) + (cents ?? "")
            : formatQuorviNumberInputValue(value, options)
        }
        onChange={change}
        onFocus={(event) => {
          const { selectionStart, selectionEnd, value: text } = event.target;
          const isSelected = selectionStart === 0 && selectionEnd === text.length;
          isJustReached.current = isProposed && !isKept.current;
          if (isSelected || isJustReached.current) wholeSelection.current = event.target;
          setIsFocused(true);
          onFocus?.(event);
        }}
        onClick={(event) => {
          if (isJustReached.current) event.currentTarget.select();
          isJustReached.current = false;
          onClick?.(event);
        }}
        onBlur={(event) => {
          setOpenMark({ value: read, otherwise });
          isKept.current = document.activeElement === event.target;
          setIsFocused(false);
          onBlur?.(event);
        }}
      />
      {/* A form that keeps numbers has 2.5 of what was typed as "2.500". */}
      {otherwise && Number(kept) === Number(read) && (
        <Reading read={read} otherwise={otherwise} onTap={readOtherwise} />
      )}
    </>
  );
}

interface ReadingProps {
  read: string;
  otherwise: string;
  onTap: () => void;
}

/** Says how a number was read that can mean two things, and takes the other at a tap. */
function Reading({ read, otherwise, onTap }: ReadingProps) {
  const write = (number: string) => formatQuorviNumberInputValue(Number(number), { allowDecimal: true });
  return (
    <BelowField>
      <button
        type="button"
        // The Tab key leads to the next field. Whoever has no other pointer types the number without its point.
        tabIndex={-1}
        // The field keeps the focus, and a phone its keyboard.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onTap}
        className="-my-2 self-start py-2 text-left text-muted text-small tabular-nums"
      >
        Son {write(read)} <span className="text-ink underline underline-offset-4">¿o {write(otherwise)}?</span>
      </button>
    </BelowField>
  );
}
