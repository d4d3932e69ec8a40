import { toNullableNumber } from "./draftLine";

/** The element or document to search. Null is allowed, and nothing is found in it. */
type Scope = ParentNode | null;

/**
 * Returns the first element with one of the names. Earlier names are preferred, and prefixes and letter case are
 * ignored.
 */
export function findXmlElement(scope: Scope, names: readonly string[]): Element | null {
  return findXmlElements(scope, names)[0] ?? null;
}

/** Returns all elements with the first of the names that occurs. */
export function findXmlElements(scope: Scope, names: readonly string[]): Element[] {
  const elements = [...(scope?.querySelectorAll("*") ?? [])];
  for (const name of names) {
    const found = elements.filter(({ localName }) => localName.toLowerCase() === name.toLowerCase());
    if (found.length > 0) return found;
  }
  return [];
}

/** Returns the text of an element on one line. */
export function readXmlText(element: Element | null, maxLength = 500): string {
  return tidyText(element?.textContent, maxLength);
}

function tidyText(text: string | null | undefined, maxLength: number): string {
  return (text ?? "")
    .replace(/(?:[^\P{Cc}\x80-\x9f]|\s)+/gu, " ")
    .trim()
    .slice(0, maxLength);
}

export function readXmlElementText(scope: Scope, names: readonly string[], maxLength = 500): string {
  return readXmlText(findXmlElement(scope, names), maxLength);
}

export function readXmlAttribute(element: Element | null, name: string): string {
  const attribute = Array.from(element?.attributes ?? []).find((one) => one.name.toLowerCase() === name.toLowerCase());
  return tidyText(attribute?.value, 120);
}

/** Reads a number with a decimal point, as the standard demands, or with a comma, which some programs write. */
export function readXmlNumber(element: Element | null): number | null {
  return toNullableNumber(readXmlText(element, 80).replace(/\s/g, "").replace(",", "."));
}

export function readXmlElementNumber(scope: Scope, names: readonly string[]): number | null {
  return readXmlNumber(findXmlElement(scope, names));
}
