import type { ComponentProps, ReactNode } from "react";
import { createValueChange, type ValueChange } from "../../../ui/controls/valueChange";
import { ColorPicker } from "../../../ui/images/ColorPicker";
import { useKeptTyping } from "./useKeptTyping";

export const FIELD =
  "min-h-9 w-full min-w-0 rounded-control border border-line bg-surface px-2.5 text-ink text-small placeholder:text-muted focus:outline-2 focus:-outline-offset-1 focus:outline-ink disabled:cursor-not-allowed disabled:bg-surface-2 disabled:text-muted pointer-coarse:min-h-11";

interface PremiumFieldProps {
  label: ReactNode;
  /**
   * True when the field holds several controls with names of their own: a press on the label must not choose the first
   * one.
   */
  isGroup?: boolean;
  className?: string;
  children: ReactNode;
}

export function PremiumField({ label, isGroup = false, className = "", children }: PremiumFieldProps) {
  const Frame = isGroup ? "fieldset" : "label";
  const Caption = isGroup ? "legend" : "span";
  return (
    <Frame className={`block min-w-0 ${className}`}>
      <Caption className="mb-1 block font-medium text-caption text-muted uppercase tracking-wide">{label}</Caption>
      {children}
    </Frame>
  );
}

interface TypedProps {
  value?: string | number;
  onChange?: (change: ValueChange) => void;
}

/** A field for one line of text or a number. The document brings the value within its limits once the field is left. */
export function PremiumTextInput({
  value = "",
  onChange,
  onBlur,
  className = "",
  ...input
}: TypedProps & Omit<ComponentProps<"input">, keyof TypedProps>) {
  const { text, type, leave } = useKeptTyping(String(value), (typed) => onChange?.(createValueChange(typed, input)));
  return (
    <input
      autoComplete="off"
      {...input}
      value={text}
      onChange={({ target }) => type(target.value)}
      onBlur={(event) => {
        leave();
        onBlur?.(event);
      }}
      className={`${FIELD} ${className}`}
    />
  );
}

export function PremiumTextArea({
  value = "",
  onChange,
  onBlur,
  className = "",
  ...area
}: TypedProps & Omit<ComponentProps<"textarea">, keyof TypedProps>) {
  const { text, type, leave } = useKeptTyping(String(value), (typed) => onChange?.(createValueChange(typed, area)));
  return (
    <textarea
      {...area}
      value={text}
      onChange={({ target }) => type(target.value)}
      onBlur={(event) => {
        leave();
        onBlur?.(event);
      }}
      className={`block resize-y py-2 ${FIELD} ${className}`}
    />
  );
}

interface PremiumColorFieldProps {
  label: string;
  value?: string;
  onChange?: (change: ValueChange) => void;
}

/**
 * A field for a colour. It is chosen by dragging and passed on when the hand rests, since otherwise each movement would
 * be one step to undo.
 */
export function PremiumColorField({ label, value = "", onChange }: PremiumColorFieldProps) {
  const { text, type, leave } = useKeptTyping(value, (color) => onChange?.(createValueChange(color, {})));
  return (
    <div className="flex min-w-0 items-center justify-between gap-2">
      <span className="min-w-0 text-small">{label}</span>
      <ColorPicker
        label={label}
        value={text}
        onChange={type}
        onClose={leave}
        buttonClassName="min-h-9! min-w-9! p-1! pointer-coarse:min-h-11! pointer-coarse:min-w-11!"
      />
    </div>
  );
}
