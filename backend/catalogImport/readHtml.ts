import { decodeHTML, decodeHTMLAttribute } from "entities/decode";

/**
 * One tag of a page. `readHtml` returns a page's tags and texts one after the other. Since pages come from anybody, it
 * looks at each character a fixed number of times, whatever is left open or never ends.
 */
export interface HtmlTag {
  /** The name in lower case. */
  name: string;
  isEnd: boolean;
  attributes: Partial<Record<string, string>>;
}

/** The elements whose content is text up to their own end tag. */
const TEXT_ELEMENTS = new Set(["script", "style", "textarea", "title", "noscript", "template"]);

export function* readHtml(html: string): Generator<HtmlTag | string> {
  let position = 0;
  while (position < html.length) {
    const start = findMarkup(html, position);
    if (start > position) yield decodeHTML(html.slice(position, start));
    const end = html.startsWith("<!--", start) ? endOf(html, "-->", start + 4) : findTagEnd(html, start);
    // A tag or comment that never ends hides the rest of the page, as in a browser.
    if (end < 0) return;
    position = end;
    const tag = readTag(html.slice(start, end));
    if (!tag) continue;
    yield tag;
    if (tag.isEnd || !TEXT_ELEMENTS.has(tag.name)) continue;
    const ending = new RegExp(`</${tag.name}(?![a-z\\d])`, "gi");
    ending.lastIndex = position;
    const contentEnd = ending.exec(html)?.index ?? html.length;
    const content = html.slice(position, contentEnd);
    yield tag.name === "title" || tag.name === "textarea" ? decodeHTML(content) : content;
    position = contentEnd;
  }
}

/** Finds the next tag. A "<" that no name follows is an ordinary character, as in "Talla < 5". */
function findMarkup(html: string, from: number): number {
  const markup = /<[a-z/!?]/gi;
  markup.lastIndex = from;
  return markup.exec(html)?.index ?? html.length;
}

function endOf(html: string, ending: string, from: number): number {
  const start = html.indexOf(ending, from);
  return start < 0 ? -1 : start + ending.length;
}

/** Finds the end of a tag. A value in quotes may contain a ">". */
function findTagEnd(html: string, start: number): number {
  if (start === html.length) return -1;
  const marks = /[>"']/g;
  marks.lastIndex = start;
  for (let mark = marks.exec(html); mark; mark = marks.exec(html)) {
    if (mark[0] === ">") return mark.index + 1;
    const isValue = /=\s*$/.test(html.slice(Math.max(start, mark.index - 10), mark.index));
    if (!isValue) continue;
    marks.lastIndex = endOf(html, mark[0], mark.index + 1);
    if (marks.lastIndex <= mark.index) return -1;
  }
  return -1;
}

const ATTRIBUTE = /([^\s"'>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g;

function readTag(text: string): HtmlTag | undefined {
  const [, slash, name = ""] = /^<(\/?)([a-z][^\s/>]*)/i.exec(text) ?? [];
  if (!name) return undefined;
  const attributes: HtmlTag["attributes"] = Object.create(null);
  for (const [, key = "", ...values] of text.slice(1 + name.length).matchAll(ATTRIBUTE)) {
    attributes[key.toLowerCase()] ??= decodeHTMLAttribute(values.find((value) => value !== undefined) ?? "");
  }
  return { name: name.toLowerCase(), isEnd: slash === "/", attributes };
}

/** The elements that begin a new line on the screen. */
const LINE_ENDS = new Set(["br", "p", "div", "li", "tr", "h1", "h2", "h3", "h4", "h5", "h6"]);
export const HIDDEN_ELEMENTS: ReadonlySet<string> = new Set(["script", "style", "template", "noscript"]);

/** Returns what a person would read of a text that may contain tags, such as a product's description. */
export function readVisibleText(html: string): string {
  let text = "";
  let isHidden = false;
  for (const token of readHtml(html)) {
    if (typeof token === "string") text += isHidden ? "" : token;
    else if (LINE_ENDS.has(token.name)) text += "\n";
    isHidden = typeof token !== "string" && !token.isEnd && HIDDEN_ELEMENTS.has(token.name);
  }
  return text;
}
