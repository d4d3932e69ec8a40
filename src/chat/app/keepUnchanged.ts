import type { Fields } from "../../core/rules/cloudValues";
import type { ChatThread } from "../records/chatThread";

/**
 * A new list in which whatever says the same as before is the same object, so that nothing is drawn anew for it. The list that was
 * there before, when all of it is the same.
 */
export function keepUnchanged<Item extends { id: string }>(
  now: readonly Item[],
  before: readonly Item[],
  merge: (item: Item, known: Item) => Item = (item, known) => (isSameData(item, known) ? known : item),
): readonly Item[] {
  if (now === before) return before;
  let byId: Map<string, Item> | undefined;
  const findKnown = (id: string, place: number) => {
    // Most of them stand where they stood.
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

/** For thousands of records that one and the same function has read: what is missing in one is missing in the other. */
function isSameData(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) return false;
  const names = Object.keys(one);
  if (names.length !== Object.keys(other).length) return false;
  return names.every((name) => isSameData((one as Fields)[name], (other as Fields)[name]));
}
