import { type Fields, isRecord } from "../core/rules/cloudValues";
import { hasSameContent } from "../core/rules/fingerprint";

/**
 * Lays what somebody changed since they began over what holds now, which others may have changed meanwhile:
 *
 *   from ──(somebody's changes)──> changed
 *     └──(others' changes)──> onto ──(the same changes of somebody)──> the answer
 *
 * Records are laid member by member, and lists of records with ids record by record; other lists as a whole.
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
  if (isRecord(value) && isRecord(earlier) && isRecord(present)) return layChanges(value, earlier, present);
  if (isRecordList(value) && isRecordList(earlier) && isRecordList(present)) return layList(value, earlier, present);
  return value;
}

interface Item extends Fields {
  id: string;
}

const isRecordList = (value: unknown): value is Item[] =>
  Array.isArray(value) && value.every((item) => isRecord(item) && typeof item.id === "string");

/** In somebody's order, with what others added at the end. What either side took out stays out. */
function layList(mine: Item[], before: Item[], present: Item[]): Item[] {
  const find = (items: Item[], id: string) => items.find((item) => item.id === id);
  const kept = mine.flatMap((item) => {
    const [earlier, current] = [find(before, item.id), find(present, item.id)];
    if (!earlier) return item;
    return current ? layChanges(item, earlier, current) : [];
  });
  return [...kept, ...present.filter(({ id }) => !find(before, id) && !find(mine, id))];
}
