import type { Fields } from "../../core/rules/cloudValues";
import type { ChatThread } from "../records/chatThread";

/**
 * Returns the new list, but keeps the known object of every unchanged item, so that it isn't rendered again. Returns
 * the old list itself when nothing has changed.
 */
export function keepUnchanged<Item extends { id: string }>(
  now: readonly Item[],
  before: readonly Item[],
  merge: (item: Item, known: Item) => Item = (item, known) => (isSameData(item, known) ? known : item),
): readonly Item[] {
  if (now === before) return before;
  let byId: Map<string, Item> | undefined;
  const findKnown = (id: string, place: number) => {
    // Most items are still in the same position.
    if (before[place]?.id === id) return before[place];
    byId ??= new Map(before.map((item) => [item.id, item]));
    return byId.get(id);
  };
  const kept = now.map((item, place) => {
    const known = findKnown(item.id, place);
    return known && known !== item ? merge(item, known) : item;
  });
  return kept.length === before.length && kept.every((item, place) => item === before[place]) ? before : kept;
}

export const keepUnchangedThreads = (
  now: readonly ChatThread[],
  before: readonly ChatThread[],
): readonly ChatThread[] =>
  keepUnchanged(now, before, (thread, known) => {
    const messages = keepUnchanged(thread.messages, known.messages) as ChatThread["messages"];
    const merged = { ...thread, messages };
    return isSameData(merged, known) ? known : merged;
  });

/**
 * Compares two records that were read by the same function. There can be thousands, so this relies on both having the
 * same fields.
 */
function isSameData(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) return false;
  const names = Object.keys(one);
  if (names.length !== Object.keys(other).length) return false;
  return names.every((name) => isSameData((one as Fields)[name], (other as Fields)[name]));
}
