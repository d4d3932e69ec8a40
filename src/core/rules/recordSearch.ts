import { normalizeSearchText } from "./search";

interface SearchText {
  text: string;
  /** Without the blanks that people forget or add. */
  compactText: string;
}

/**
 * Search in long lists, at every keystroke. A record is found when one of its texts is, as `matchesSearchQuery` judges.
 * Its texts are read once: that takes longer than all searches in them. Records are replaced when they change.
 */
export function createRecordSearch<Item extends object>(listTexts: (item: Item) => readonly unknown[][]) {
  const known = new WeakMap<Item, SearchText[]>();

  function readTexts(item: Item): SearchText[] {
    const texts = known.get(item) ?? listTexts(item).map(toSearchText);
    known.set(item, texts);
    return texts;
  }

  return (query: string): ((item: Item) => boolean) => {
    const wanted = toSearchText([query]);
    const words = wanted.text.split(" ").map((word) => toSearchText([word]));
    const matches = (searched: SearchText) =>
      contains(searched, wanted) || words.every((word) => contains(searched, word));
    return (item) => readTexts(item).some(matches);
  };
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
