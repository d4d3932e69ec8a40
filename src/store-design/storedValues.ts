import { sanitizePlainText, toText } from "../core/rules/text";

/** Returns the stored value if it is listed, otherwise the first of the list. */
export function pickListed<Value extends string>(values: readonly [Value, ...Value[]], stored: unknown): Value {
  return values.find((value) => value === stored) ?? values[0];
}

/** Turns HTML from the text editor, such as a policy or a product's description, into one line of plain text. */
export function toPlainLine(html: unknown, maxLength: number): string {
  return sanitizePlainText(toText(html).replace(/<[^>]*>/g, " "), maxLength);
}
