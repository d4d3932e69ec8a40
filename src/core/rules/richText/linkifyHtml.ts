/*
 * Turns bare http and https addresses in the text of an HTML fragment into links. The fragment is
 * parsed and its text nodes are gathered. Each one outside an anchor then gives way to pieces of
 * text and new anchors, and the body is written out again. Without a DOMParser or a match, the
 * HTML comes back as it was.
 */
import { decodePathSegment, splitPath } from "../../settings/storeAddresses";
import { resolvePageHttpUrl } from "../safeAddresses";
import { parseMarkup } from "./parseMarkup";

const ADDRESS = /https?:\/\/[^\s<>"']+/gi;
/** These signs at the end of an address belong to the sentence. */
const SENTENCE_ENDS = "),.;!?";
const LONGEST_PAGE_NAME = 42;

/** Makes links of the addresses that stand in a text. */
export function linkifyHtml(html: string): string {
  if (typeof DOMParser === "undefined" || html.search(ADDRESS) < 0) return html;
  const body = parseMarkup(html);
  for (const text of listTexts(body)) {
    if (!text.parentElement?.closest("a")) text.replaceWith(...splitAddresses(text.data, body.ownerDocument));
  }
  return body.innerHTML || html;
}

function listTexts(body: HTMLElement): Text[] {
  // The nodes are gathered before any is replaced: a walker standing on a node that has left the
  // tree finds no next one.
  const walker = body.ownerDocument.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts;
}

function splitAddresses(text: string, page: Document): (string | HTMLElement)[] {
  const parts: (string | HTMLElement)[] = [];
  let end = 0;
  for (const { 0: run, index } of text.matchAll(ADDRESS)) {
    const address = trimSentenceEnd(run);
    const href = resolvePageHttpUrl(address);
    if (!href) continue;
    const link = page.createElement("a");
    Object.assign(link, { href, target: "_blank", rel: "noopener noreferrer", textContent: getLinkLabel(href) });
    parts.push(text.slice(end, index), link);
    // Counts the trimmed address, not the whole run, so the signs cut off its end open the next
    // piece of text. A refused address never gets here and stays in that piece too.
    end = index + address.length;
  }
  return [...parts, text.slice(end)];
}

function trimSentenceEnd(run: string): string {
  let { length } = run;
  while (SENTENCE_ENDS.includes(run.charAt(length - 1))) length--;
  return run.slice(0, length);
}

/** "instagram.com / laesquina": where it leads, in few words. */
function getLinkLabel(href: string): string {
  const { hostname, pathname } = new URL(href);
  const page = decodePathSegment(splitPath(pathname).at(-1) ?? "");
  return page ? `${hostname} / ${page.slice(0, LONGEST_PAGE_NAME)}` : hostname;
}
