import { type Fields, isRecord } from "../core/rules/cloudValues";
import { hasSameContent } from "../core/rules/fingerprint";

/**
 * Applies a person's changes to the current values, which others may have changed meanwhile:
 *
 *   from ──(the person's changes)──> changed
 *     └──(others' changes)──> onto ──(the person's changes)──> the result
 *
 * Records are joined field by field, even if two people have created one at the same time. Lists of texts, and of records
 * that can be told apart, are joined item by item. All other lists are replaced as a whole.
 */
export function layChanges<Values extends object>(changed: Values, from: Values, onto: Values): Values {
  const [mine, before, answer] = [changed as Fields, from as Fields, { ...onto } as Fields];
  for (const name of new Set([...Object.keys(mine), ...Object.keys(before)])) {
    answer[name] = layValue(mine[name], before[name], answer[name]);
  }
  return answer as Values;
}

function layValue(value: unknown, earlier: unknown, present: unknown): unknown {
  if (hasSameContent(value, earlier)) return present;
  if (hasSameContent(earlier, present)) return value;
  const isBegun = earlier === undefined || isRecord(earlier);
  if (isRecord(value) && isBegun && isRecord(present)) return layChanges(value, earlier ?? {}, present);
  if (!isItemList(value) || !isItemList(present)) return value;
  if (isItemList(earlier)) return layList(value, earlier, present);
  // Two people have begun the list at the same time. Texts are often a choice among all, which stays one person's.
  return earlier === undefined && value.every(isRecord) ? layList(value, [], present) : value;
}

type Item = Fields | string;

/**
 * Returns what identifies an item of a list. Routes through the kitchen have no id and are identified by their dish,
 * which appears only once, lines of a recipe by their supply, and links by their address.
 */
const getKey = (item: unknown) => (isRecord(item) ? (item.id ?? item.productId ?? item.componentId ?? item.url) : item);

const isItemList = (value: unknown): value is Item[] =>
  Array.isArray(value) && value.every((item: unknown) => typeof getKey(item) === "string");

/** Of two items with the same key, the first counts. */
const indexItems = (items: readonly Item[]) => new Map(items.toReversed().map((item) => [getKey(item), item]));

/**
 * Joins two versions of a list. It keeps the order of the person who changed it, and puts each item that others have added
 * before the one that follows it there, or at the end. Items that either side has removed stay removed.
 */
function layList(mine: Item[], before: Item[], present: Item[]): Item[] {
  const [known, current] = [indexItems(before), indexItems(present)];
  const kept = mine.flatMap((item): Item[] => {
    const [earlier, held] = [known.get(getKey(item)), current.get(getKey(item))];
    if (earlier === undefined) return [item];
    if (isRecord(item) && isRecord(earlier) && isRecord(held)) return [layChanges(item, earlier, held)];
    return held === undefined ? [] : [item];
  });

  const keptKeys = new Set(kept.map(getKey));
  const added = new Map<unknown, Item[]>();
  let waiting: Item[] = [];
  for (const item of present) {
    const key = getKey(item);
    if (keptKeys.has(key)) {
      added.set(key, waiting);
      waiting = [];
    } else if (!known.has(key)) waiting.push(item);
  }
  const joined = kept.flatMap((item) => {
    const others = added.get(getKey(item)) ?? [];
    // Two new links can both lack an address.
    added.delete(getKey(item));
    return [...others, item];
  });
  return [...joined, ...waiting];
}
