import { removeAccents, toLowerText } from "./text";

/** Finds what people mean: "juan perez" finds «Pérez, Juan», and "123456" finds «12 34 56». */
export function normalizeSearchText(text: unknown): string {
  return removeAccents(toLowerText(text))
    .replace(/[^a-z0-9\s@.]+/g, " ")
    .replace(/\s+/g, " ")
    .trim();
}

type Searchable = unknown | readonly unknown[];

export function matchesSearchQuery(searched: Searchable, query: Searchable): boolean {
  const wanted = normalizeSearchText(joinPresent(query));
  if (!wanted) return true;
  const text = normalizeSearchText(joinPresent(searched));
  if (!text) return false;
  const compactText = compact(text);
  const contains = (part: string) => {
    const compactPart = compact(part);
    return text.includes(part) || (compactPart.length >= 2 && compactText.includes(compactPart));
  };
  return contains(wanted) || wanted.split(" ").every(contains);
}

function joinPresent(value: Searchable): unknown {
  return Array.isArray(value) ? value.filter(Boolean).join(" ") : value;
}

function compact(text: string): string {
  return text.replace(/[\s@._-]/g, "");
}
