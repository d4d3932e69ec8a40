import { cleanPremiumText } from "../documentText";
import type { Reader } from "../settingReaders";

/** A text that the owner typed. One that they emptied stays empty. */
export function typedText(maxLength: number, fallback: unknown = ""): Reader<string> {
  return (stored) => cleanPremiumText(stored === undefined ? fallback : stored, maxLength);
}
