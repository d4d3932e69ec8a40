import { normalizeHexColor } from "../colours";
import { escapeHtml } from "../escapeHtml";
import { resolvePageHttpUrl } from "../safeAddresses";
import { toText } from "../text";
import { normalizeRichTextFontSize, resolveFontStack } from "./fonts";
import { lightMarkdownToHtml } from "./lightMarkdown";
import { linkifyHtml } from "./linkifyHtml";
import { parseMarkup } from "./parseMarkup";

/**
 * What a store writes with an editor, and buyers read, in a small vocabulary that can do no harm. Nothing is taken out of
 * the text that came: a new one is built, of those elements and styles alone that stand here.
 */
const ELEMENTS = new Map([
  ..."p div br strong em u s ul ol li a span font".split(" ").map((name) => [name, name] as const),
  ["b", "strong"],
  ["i", "em"],
  ["strike", "s"],
]);
/** Nobody reads the text inside these. */
const UNREAD_ELEMENTS = ["style", "script"];
const ALIGNED_ELEMENTS = ["p", "div", "ul", "ol", "li"];

const ALIGNMENTS = /^(left|center|right|justify)$/;
const WEIGHTS = /^(normal|bold|[4-9]00)$/;
const SLANTS = /^(normal|italic)$/;
const LINES = /^(none|underline|line-through|underline line-through|line-through underline)$/;

export const CHECKLIST_CLASS = "quorvi-checklist";

/** Text without any sign that a browser would read or write differently, as most of a shop's descriptions are. */
const PLAIN_TEXT = /^[^<>&"'*\0\u00a0]*$/;

/** Cleans HTML, or an older plain text. */
export function sanitizeAllowedHtml(text: unknown): string {
  const written = toText(text);
  if (typeof DOMParser === "undefined") return escapeHtml(written).replaceAll("\n", "<br>");
  // A browser takes a hundred times as long, and a catalog has thousands of them.
  if (PLAIN_TEXT.test(written)) return lightMarkdownToHtml(written);
  return sanitizeMarkup(hasMarkup(written) ? written : lightMarkdownToHtml(written));
}

/** Cleans what is certainly HTML, such as an editor's content. */
export function sanitizeMarkup(html: string): string {
  const body = parseMarkup(html);
  const result = body.ownerDocument.createElement("div");
  copyContent(body, result);
  // Without any element it would be taken for plain text the next time.
  return result.firstElementChild ? result.innerHTML : `<p>${result.innerHTML}</p>`;
}

/** Cleans a text that is stored to be read: the addresses in it become links. An empty text stays empty. */
export function sanitizeRichTextHtml(text: unknown): string {
  return toText(text).trim() && linkifyHtml(sanitizeAllowedHtml(text));
}

/** An editor leaves empty paragraphs and blanks behind when everything is deleted. */
export function hasRichTextContent(text: unknown): boolean {
  const shown = sanitizeAllowedHtml(text).replace(/<[^>]*>|&nbsp;/g, " ");
  return shown.trim() !== "";
}

function hasMarkup(text: string): boolean {
  const start = text.search(/<\/?[a-z]/i);
  return start >= 0 && text.includes(">", start);
}

function copyContent(from: Element, to: HTMLElement): void {
  for (const node of from.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) to.append(toText(node.nodeValue));
    if (node.nodeType !== Node.ELEMENT_NODE) continue;
    const element = node as HTMLElement;
    if (!UNREAD_ELEMENTS.includes(element.localName)) to.append(copyElement(element, to.ownerDocument));
  }
}

function copyElement(element: HTMLElement, page: Document): HTMLElement {
  const copy = page.createElement(ELEMENTS.get(element.localName) ?? "span");
  const href = copy.localName === "a" && resolvePageHttpUrl(element.getAttribute("href"));
  if (href) Object.assign(copy, { href, target: "_blank", rel: "noopener noreferrer" });
  const style = listStyles(element, copy.localName)
    .filter(([, value]) => value)
    .map((declaration) => declaration.join(": "))
    .join("; ");
  if (style) copy.setAttribute("style", style);
  if (copy.localName === "ul" && element.classList.contains(CHECKLIST_CLASS)) copy.className = CHECKLIST_CLASS;
  copyContent(element, copy);
  return copy;
}

function listStyles(element: HTMLElement, name: string): [property: string, value: string][] {
  const read = (property: string) => element.style?.getPropertyValue(property).trim() ?? "";
  const keep = (property: string, allowed: RegExp): [string, string] => {
    const value = read(property);
    return [property, allowed.test(value) ? value : ""];
  };
  return [
    ALIGNED_ELEMENTS.includes(name) ? keep("text-align", ALIGNMENTS) : ["text-align", ""],
    ["color", normalizeHexColor(read("color") || element.getAttribute("color"))],
    keep("font-weight", WEIGHTS),
    keep("font-style", SLANTS),
    keep("text-decoration-line", LINES),
    ["font-family", resolveFontStack(read("font-family") || element.getAttribute("face"))],
    ["font-size", normalizeRichTextFontSize(read("font-size"))],
  ];
}
