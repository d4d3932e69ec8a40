/*
 * Shows a text field for a PIN or password whose label, keyboard, length and rule all follow from
 * the mode. Typed text is sanitized before it reaches `onChange`, so the parent, which holds the
 * value, gets only the cleaned text.
 */
import type { ComponentProps } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import {
  type CredentialMode,
  credentialModes,
  describeCredentialRule,
  getCredentialModeLabel,
  isValidCredential,
  sanitizeCredentialInput,
} from "../../core/rules/credentials";
import { QuorviTextField } from "../../ui/controls/QuorviFields";

interface CredentialFieldProps extends Pick<ComponentProps<typeof QuorviTextField>, "autoFocus" | "required" | "hint"> {
  mode: CredentialMode;
  value: string;
  onChange: (credential: string) => void;
}

/** A field for a new PIN or password. Characters that its kind doesn't allow can't be typed. */
export function CredentialField({ mode, onChange, ...field }: CredentialFieldProps) {
  const { translate } = useQuorviLanguage();
  const { inputMode, maxLength } = credentialModes[mode];
  // Read from `field` without being removed, because the text field needs them too. An empty value
  // is a fault only when the field is required, while a value that was begun is checked in both
  // cases.
  const { required, value } = field;
  return (
    <QuorviTextField
      {...field}
      label={translate(getCredentialModeLabel(mode), mode === "password" ? "Password" : "PIN")}
      type="password"
      autoComplete="off"
      inputMode={inputMode}
      maxLength={maxLength}
      fault={(required || value !== "") && !isValidCredential(value, mode) && describeCredentialRule(mode)}
      onChange={({ target }) => onChange(sanitizeCredentialInput(target.value, mode))}
    />
  );
}
