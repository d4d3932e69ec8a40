import { digitsOnly, toText } from "./text";

/** What unlocks a team profile: the store chooses one of three forms. */
export type CredentialMode = "pin4" | "pin6" | "password";

interface CredentialForm {
  label: string;
  /** Which keyboard a phone shows. */
  inputMode: "numeric" | "text";
  maxLength: number;
  pattern: RegExp;
}

export const credentialModes: Readonly<Record<CredentialMode, CredentialForm>> = {
  pin4: { label: "PIN de 4 numeros", inputMode: "numeric", maxLength: 4, pattern: /^\d{4}$/ },
  pin6: { label: "PIN de 6 numeros", inputMode: "numeric", maxLength: 6, pattern: /^\d{6}$/ },
  password: {
    label: "Contrasena segura",
    inputMode: "text",
    maxLength: 64,
    pattern: /^(?=.*[A-Z])(?=.*\d)(?=.*[^A-Za-z\d]).{8,}$/,
  },
};

export function normalizeCredentialMode(mode: unknown): CredentialMode {
  return mode === "pin6" || mode === "password" ? mode : "pin4";
}

export function getCredentialModeLabel(mode: unknown): string {
  return credentialModes[normalizeCredentialMode(mode)].label;
}

/** The part of a typed text that the field keeps. */
export function sanitizeCredentialInput(text: unknown, mode: unknown): string {
  const { inputMode, maxLength } = credentialModes[normalizeCredentialMode(mode)];
  return (inputMode === "numeric" ? digitsOnly(text) : toText(text)).slice(0, maxLength);
}

/** The text for somebody who typed a credential that isn't valid. */
export const describeCredentialRule = (mode: unknown): string =>
  `La clave debe cumplir: ${getCredentialModeLabel(mode)}`;

export function isValidCredential(text: unknown, mode: unknown): boolean {
  return credentialModes[normalizeCredentialMode(mode)].pattern.test(toText(text));
}
