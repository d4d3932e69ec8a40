import { toText } from "../../core/rules/text";

/** The code that a store's administrator reads out to admit a device: "K7M9-Q2". */
export const ACCESS_CODE_LENGTH = 6;
const FIRST_LENGTH = 4;

export function normalizeAccessCode(text: unknown): string {
  return toText(text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, "")
    .slice(0, ACCESS_CODE_LENGTH);
}

export function splitAccessCode(text: unknown): { first: string; second: string } {
  const code = normalizeAccessCode(text);
  return { first: code.slice(0, FIRST_LENGTH), second: code.slice(FIRST_LENGTH) };
}
