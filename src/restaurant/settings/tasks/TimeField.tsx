import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { useTypedText } from "../../../ui/controls/useTypedText";

interface TimeFieldProps {
  /** Names what begins or ends then; the row says it for whoever sees it. */
  name: string;
  /** A time such as "08:00". */
  value: string;
  disabled?: boolean;
  onChange: (time: string) => void;
}

/** A time of day. Half typed, or left empty, it stays what it was. */
export function TimeField({ name, value, disabled, onChange }: TimeFieldProps) {
  const { typed, type, leave } = useTypedText({ value, read: (time) => time || value, onChange });
  return (
    <QuorviTextField
      type="time"
      aria-label={name}
      inputClassName="tabular-nums disabled:opacity-50"
      value={typed ?? value}
      disabled={disabled}
      onChange={({ target }) => type(target.value)}
      onBlur={leave}
    />
  );
}
