import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, removeAccents, toText } from "../../core/rules/text";

interface SearchedText {
  text: string;
  compactText: string;
  words: string[];
}

/** The texts of each product. They are read once, however much is typed. */
const knownTexts = new WeakMap<object, SearchedText>();

/**
 * Returns whether a product matches the search. One wrong letter in a longer word is forgiven, since people type fast
 * when they choose many products for a report.
 */
export function matchesMovementProductSearch(product: object, query: string): boolean {
  const wanted = readText(query);
  const searched = knownTexts.get(product) ?? readText(listTexts(product).filter(Boolean).join(" "));
  knownTexts.set(product, searched);
  return (
    searched.text.includes(wanted.text) ||
    (wanted.compactText.length >= 2 && searched.compactText.includes(wanted.compactText)) ||
    wanted.words.every((word) => searched.words.some((candidate) => isNearMatch(word, candidate)))
  );
}

function readText(written: string): SearchedText {
  const text = removeAccents(written.trim().toLowerCase());
  return { text, compactText: text.replace(/[^a-z0-9]/g, ""), words: text.split(/\s+/).filter(Boolean) };
}

function listTexts(product: object): string[] {
  const fields = toFields(product);
  const { name, barcode, sku, code, category, categoryName, subcategory, subcategoryName } = fields;
  const named = [name, barcode, sku, code, category, categoryName, subcategory, subcategoryName];
  const listed = [...asArray(fields.categories), ...asArray(fields.tags)];
  const attributes = asArray(fields.attributes).map(toFields);
  return [...named, ...listed, ...attributes.flatMap((attribute) => [attribute.name, attribute.value])].map(nameEntry);
}

function nameEntry(entry: unknown): string {
  if (!isRecord(entry)) return toText(entry);
  const { name, label, value, categoryName, subcategoryName } = entry;
  return firstText(name, label, value, categoryName, subcategoryName);
}

const SHORTEST_FORGIVEN = 4;

function isNearMatch(wanted: string, word: string): boolean {
  if (wanted.includes(word) || word.includes(wanted)) return true;
  return wanted.length >= SHORTEST_FORGIVEN && differsInOneLetter(wanted, word);
}

/** Returns whether the words differ by one wrong, missing or extra letter. */
function differsInOneLetter(first: string, second: string): boolean {
  const [short, long] = first.length <= second.length ? [first, second] : [second, first];
  let same = 0;
  while (same < short.length && short[same] === long[same]) same++;
  return short.slice(same + (short.length === long.length ? 1 : 0)) === long.slice(same + 1);
}
