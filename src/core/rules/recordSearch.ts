import { normalizeSearchText } from "./search";

/** All texts of one record, a line each. */
interface SearchText {
  text: string;
  /** Without the blanks that people forget or add. */
  compactText: string;
}

/**
 * Search in long lists, at every keystroke. A record is found when one of its texts is, as `matchesSearchQuery` judges.
 * Its texts are read once: that takes longer than all searches in them. Records and lists are replaced when they change.
 */
export function createRecordSearch<Item extends object>(listTexts: (item: Item) => readonly unknown[][]) {
  const knownItems = new WeakMap<Item, SearchText>();
  const knownLists = new WeakMap<readonly Item[], SearchText[]>();

  function readItem(item: Item): SearchText {
    const known = knownItems.get(item);
    if (known) return known;
    const texts = listTexts(item).map(toSearchText);
    const searchText = {
      text: texts.map(({ text }) => text).join("\n"),
      compactText: texts.map(({ compactText }) => compactText).join("\n"),
    };
    knownItems.set(item, searchText);
    return searchText;
  }

  /** Side by side with the list: looking each record up anew takes three times as long as the search. */
  function readList(items: readonly Item[]): SearchText[] {
    const known = knownLists.get(items);
    if (known) return known;
    const searchTexts = items.map(readItem);
    knownLists.set(items, searchTexts);
    return searchTexts;
  }

  return (items: readonly Item[], query: string): Item[] => {
    const matches = createMatcher(query);
    const searchTexts = readList(items);
    return items.filter((_, index) => {
      const searched = searchTexts[index];
      return searched !== undefined && matches(searched);
    });
  };
}

const READ_AT_ONCE = 100;

/** Reads what a search looks through while the page is idle, so that the first letter needn't wait for it. */
export function prepareRecordSearch<Item>(
  search: (items: readonly Item[], query: string) => Item[],
  items: readonly Item[],
): () => void {
  let next = 0;
  let handle = 0;
  const readSome = (idle: IdleDeadline) => {
    while (next < items.length && idle.timeRemaining() > 1) {
      search(items.slice(next, next + READ_AT_ONCE), "");
      next += READ_AT_ONCE;
    }
    if (next < items.length) handle = requestIdleCallback(readSome);
  };
  // Some browsers don't tell when they are idle.
  if (typeof requestIdleCallback !== "function") return () => {};
  handle = requestIdleCallback(readSome);
  return () => cancelIdleCallback(handle);
}

function createMatcher(query: string): (searched: SearchText) => boolean {
  const wanted = toSearchText([query]);
  const words = wanted.text.split(" ").map((word) => toSearchText([word]));
  const holdsWords = (searched: SearchText) => words.every((word) => contains(searched, word));
  return (searched) =>
    contains(searched, wanted) || (words.length > 1 && holdsWords(searched) && splitLines(searched).some(holdsWords));
}

function splitLines(searched: SearchText): SearchText[] {
  const compactTexts = searched.compactText.split("\n");
  return searched.text.split("\n").map((text, line) => ({ text, compactText: compactTexts[line] ?? "" }));
}

function toSearchText(parts: readonly unknown[]): SearchText {
  const text = normalizeSearchText(parts.filter(Boolean).join(" "));
  return { text, compactText: text.replace(/[ @.]/g, "") };
}

/** Where one text holds the other, their compact forms do too. Only a single letter is looked for as it stands. */
function contains(searched: SearchText, wanted: SearchText): boolean {
  return wanted.compactText.length >= 2
    ? searched.compactText.includes(wanted.compactText)
    : searched.text.includes(wanted.text);
}
