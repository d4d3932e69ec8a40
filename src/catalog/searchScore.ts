import { containsSearchText, type SearchText, toSearchText } from "../core/rules/search";
import { rememberLast } from "../core/runtime/rememberLast";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";

/** The texts by which buyers can find a product. */
export interface SearchFields {
  title: unknown;
  additionalValues?: readonly unknown[];
}

/**
 * Returns how well a product matches a query: 0 for no match, and the highest value if the title equals the query. The
 * texts of a `fields` object are prepared only once, so keep that object with the product to make each further letter
 * fast.
 */
export function scoreSearchMatch(fields: SearchFields, query: string): number {
  const { whole, words } = readQuery({ query });
  if (!whole.text) return 1;
  const { title, additional, all } = readFields(fields);
  const count = (text: SearchText) => words.filter((word) => containsSearchText(text, word)).length;

  if (title.text === whole.text) return 1_200;
  if (title.text.startsWith(whole.text)) return 1_100;
  if (containsSearchText(title, whole)) return 1_000;
  const titleHits = count(title);
  if (words.length > 1 && titleHits === words.length) return 900;
  const hasAllWords = count(all) === words.length;
  if (titleHits > 0 && hasAllWords) return 700 + 20 * titleHits;
  if (containsSearchText(additional, whole)) return 500;
  if (!hasAllWords) return 0;
  return words.length > 1 && count(additional) === words.length ? 400 : 250;
}

/** Lists the items that match the query, the best first. Equally good ones stay in their order. */
export function rankItemsBySearch<Item>(
  items: readonly Item[],
  query: string,
  getFields: (item: Item) => SearchFields,
): Item[] {
  return items
    .map((item) => ({ item, score: scoreSearchMatch(getFields(item), query) }))
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score)
    .map(({ item }) => item);
}

const readQuery = rememberLast(({ query }: { query: string }) => {
  const whole = toSearchText(query);
  const words = [...new Set(whole.text.split(" "))].filter(Boolean);
  return { whole, words: words.map(toSearchText) };
});

const readFields = rememberPerRecord(({ title, additionalValues = [] }: SearchFields) => {
  const parts = { title: toSearchText(title), additional: toSearchText(additionalValues) };
  return {
    ...parts,
    all: {
      text: `${parts.title.text} ${parts.additional.text}`.trim(),
      // Without spaces, the search also finds words that extend from the end of the title into the next text.
      compactText: parts.title.compactText + parts.additional.compactText,
    },
  };
});
