import { useState } from "react";
import { countSameEnds } from "../../core/rules/sameEnds";

interface Listed {
  id: string;
}

const listIds = (items: readonly Listed[]) => items.map(({ id }) => id);

/** The new list in the order of the shown one. Items that are new come last. */
export function keepOrder<Item extends Listed>(shown: readonly Item[], listed: readonly Item[]): readonly Item[] {
  const [start, sameEnd] = countSameEnds(listIds(shown), listIds(listed));
  if (start === shown.length) return listed;
  // Each sale moves a few items among thousands. If one was added or removed, all that follow it have another place.
  const end = shown.length === listed.length ? sameEnd : 0;
  const moved = new Map(listed.slice(start, listed.length - end).map((item) => [item.id, item]));
  const kept = shown.slice(start, shown.length - end).flatMap(({ id }) => {
    const item = moved.get(id);
    moved.delete(id);
    return item ? [item] : [];
  });
  return [...listed.slice(0, start), ...kept, ...moved.values(), ...listed.slice(listed.length - end)];
}

interface Occasion {
  /** What the items were chosen by. */
  choice: string;
  isSelling: boolean;
}

/**
 * Nothing changes its place under a finger: not when the sales are read, nor when another till sells the last one. The list
 * is made anew when the person chooses among it by something else, and after each sale.
 */
export function useSteadyOrder<Item extends Listed>(
  listed: readonly Item[],
  { choice, isSelling }: Occasion,
): readonly Item[] {
  const [last, setLast] = useState({ listed, choice, isSelling, shown: listed });
  if (last.listed === listed && last.choice === choice && last.isSelling === isSelling) return last.shown;
  const isListedAnew = last.choice !== choice || (last.isSelling && !isSelling);
  const shown = isListedAnew ? listed : keepOrder(last.shown, listed);
  setLast({ listed, choice, isSelling, shown });
  return shown;
}
