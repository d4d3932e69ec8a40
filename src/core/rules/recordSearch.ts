import { mapInSlices, type SlicedWork, workAtOnce } from "../runtime/slices";
import { createPairNotes, listPairKeys, type PairBlock } from "./characterPairs";
import { countSameEnds } from "./sameEnds";
import { normalizeSearchText } from "./search";
import { toText } from "./text";

/** All texts of one record, a line each. */
interface SearchText {
  text: string;
  /** The text without blanks, which people forget or add. */
  compactText: string;
}

interface NotedText extends SearchText {
  /** The length of the record's name, with which the compact text begins. */
  nameLength: number;
  /** The block of character pairs in which this text has one bit, and which bit that is. */
  block: PairBlock;
  bit: number;
}

/**
 * Search in long lists, at every keystroke. A record is found when one of its texts is, as `matchesSearchQuery` judges.
 * Its texts are read once: that takes longer than all searches in them. Records and lists are replaced when they change.
 *
 * What is found stays in the list's order. With `getName`, which gives the first of the texts, names that begin with the very
 * words come first, then those that have them anywhere, then what was found by another text.
 */
export function createRecordSearch<Item extends object>(
  listTexts: (item: Item) => readonly unknown[][],
  getName?: (item: Item) => string,
) {
  const knownItems = new WeakMap<Item, NotedText>();
  const knownLists = new WeakMap<readonly Item[], readonly NotedText[]>();
  let newestList = new WeakRef<readonly Item[]>([]);
  const notePairs = createPairNotes();

  function readItem(item: Item): NotedText {
    const known = knownItems.get(item);
    if (known) return known;
    const texts = listTexts(item).map(toSearchText);
    const text = texts.map((line) => line.text).join("\n");
    const compactText = texts.map((line) => line.compactText).join("\n");
    const { block, bit } = notePairs(compactText);
    const nameLength = toSearchText([getName?.(item)]).compactText.length;
    const searchText = { text, compactText, nameLength, block, bit };
    knownItems.set(item, searchText);
    return searchText;
  }

  /**
   * The texts are kept with the list: looking up each record again takes three times as long as the search. After a
   * change of one record, the new list has the same others before and after it.
   */
  function* readList(items: readonly Item[]): SlicedWork<readonly NotedText[]> {
    const known = knownLists.get(items);
    if (known) return known;
    const before = newestList.deref() ?? [];
    const textsBefore = knownLists.get(before) ?? [];
    const [start, end] = countSameEnds(before, items);
    const changed = yield* mapInSlices(items.slice(start, items.length - end), readItem);
    const texts = textsBefore.slice(0, start).concat(changed, textsBefore.slice(before.length - end));
    knownLists.set(items, texts);
    if (items.length > FEW) newestList = new WeakRef(items);
    return texts;
  }

  /**
   * Ends the search after `limit` records, for a list that shows only a dozen of thousands. Other conditions belong in
   * `isWanted`, since each filtered list would have to be read anew.
   */
  function search(
    items: readonly Item[],
    query: string,
    limit = Number.POSITIVE_INFINITY,
    isWanted: (item: Item) => boolean = () => true,
  ): Item[] {
    const wanted = toSearchText([query]);
    const words = wanted.text.split(" ").map((word) => toSearchText([word]));
    const keys = words.flatMap(({ compactText }) => listPairKeys(compactText));
    // For such a short query the pairs say everything.
    const matches = /^[a-z0-9]{0,2}$/.test(wanted.text) ? () => true : createMatcher(wanted, words);
    const texts = workAtOnce(readList(items));
    // A single letter finds nearly all there are, and says nothing yet.
    const isRanked = getName !== undefined && wanted.text.length > 1;
    const [first, named, others]: [Item[], Item[], Item[]] = [[], [], []];
    for (let place = 0; place < items.length && first.length < limit; place++) {
      const [text, item] = [texts[place] as NotedText, items[place] as Item];
      if (!canHold(text, keys) || !matches(text) || !isWanted(item)) continue;
      if (!isRanked || beginsWith(text, wanted)) first.push(item);
      else if (isNamed(text, words)) named.push(item);
      else others.push(item);
    }
    return isRanked ? first.concat(named, others).slice(0, limit) : first;
  }

  /** `read` reads beforehand what a search looks through, so that the first letter needn't wait for it. */
  return Object.assign(search, { read: readList });
}

/** Lists of what is in view come and go beside the long one. */
const FEW = 100;

function canHold({ block, bit }: NotedText, keys: readonly number[]): boolean {
  for (const key of keys) if (((block[key] ?? 0) & bit) === 0) return false;
  return true;
}

function createMatcher(wanted: SearchText, words: readonly SearchText[]): (searched: SearchText) => boolean {
  const holdsWords = (searched: SearchText) => words.every((word) => contains(searched, word));
  const holdsWordsInLine = (searched: SearchText) =>
    holdsWords(searched) && (!searched.text.includes("\n") || splitLines(searched).some(holdsWords));
  return (searched) => contains(searched, wanted) || (words.length > 1 && holdsWordsInLine(searched));
}

/** Whole words only: "sal" doesn't find «Salsa». */
function beginsWith({ text, compactText }: SearchText, words: SearchText): boolean {
  // The compact text has just been read, and rules out nearly all.
  if (!compactText.startsWith(words.compactText)) return false;
  return text.startsWith(words.text) && /^\s?$/.test(text.charAt(words.text.length));
}

function isNamed({ compactText, nameLength }: NotedText, words: readonly SearchText[]): boolean {
  for (const { compactText: word } of words) {
    const start = compactText.indexOf(word);
    if (start < 0 || start + word.length > nameLength) return false;
  }
  return true;
}

function splitLines({ text, compactText }: SearchText): SearchText[] {
  const compactTexts = compactText.split("\n");
  return text.split("\n").map((line, place) => ({ text: line, compactText: compactTexts[place] ?? "" }));
}

function toSearchText(parts: readonly unknown[]): SearchText {
  const text = normalizeSearchText(parts.filter(Boolean).map(toText).join(" "));
  // A regular expression for the three signs would take three times as long.
  return { text, compactText: text.replaceAll(" ", "").replaceAll("@", "").replaceAll(".", "") };
}

/** If one text contains the other, so do their compact forms. Only a single letter is searched as it stands. */
function contains(searched: SearchText, wanted: SearchText): boolean {
  return wanted.compactText.length >= 2
    ? searched.compactText.includes(wanted.compactText)
    : searched.text.includes(wanted.text);
}
