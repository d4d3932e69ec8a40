import { type ComponentProps, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useFieldMessage } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";
import { createValueChange, type ValueChange } from "./valueChange";

interface BufferedTextareaProps extends Omit<ComponentProps<"textarea">, "onChange" | "value"> {
  value?: string;
  onChange?: (change: ValueChange) => void;
  /** The pause in typing after which the caller gets the text. */
  commitDelay?: number;
}

/** For long texts in heavy screens: a keystroke draws only this box, and the screen hears of the text in the pauses. */
export function QuorviBufferedTextarea({
  value = "",
  onChange,
  onBlur,
  commitDelay = 220,
  className = `py-2 ${FIELD_STYLE}`,
  ...attributes
}: BufferedTextareaProps) {
  const message = useFieldMessage();
  const [draft, setDraft] = useState(value);
  /** Texts that the caller was given and hasn't passed back yet, the oldest first. */
  const awaitedEchoes = useRef<string[]>([]);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  /** The screen may have changed since the last keystroke, and a handler of that time would undo it. */
  const latestOnChange = useRef(onChange);
  useLayoutEffect(() => {
    latestOnChange.current = onChange;
  });

  useEffect(() => {
    // The echo of an earlier text must not take back what was typed since.
    const place = awaitedEchoes.current.indexOf(value);
    awaitedEchoes.current = place < 0 ? [] : awaitedEchoes.current.slice(place + 1);
    if (place >= 0) return;
    clearTimeout(timer.current);
    setDraft(value);
  }, [value]);

  const commit = (text: string) => {
    clearTimeout(timer.current);
    awaitedEchoes.current.push(text);
    latestOnChange.current?.(createValueChange(text, attributes));
  };
  const change = (text: string) => {
    setDraft(text);
    clearTimeout(timer.current);
    const delayMs = Math.max(0, Number(commitDelay) || 0);
    if (delayMs) timer.current = setTimeout(() => commit(text), delayMs);
    else commit(text);
  };

  return (
    <textarea
      autoCorrect="off"
      autoCapitalize="sentences"
      spellCheck={false}
      {...message}
      {...attributes}
      className={className}
      value={draft}
      onChange={(event) => change(event.target.value)}
      onBlur={(event) => {
        commit(draft);
        onBlur?.(event);
      }}
    />
  );
}
