import { cleanPremiumText } from "../documentText";
import type { Reader } from "../settingReaders";

/** A text that the owner typed. One that they emptied stays empty, and so is one in which only blanks are left. */
export function typedText(maxLength: number, fallback: unknown = ""): Reader<string> {
  return (stored) => {
    const text = cleanPremiumText(stored === undefined ? fallback : stored, maxLength);
    return text.trim() ? text : "";
  };
}
