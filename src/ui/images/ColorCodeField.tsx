import { parseHexColor } from "../../core/rules/colours";
import { FIELD_STYLE } from "../controls/fieldStyle";
import { useTypedText } from "../controls/useTypedText";

interface ColorCodeFieldProps {
  value: string;
  /** A colour as "#rrggbb", or the text as far as it is typed. */
  onChange: (value: string) => void;
  label: string;
  disabled?: boolean;
  className?: string;
}

/**
 * A field for a colour's code. On the way to six digits lies a valid code of three, which isn't expanded while somebody
 * types.
 */
export function ColorCodeField({ value, onChange, label, disabled = false, className = "" }: ColorCodeFieldProps) {
  const { typed, type, leave } = useTypedText({ value, read: (text) => parseHexColor(text) || text, onChange });
  return (
    <input
      aria-label={label}
      value={typed ?? value}
      onChange={({ target }) => type(target.value)}
      onBlur={leave}
      disabled={disabled}
      spellCheck={false}
      autoComplete="off"
      autoCapitalize="none"
      className={`${FIELD_STYLE} tabular-nums ${className}`}
    />
  );
}
