import { useState } from "react";

interface Listed {
  id: string;
}

/** What is shown keeps its place, whatever it is listed after by now. What is new comes after it. */
export function keepOrder<Item extends Listed>(shown: readonly Item[], listed: readonly Item[]): readonly Item[] {
  if (shown.every(({ id }, place) => id === listed[place]?.id)) return listed;
  const current = new Map(listed.map((item) => [item.id, item]));
  const kept = shown.flatMap(({ id }) => {
    const item = current.get(id);
    current.delete(id);
    return item ? [item] : [];
  });
  return [...kept, ...current.values()];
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
