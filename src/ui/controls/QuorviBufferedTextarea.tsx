import { type Ref, type TextareaHTMLAttributes, useEffect, useRef, useState } from "react";
import type { ValueChange } from "./QuorviSelect";

interface BufferedTextareaProps extends Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, "onChange" | "value"> {
  value?: string;
  onChange?: (change: ValueChange) => void;
  /** How long typing must pause before the caller hears of it. */
  commitDelay?: number;
  ref?: Ref<HTMLTextAreaElement>;
}

/** For long texts in heavy screens: a keystroke draws only this box, and the screen hears of the text in the pauses. */
export function QuorviBufferedTextarea({
  value = "",
  onChange,
  onBlur,
  onFocus,
  commitDelay = 220,
  autoCorrect = "off",
  autoCapitalize = "sentences",
  spellCheck = false,
  name = "",
  ...attributes
}: BufferedTextareaProps) {
  const [draft, setDraft] = useState(value);
  const committed = useRef(value);
  const isFocused = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  useEffect(() => {
    // While somebody types, the caller's echo of an earlier text must not take back what came after it.
    const isEcho = isFocused.current && value === committed.current;
    committed.current = value;
    if (!isEcho) setDraft(value);
  }, [value]);

  const commit = (text: string) => {
    clearTimeout(timer.current);
    committed.current = text;
    const target = { value: text, name };
    onChange?.({ target, currentTarget: target });
  };
  const change = (text: string) => {
    setDraft(text);
    clearTimeout(timer.current);
    const delayMs = Math.max(0, Number(commitDelay) || 0);
    if (!delayMs) commit(text);
    else if (onChange) timer.current = setTimeout(() => commit(text), delayMs);
  };

  return (
    <textarea
      {...attributes}
      name={name}
      value={draft}
      autoCorrect={autoCorrect}
      autoCapitalize={autoCapitalize}
      spellCheck={spellCheck}
      onChange={(event) => change(event.target.value)}
      onFocus={(event) => {
        isFocused.current = true;
        onFocus?.(event);
      }}
      onBlur={(event) => {
        isFocused.current = false;
        commit(draft);
        onBlur?.(event);
      }}
    />
  );
}
