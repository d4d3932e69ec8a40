import { removeAccents, toLowerText, toText } from "./text";

/** Finds what people mean: "juan perez" finds «Pérez, Juan», and "123456" finds «12 34 56». */
export function matchesSearchQuery(searched: unknown, query: unknown): boolean {
  return createSearchMatcher(query)(searched);
}

/**
 * Prepares a search through a list: the query is read once for all rows. Both sides can be a text or a list of texts.
 */
export function createSearchMatcher(query: unknown): (searched: unknown) => boolean {
  const wanted = toSearchText(query);
  if (!wanted.text) return () => true;
  const words = wanted.text.split(" ").map(toSearchText);
  return (searched) => {
    const text = toSearchText(searched);
    return containsSearchText(text, wanted) || words.every((word) => containsSearchText(text, word));
  };
}

/** The text to compare, also without blanks, so that "ab 12" and "ab-12" find «AB12». */
export interface SearchText {
  text: string;
  compactText: string;
}

export function toSearchText(searched: unknown): SearchText {
  const text = normalizeSearchText(joinPresent(searched));
  return { text, compactText: text.replace(/[ @.]/g, "") };
}

export function containsSearchText(whole: SearchText, part: SearchText): boolean {
  return (
    whole.text.includes(part.text) || (part.compactText.length >= 2 && whole.compactText.includes(part.compactText))
  );
}

export function normalizeSearchText(text: unknown): string {
  return removeAccents(toLowerText(text))
    .replace(/[^a-z0-9@.]+/g, " ")
    .trim();
}

function joinPresent(value: unknown): unknown {
  return Array.isArray(value) ? value.filter(Boolean).map(toText).join(" ") : value;
}
