import { HIDDEN_ELEMENTS, type HtmlTag, readHtml } from "./readHtml";

/** A thing that a page describes for search engines, in the names of schema.org: a product, an offer, a list … */
export type SchemaRecord = Partial<Record<string, unknown>>;

/** The parts of a page that are meant for programs. */
export interface WebPage {
  url: string;
  title: string;
  /** What the page describes in JSON-LD, and what it marks in the visible text. */
  described: { jsonLd: unknown[]; microdata: SchemaRecord[] };
  /** The page's meta tags by `property` or `name`, in lower case. The first of each name counts. */
  meta: Partial<Record<string, string>>;
  links: PageLink[];
}

export interface PageLink {
  url: string;
  isNext: boolean;
}

/** More links than any page for people has. Each one costs time. */
const MOST_LINKS = 5_000;
/** Deeper than any page for people is nested. What lies deeper is treated as if it were at this level. */
const MOST_LEVELS = 128;
const VOID_ELEMENTS = new Set("area base br col embed hr img input link meta param source track wbr".split(" "));

/** An element that isn't closed yet. */
interface OpenElement {
  name: string;
  /** The thing that the element describes. */
  item?: SchemaRecord;
  /** Set when the element's text is a property of the thing around it. */
  property?: { names: string[]; item: SchemaRecord; textStart: number };
}

export function readPage(html: string, url: string): WebPage {
  const page: WebPage = {
    url,
    title: "",
    described: { jsonLd: [], microdata: [] },
    meta: Object.create(null),
    links: [],
  };
  const open: OpenElement[] = [];
  const texts: string[] = [];
  let last: HtmlTag | undefined;

  const close = ({ property }: OpenElement) => {
    if (property) addProperty(property.item, property.names, joinTexts(texts, property.textStart));
  };
  for (const token of readHtml(html)) {
    if (typeof token === "string") {
      if (last?.name === "title" && !last.isEnd) page.title ||= token.trim();
      else if (last && isJsonLd(last)) page.described.jsonLd.push(readJson(token));
      else if (token && (!last || last.isEnd || !HIDDEN_ELEMENTS.has(last.name))) texts.push(token);
      continue;
    }
    last = token;
    if (token.isEnd) {
      const place = open.findLastIndex(({ name }) => name === token.name);
      if (place >= 0) for (const element of open.splice(place).reverse()) close(element);
      continue;
    }
    noteHead(page, token);
    const element = describe(page, open.findLast(({ item }) => item)?.item, token, texts.length);
    if (!VOID_ELEMENTS.has(token.name) && open.length < MOST_LEVELS) open.push(element);
    else close(element);
  }
  for (const element of open.reverse()) close(element);
  return page;
}

const isJsonLd = ({ name, isEnd, attributes }: HtmlTag) =>
  name === "script" && !isEnd && /^application\/ld\+json/i.test(attributes.type?.trim() ?? "");

/** Parses JSON-LD. Line breaks inside texts are the most common fault of pages, so they are replaced. */
function readJson(text: string): unknown {
  try {
    return JSON.parse(text.replace(/\p{Cc}+/gu, " "));
  } catch {
    return undefined;
  }
}

function noteHead(page: WebPage, { name, attributes }: HtmlTag): void {
  if (name === "meta") {
    const key = (attributes.property ?? attributes.name ?? "").toLowerCase();
    if (key) page.meta[key] ??= attributes.content ?? "";
  }
  if ((name !== "a" && name !== "link") || page.links.length >= MOST_LINKS) return;
  const url = resolveAddress(attributes.href, page.url);
  const isNext = /(^|\s)next(\s|$)/i.test(attributes.rel ?? "");
  if (url && (name === "a" || isNext)) page.links.push({ url, isNext });
}

/** Returns the full address. Empty for what no browser would open as a page. */
export function resolveAddress(address: unknown, base: string): string {
  if (typeof address !== "string" || !address.trim() || !URL.canParse(address.trim(), base)) return "";
  const url = new URL(address.trim(), base);
  url.hash = "";
  return /^https?:$/.test(url.protocol) ? url.href : "";
}

/** Records what an element's attributes say about a thing, unless only the element's text will tell. */
function describe(page: WebPage, around: SchemaRecord | undefined, tag: HtmlTag, textStart: number): OpenElement {
  const { name, attributes } = tag;
  const names = [...new Set(attributes.itemprop?.split(/\s+/).filter(Boolean))];
  if (attributes.itemscope !== undefined) {
    // The object has no prototype, since the page chooses the names.
    const item: SchemaRecord = Object.assign(Object.create(null), { "@type": attributes.itemtype?.trim() ?? "" });
    if (around && names.length) addProperty(around, names, item);
    else page.described.microdata.push(item);
    return { name, item };
  }
  if (!around || names.length === 0) return { name };
  const value = readValue(tag, page.url);
  if (value === undefined) return { name, property: { names, item: around, textStart } };
  addProperty(around, names, value);
  return { name };
}

/** Returns undefined when the value is the element's text. */
function readValue({ name, attributes }: HtmlTag, base: string): string | undefined {
  if (attributes.content !== undefined) return attributes.content;
  if (name === "a" || name === "link" || name === "area") return resolveAddress(attributes.href, base);
  // Pictures that load late have a placeholder in `src` until then.
  if (name === "img" || name === "source") return resolveAddress(attributes["data-src"] ?? attributes.src, base);
  if (name === "data" || name === "meter") return attributes.value;
  return name === "time" ? attributes.datetime : undefined;
}

/** Adds a value to a thing. A second value turns the property into a list, as in JSON-LD. */
function addProperty(item: SchemaRecord, names: string[], value: unknown): void {
  for (const name of names) {
    const known = item[name];
    if (known === undefined) item[name] = value;
    else if (Array.isArray(known)) known.push(value);
    else item[name] = [known, value];
  }
}

const LONGEST_TEXT = 5_000;

function joinTexts(texts: string[], start: number): string {
  let joined = "";
  for (let index = start; index < texts.length && joined.length < LONGEST_TEXT; index++) joined += texts[index];
  return joined.slice(0, LONGEST_TEXT).trim();
}
