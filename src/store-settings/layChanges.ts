import { type Fields, isRecord } from "../core/rules/cloudValues";
import { hasSameContent } from "../core/rules/fingerprint";

/**
 * Lays what somebody changed since they began over what holds now, which others may have changed meanwhile:
 *
 *   from ──(somebody's changes)──> changed
 *     └──(others' changes)──> onto ──(the same changes of somebody)──> the answer
 *
 * Records are laid member by member, also where two people began one at the same time, and lists of records with ids record
 * by record; other lists as a whole.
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

/** A route through the kitchen goes by its dish, of which there is one in the list. */
const getKey = (item: Fields) => item.id ?? item.productId;

const isRecordList = (value: unknown): value is Fields[] =>
  Array.isArray(value) && value.every((item: unknown) => isRecord(item) && typeof getKey(item) === "string");

/** In somebody's order, with what others added at the end. What either side took out stays out. */
function layList(mine: Fields[], before: Fields[], present: Fields[]): Fields[] {
  const find = (items: Fields[], key: unknown) => items.find((item) => getKey(item) === key);
  const kept = mine.flatMap((item): Fields[] => {
    const [earlier, current] = [find(before, getKey(item)), find(present, getKey(item))];
    if (!earlier) return [item];
    return current ? [layChanges(item, earlier, current)] : [];
  });
  return [...kept, ...present.filter((item) => !find(before, getKey(item)) && !find(mine, getKey(item)))];
}
