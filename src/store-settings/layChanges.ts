import { type Fields, isRecord } from "../core/rules/cloudValues";
import { hasSameContent } from "../core/rules/fingerprint";

/**
 * Applies a person's changes to the current values, which others may have changed meanwhile:
 *
 *   from ──(the person's changes)──> changed
 *     └──(others' changes)──> onto ──(the person's changes)──> the result
 *
 * Records are joined field by field, even if two people have created one at the same time. Lists of records with ids are
 * joined record by record, and all other lists are replaced as a whole.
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
  const isBegun = earlier === undefined || isRecord(earlier);
  if (isRecord(value) && isBegun && isRecord(present)) return layChanges(value, earlier ?? {}, present);
  if (isRecordList(value) && isRecordList(earlier) && isRecordList(present)) return layList(value, earlier, present);
  return value;
}

/**
 * Returns what identifies an item of a list. Routes through the kitchen have no id and are identified by their dish,
 * which appears only once.
 */
const getKey = (item: Fields) => item.id ?? item.productId;

const isRecordList = (value: unknown): value is Fields[] =>
  Array.isArray(value) && value.every((item: unknown) => isRecord(item) && typeof getKey(item) === "string");

/**
 * Joins two versions of a list. It keeps the order of the person who changed it, and puts items that others have added
 * at the end. Items that either side has removed stay removed.
 */
function layList(mine: Fields[], before: Fields[], present: Fields[]): Fields[] {
  const find = (items: Fields[], key: unknown) => items.find((item) => getKey(item) === key);
  const kept = mine.flatMap((item): Fields[] => {
    const [earlier, current] = [find(before, getKey(item)), find(present, getKey(item))];
    if (!earlier) return [item];
    return current ? [layChanges(item, earlier, current)] : [];
  });
  return [...kept, ...present.filter((item) => !find(before, getKey(item)) && !find(mine, getKey(item)))];
}
