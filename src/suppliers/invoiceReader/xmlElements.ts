import { toNullableNumber } from "./draftLine";

/** Where to look. Nothing is found in an element that isn't there. */
type Scope = ParentNode | null;

/** The first one with the first name that occurs at all, whatever its prefix and its case. */
export function findXmlElement(scope: Scope, names: readonly string[]): Element | null {
  return findXmlElements(scope, names)[0] ?? null;
}

/** All with the first name that occurs at all. */
export function findXmlElements(scope: Scope, names: readonly string[]): Element[] {
  const elements = [...(scope?.querySelectorAll("*") ?? [])];
  for (const name of names) {
    const found = elements.filter(({ localName }) => localName.toLowerCase() === name.toLowerCase());
    if (found.length > 0) return found;
  }
  return [];
}

/** What a person would read there, in one line. */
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

/** With a decimal point, as the standard has it, or a comma, as some write it. */
export function readXmlNumber(element: Element | null): number | null {
  return toNullableNumber(readXmlText(element, 80).replace(/\s/g, "").replace(",", "."));
}

export function readXmlElementNumber(scope: Scope, names: readonly string[]): number | null {
  return readXmlNumber(findXmlElement(scope, names));
}
