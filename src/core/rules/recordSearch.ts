import { normalizeSearchText } from "./search";

/** All texts of one record, a line each. */
interface SearchText {
  text: string;
  /** Without the blanks that people forget or add. */
  compactText: string;
  /** Which characters occur in it: a bit for each letter, and some that the others share. */
  characters: number;
}

/** Side by side with a list. The characters rule most records out, and stand close together. */
interface SearchList<Item> {
  items: readonly Item[];
  texts: SearchText[];
  characters: Int32Array;
}

/** Where in a list something was found. */
interface Findings {
  list: unknown;
  text: string;
  places: readonly number[];
}

/**
 * Search in long lists, at every keystroke. A record is found when one of its texts is, as `matchesSearchQuery` judges.
 * Its texts are read once: that takes longer than all searches in them. Records and lists are replaced when they change.
 */
export function createRecordSearch<Item extends object>(listTexts: (item: Item) => readonly unknown[][]) {
  const knownItems = new WeakMap<Item, SearchText>();
  const knownLists = new WeakMap<readonly Item[], SearchList<Item>>();
  let newestList = new WeakRef<readonly Item[]>([]);
  let last: Findings = { list: undefined, text: "", places: [] };

  function readItem(item: Item): SearchText {
    const known = knownItems.get(item);
    if (known) return known;
    const texts = listTexts(item).map(toSearchText);
    const searchText = {
      text: texts.map(({ text }) => text).join("\n"),
      compactText: texts.map(({ compactText }) => compactText).join("\n"),
      characters: texts.reduce((all, { characters }) => all | characters, 0),
    };
    knownItems.set(item, searchText);
    return searchText;
  }

  /**
   * Kept for the list: looking each record up anew takes three times as long as the search. One changed record makes a new
   * list of the same others, in the same order.
   */
  function readList(items: readonly Item[]): SearchList<Item> {
    const known = knownLists.get(items);
    if (known) return known;
    const before = knownLists.get(newestList.deref() ?? []);
    const characters = new Int32Array(items.length);
    let place = 0;
    const texts = items.map((item, index) => {
      if (before && before.items[place] !== item && before.items[place + 1] === item) place++;
      const isNext = before?.items[place] === item;
      const text = (isNext && before.texts[place]) || readItem(item);
      characters[index] = isNext ? (before.characters[place] ?? 0) : text.characters;
      if (isNext) place++;
      return text;
    });
    const list = { items, texts, characters };
    knownLists.set(items, list);
    if (items.length > READ_AT_ONCE) newestList = new WeakRef(items);
    return list;
  }

  return (items: readonly Item[], query: string): Item[] => {
    const wanted = toSearchText([query]);
    const list = readList(items);
    const hasCharacters = (place: number) => ((list.characters[place] ?? 0) & wanted.characters) === wanted.characters;
    if (/^[a-z]?$/.test(wanted.text)) return items.filter((_, place) => hasCharacters(place));
    const matches = createMatcher(wanted);
    const isFound = (place: number) => {
      const searched = hasCharacters(place) && list.texts[place];
      return searched && matches(searched);
    };
    // Whoever goes on typing finds less and less of the same.
    const goesOn = last.list === list && /^[a-z0-9 ]+$/.test(last.text) && wanted.text.startsWith(last.text);
    const places = goesOn ? last.places.filter(isFound) : findPlaces(items.length, isFound);
    last = { list, text: wanted.text, places };
    return places.map((place) => items[place] as Item);
  };
}

function findPlaces(count: number, isFound: (place: number) => unknown): number[] {
  const places: number[] = [];
  for (let place = 0; place < count; place++) if (isFound(place)) places.push(place);
  return places;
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
    else search(items, "");
  };
  // Some browsers don't tell when they are idle.
  if (typeof requestIdleCallback !== "function") return () => {};
  handle = requestIdleCallback(readSome);
  return () => cancelIdleCallback(handle);
}

function createMatcher(wanted: SearchText): (searched: SearchText) => boolean {
  const words = wanted.text.split(" ").map((word) => toSearchText([word]));
  const holdsWords = (searched: SearchText) => words.every((word) => contains(searched, word));
  const holdsWordsInLine = (searched: SearchText) =>
    holdsWords(searched) && (!searched.text.includes("\n") || splitLines(searched).some(holdsWords));
  return (searched) => contains(searched, wanted) || (words.length > 1 && holdsWordsInLine(searched));
}

function splitLines(searched: SearchText): SearchText[] {
  const compactTexts = searched.compactText.split("\n");
  return searched.text.split("\n").map((text, line) => ({ ...searched, text, compactText: compactTexts[line] ?? "" }));
}

function toSearchText(parts: readonly unknown[]): SearchText {
  const text = normalizeSearchText(parts.filter(Boolean).join(" "));
  // As a pattern, the three would take three times as long.
  const compactText = text.replaceAll(" ", "").replaceAll("@", "").replaceAll(".", "");
  return { text, compactText, characters: listCharacters(compactText) };
}

const LETTER_A = 97;
const LETTER_COUNT = 26;

function listCharacters(text: string): number {
  let characters = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    const letter = code - LETTER_A;
    characters |= 1 << (letter >= 0 && letter < LETTER_COUNT ? letter : LETTER_COUNT + (code % 6));
  }
  return characters;
}

/** Where one text holds the other, their compact forms do too. Only a single letter is looked for as it stands. */
function contains(searched: SearchText, wanted: SearchText): boolean {
  return wanted.compactText.length >= 2
    ? searched.compactText.includes(wanted.compactText)
    : searched.text.includes(wanted.text);
}
