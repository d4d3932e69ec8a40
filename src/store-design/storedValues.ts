import { sanitizePlainText, toText } from "../core/rules/text";

/** One of the listed values, else the first of them. */
export function pickListed<Value extends string>(values: readonly [Value, ...Value[]], stored: unknown): Value {
  return values.find((value) => value === stored) ?? values[0];
}

/** A policy or a product's description, written with the text editor, as one line of plain words. */
export function toPlainLine(html: unknown, maxLength: number): string {
  return sanitizePlainText(toText(html).replace(/<[^>]*>/g, " "), maxLength);
}
