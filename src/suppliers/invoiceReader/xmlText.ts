import { toNullableNumber } from "./draftLine";

/**
 * Reads an XML text by the names of its elements, without a parser: nothing in it is ever resolved or loaded. Whoever sends
 * an invoice chooses what stands in it, so every pattern here is done with two million characters in one pass.
 */
export interface XmlElement {
  /** As they are written in its opening tag. */
  attributes: string;
  /** What stands between its tags. */
  content: string;
  /** The whole of it. */
  raw: string;
  /** Where it begins in the text that was searched. */
  start: number;
}

/** Either of them makes an invoice unsafe to read: what they name lies outside the text, or grows without end. */
export const xmlSafetyPatterns = Object.freeze({
  declaration: /<!\s*(?:DOCTYPE|ENTITY)\b/i,
  entity: /&(?!(?:amp|lt|gt|quot|apos);)[a-z][\w.-]*;/i,
});

const MARKUP = /<!\[CDATA\[([\s\S]*?)(?:\]\]>|$)|<[^<>]*>|&(?:#x([\da-f]+)|#(\d+)|(quot|apos|lt|gt|amp));/gi;
const CHARACTERS: Partial<Record<string, string>> = { quot: '"', apos: "'", lt: "<", gt: ">", amp: "&" };

/** What a person would read there. */
export function extractXmlText(fragment: string, maxLength = 500): string {
  return fragment
    .replace(MARKUP, (_, literal?: string, hexadecimal?: string, decimal?: string, name?: string) => {
      if (literal !== undefined) return literal;
      if (hexadecimal) return toCharacter(Number.parseInt(hexadecimal, 16));
      if (decimal) return toCharacter(Number.parseInt(decimal, 10));
      return name ? (CHARACTERS[name.toLowerCase()] ?? "") : " ";
    })
    .replace(/(?:[^\P{Cc}\x80-\x9f]|\s)+/gu, " ")
    .trim()
    .slice(0, maxLength);
}

function toCharacter(code: number): string {
  const isCharacter = code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
  return isCharacter ? String.fromCodePoint(code) : "\ufffd";
}

/** Where the first of them begins, or -1. It needn't be whole. */
export function findXmlTag(xml: string, names: readonly string[]): number {
  return xml.search(new RegExp(String.raw`<(?:[\w.-]+:)?(?:${names.join("|")})(?=[\s/>])`, "i"));
}

/** The first one with the first name that occurs at all, whatever its prefix. One that never ends doesn't count. */
export function findXmlElement(xml: string, names: readonly string[]): XmlElement | null {
  return findXmlElements(xml, names)[0] ?? null;
}

/** All with the first name that occurs at all. */
export function findXmlElements(xml: string, names: readonly string[]): XmlElement[] {
  for (const name of names) {
    const elements = listElements(xml, name);
    if (elements.length > 0) return elements;
  }
  return [];
}

interface XmlTag {
  /** With its prefix, in lower case. */
  name: string;
  isClosing: boolean;
  attributes: string;
  start: number;
  end: number;
}

function listElements(xml: string, localName: string): XmlElement[] {
  const tags = listTags(xml, localName);
  const closings = findClosings(tags);
  const elements: XmlElement[] = [];
  let end = 0;
  for (const tag of tags) {
    const closing = closings.get(tag);
    if (!closing || tag.start < end) continue;
    end = closing.end;
    const content = xml.slice(tag.end, closing.start);
    elements.push({ attributes: tag.attributes, content, raw: xml.slice(tag.start, end), start: tag.start });
  }
  return elements;
}

function listTags(xml: string, localName: string): XmlTag[] {
  const pattern = new RegExp(String.raw`<(/?)((?:[\w.-]+:)?${localName})(?=[\s/>])([^<>]*)>`, "gi");
  return Array.from(xml.matchAll(pattern), (match) => {
    const [tag, slash, name = "", attributes = ""] = match;
    const end = match.index + tag.length;
    return { name: name.toLowerCase(), isClosing: slash === "/", attributes, start: match.index, end };
  });
}

/** The nearest closing tag behind each opening one. From the end, since looking for each would take forever in a bad file. */
function findClosings(tags: readonly XmlTag[]): Map<XmlTag, XmlTag> {
  const closings = new Map<XmlTag, XmlTag>();
  const nearest = new Map<string, XmlTag>();
  for (const tag of [...tags].reverse()) {
    const closing = nearest.get(tag.name);
    if (tag.isClosing) nearest.set(tag.name, tag);
    else if (closing && !tag.attributes.endsWith("/")) closings.set(tag, closing);
  }
  return closings;
}

export function readXmlElementText(xml: string, names: readonly string[], maxLength = 500): string {
  return extractXmlText(findXmlElement(xml, names)?.content ?? "", maxLength);
}

/** Of the text between an element's name and its ">". */
export function readXmlAttribute(attributes: string, name: string): string {
  const [, double, single] = new RegExp(`(?:^|\\s)${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, "i").exec(attributes) ?? [];
  return extractXmlText(double ?? single ?? "", 120);
}

/** With a decimal point, as the standard has it, or a comma, as some write it. */
export function parseXmlNumber(fragment: string): number | null {
  const text = extractXmlText(fragment, 80).replace(/\s/g, "").replace(",", ".");
  return toNullableNumber(text);
}

export function readXmlElementNumber(xml: string, names: readonly string[]): number | null {
  return parseXmlNumber(findXmlElement(xml, names)?.content ?? "");
}
