import { type ComponentProps, useState } from "react";
import { QuorviTextField } from "../../ui/controls/QuorviFields";

interface CheckedTextFieldProps extends Omit<ComponentProps<typeof QuorviTextField>, "error" | "onChange"> {
  /** The error in the present text. Empty if it is valid. */
  fault: string;
  onType: (text: string) => void;
}

/**
 * A field for an address or a code. The error only appears when the field is left, because a half-typed text isn't a
 * mistake yet.
 */
export function CheckedTextField({ fault, onType, ...field }: CheckedTextFieldProps) {
  const [isEdited, setEdited] = useState(false);
  return (
    <QuorviTextField
      {...field}
      error={isEdited ? "" : fault}
      autoComplete="off"
      autoCapitalize="none"
      spellCheck={false}
      onFocus={() => setEdited(true)}
      onBlur={() => setEdited(false)}
      onChange={({ target }) => onType(target.value)}
    />
  );
}
