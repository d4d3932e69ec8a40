import { type ComponentProps, useState } from "react";
import { QuorviTextField } from "../../ui/controls/QuorviFields";

interface CheckedTextFieldProps extends Omit<ComponentProps<typeof QuorviTextField>, "error" | "onChange"> {
  /** What is wrong with the text as it stands; empty while nothing is. */
  fault: string;
  onType: (text: string) => void;
}

/** For an address or a code. A half-typed one is no mistake yet: whoever leaves the field learns of it. */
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
