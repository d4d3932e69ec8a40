import { removeAccents, toLowerText, toText } from "./text";

/** Finds what people mean: "juan perez" finds «Pérez, Juan», and "123456" finds «12 34 56». */
export function matchesSearchQuery(searched: unknown, query: unknown): boolean {
  return createSearchMatcher(query)(searched);
}

/** For lists: reads the query once, however many rows there are. Both sides can be a text or a list of texts. */
export function createSearchMatcher(query: unknown): (searched: unknown) => boolean {
  const wanted = normalizeSearchText(joinPresent(query));
  if (!wanted) return () => true;
  const whole = { text: wanted, compactText: compact(wanted) };
  const words = wanted.split(" ").map((word) => ({ text: word, compactText: compact(word) }));
  return (searched) => {
    const text = normalizeSearchText(joinPresent(searched));
    const compactText = compact(text);
    const contains = (part: typeof whole) =>
      text.includes(part.text) || (part.compactText.length >= 2 && compactText.includes(part.compactText));
    return contains(whole) || words.every(contains);
  };
}

export function normalizeSearchText(text: unknown): string {
  return removeAccents(toLowerText(text))
    .replace(/[^a-z0-9@.]+/g, " ")
    .trim();
}

function joinPresent(value: unknown): unknown {
  return Array.isArray(value) ? value.filter(Boolean).map(toText).join(" ") : value;
}

function compact(normalizedText: string): string {
  return normalizedText.replace(/[ @.]/g, "");
}
