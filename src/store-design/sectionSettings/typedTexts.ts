import { cleanPremiumText } from "../documentText";
import type { Reader } from "../settingReaders";

/** Reads a text that the owner typed. An emptied text stays empty, and one with only blanks counts as empty. */
export function typedText(maxLength: number, fallback: unknown = ""): Reader<string> {
  return (stored) => {
    const text = cleanPremiumText(stored === undefined ? fallback : stored, maxLength);
    return text.trim() ? text : "";
  };
}
