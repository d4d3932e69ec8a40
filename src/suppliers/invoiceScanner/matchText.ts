import { removeAccents, toLowerText } from "../../core/rules/text";

/*
 * Compares names, whoever wrote them. Plurals, accents and small typing errors don't matter, but numbers do, since they
 * distinguish the sizes of a package.
 */

/** Words that don't help to tell products apart. */
const matchStopWords: ReadonlySet<string> = new Set(
  "de del el la las los para por un una und unds unidad unidades ref referencia producto".split(" "),
);

/** Returns the text in a form for comparing: "Tornillos 3mm" and "TORNILLO de 3 mm" give the same. */
export function normalizeMatchText(text: unknown): string {
  return removeAccents(toLowerText(text))
    .replace(/\d(?=[a-z])|[a-z](?=\d)/g, "$& ")
    .split(/[^a-z0-9]+/)
    .filter((word) => word && !matchStopWords.has(word))
    .map((word) => (word.length > 4 && word.endsWith("s") ? word.slice(0, -1) : word))
    .join(" ");
}

export const compactMatchText = (text: unknown) => normalizeMatchText(text).replaceAll(" ", "");

/** A word with the data for comparing it. All names that contain the word share one object. */
export interface MatchWord {
  text: string;
  pairs: Pairs;
  /** True for words that are long enough to be recognised despite a typing error. */
  isLong: boolean;
  isNumber: boolean;
}

/** A name that is prepared once for all its comparisons. */
export class MatchName {
  private knownPairs?: Pairs;

  constructor(
    /** The name as `normalizeMatchText` returns it. */
    readonly text: string,
    /**
     * The words of the name, each once. This is an array because a name has few words, and searching them is faster
     * than in a set.
     */
    readonly words: readonly MatchWord[],
  ) {}

  /** Computed when first needed, because most names share too few words to be compared this way. */
  get pairs(): Pairs {
    this.knownPairs ??= listPairs(this.text.replaceAll(" ", ""));
    return this.knownPairs;
  }
}

export class MatchVocabulary {
  private readonly words = new Map<string, MatchWord>();

  prepare(text: unknown): MatchName {
    const normalized = normalizeMatchText(text);
    const words: MatchWord[] = [];
    for (const written of normalized.split(" ")) {
      const word = this.getWord(written);
      if (written && !words.includes(word)) words.push(word);
    }
    return new MatchName(normalized, words);
  }

  private getWord(text: string): MatchWord {
    const known = this.words.get(text);
    if (known) return known;
    const word = { text, pairs: listPairs(text), isLong: /^[a-z]{5,}$/.test(text), isNumber: /^\d+$/.test(text) };
    this.words.set(text, word);
    return word;
  }
}

/** The overlapping pairs of characters in a text. They are sorted, so that two texts can be compared in one pass. */
type Pairs = Uint16Array;

/** A single character counts as a pair with an empty second place. */
function listPairs(compactText: string): Pairs {
  const codes = [...compactText].map((character) => Number.parseInt(character, 36) + 1);
  const pairs = new Uint16Array(codes.length > 1 ? codes.length - 1 : codes.length);
  return pairs.map((_, position) => (codes[position] ?? 0) * 37 + (codes[position + 1] ?? 0)).sort();
}

function comparePairs(a: Pairs, b: Pairs): number {
  if (a.length === 0 || b.length === 0) return 0;
  let shared = 0;
  for (let inA = 0, inB = 0; inA < a.length && inB < b.length; ) {
    const difference = (a[inA] ?? 0) - (b[inB] ?? 0);
    if (difference === 0) shared++;
    if (difference <= 0) inA++;
    if (difference >= 0) inB++;
  }
  return (2 * shared) / (a.length + b.length);
}

const TYPING_ERROR_ABOVE = 0.72;

/** Returns how likely two words are the same but for a typing error. Returns 0 when they aren't. */
export function compareMisspelt(a: MatchWord, b: MatchWord): number {
  if (!a.isLong || !b.isLong || Math.abs(a.text.length - b.text.length) > 1) return 0;
  const likeness = comparePairs(a.pairs, b.pairs);
  return likeness > TYPING_ERROR_ABOVE ? likeness : 0;
}

const PAIRS_WEIGHT = 0.2;

/** Rates how similar two names are, from 0 to 1. */
export function compareNames(description: MatchName, name: MatchName): number {
  const shared = countSharedWords(description.words, name.words);
  if (shared === 0) return 0;
  const likeness = compareWords(description, name, shared);
  return Math.min(1, Math.max(0, likeness + PAIRS_WEIGHT * comparePairs(description.pairs, name.pairs)));
}

/** Returns the highest similarity that two names can have when they share this many words. */
export function limitSimilarity(description: MatchName, name: MatchName, shared: number): number {
  const most = Math.min(shared, description.words.length, name.words.length);
  return compareWords(description, name, most) + PAIRS_WEIGHT;
}

function compareWords({ words: described }: MatchName, { words: named }: MatchName, shared: number): number {
  const coverage = shared / named.length;
  const jaccard = shared / (described.length + named.length - shared);
  return 0.55 * coverage + 0.25 * jaccard - (haveOtherNumbers(described, named) ? 0.25 : 0);
}

type Words = readonly MatchWord[];

/** Counts the words that two names share. A word with a typing error counts a little less than 1. */
function countSharedWords(described: Words, named: Words): number {
  const available = described.filter((word) => word.isLong && !named.includes(word));
  let shared = 0;
  for (const word of named) {
    if (described.includes(word)) shared += 1;
    else if (word.isLong && available.length > 0) shared += 0.85 * takeMisspelt(word, available);
  }
  return shared;
}

/**
 * Returns how similar the closest of the available words is, and removes that one from the list, so that it is used
 * only once.
 */
function takeMisspelt(word: MatchWord, available: MatchWord[]): number {
  let [closest, likeness] = [-1, 0];
  for (const [position, other] of available.entries()) {
    const found = compareMisspelt(word, other);
    if (found > likeness) [closest, likeness] = [position, found];
  }
  if (closest >= 0) available.splice(closest, 1);
  return likeness;
}

function haveOtherNumbers(described: Words, named: Words): boolean {
  let isNumbered = false;
  for (const word of named) {
    if (word.isNumber && described.includes(word)) return false;
    isNumbered ||= word.isNumber;
  }
  return isNumbered && described.some((word) => word.isNumber);
}
