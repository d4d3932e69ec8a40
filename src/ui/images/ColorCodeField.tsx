import { useState } from "react";
import { parseHexColor } from "../../core/rules/colours";
import { FIELD_STYLE } from "../controls/fieldStyle";

interface ColorCodeFieldProps {
  value: string;
  /** A colour as "#rrggbb", or the text as far as it is typed. */
  onChange: (value: string) => void;
  label: string;
  disabled?: boolean;
  className?: string;
}

/**
 * Shows what was typed as long as it stands for the value: on the way to a colour of six digits lies one of three, which
 * would otherwise be written out in the middle of the typing.
 */
export function ColorCodeField({ value, onChange, label, disabled = false, className = "" }: ColorCodeFieldProps) {
  const [typed, setTyped] = useState({ text: "", value: "" });
  const type = (text: string) => {
    const next = parseHexColor(text) || text;
    setTyped({ text, value: next });
    onChange(next);
  };
  return (
    <input
      aria-label={label}
      value={typed.text && typed.value === value ? typed.text : value}
      onChange={({ target }) => type(target.value)}
      onBlur={() => setTyped({ text: "", value: "" })}
      disabled={disabled}
      spellCheck={false}
      autoComplete="off"
      autoCapitalize="none"
      className={`${FIELD_STYLE} tabular-nums ${className}`}
    />
  );
}
