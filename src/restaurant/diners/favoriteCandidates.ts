import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import type { HistoryRow } from "../../customers/customerHistory/customerHistory";

/** A dish or drink that a diner has ordered before. */
export interface FavoriteCandidate {
  id: string;
  name: string;
}

const MOST_CANDIDATES = 30;

/** Dishes from these visits, each once, in the order of the visits. */
export function listFavoriteCandidates(visits: readonly HistoryRow[]): FavoriteCandidate[] {
  const found = new Map<string, string>();
  for (const item of visits.flatMap(({ record }) => asArray(record.items)).map(toFields)) {
    const id = firstText(item.productId, item.id);
    if (id && !found.has(id)) found.set(id, firstText(item.name) || "Plato o bebida");
  }
  return [...found].slice(0, MOST_CANDIDATES).map(([id, name]) => ({ id, name }));
}
