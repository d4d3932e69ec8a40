import { countSameEnds } from "../../core/rules/sameEnds";

/**
 * Cards lie in cells, row after row. While somebody reads, those that come in above get cells below zero, and all others
 * keep theirs: nothing moves in sight, and no card changes its column.
 */
export interface CardCells {
  columns: number;
  cardsAbove: number;
}

export const getRow = ({ columns, cardsAbove }: CardCells, place: number) => Math.floor((place - cardsAbove) / columns);

export const startsRow = ({ columns, cardsAbove }: CardCells, place: number) => (place - cardsAbove) % columns === 0;

/** The place in the list of a row's first card. */
export const getFirstPlace = ({ columns, cardsAbove }: CardCells, row: number) =>
  Math.max(0, row * columns + cardsAbove);

/** How many cards have to stand above in the changed list, so that the card at `place` stays in its cell. */
export function holdCard<Item>(
  { cardsAbove }: CardCells,
  place: number,
  before: readonly Item[],
  after: readonly Item[],
  readKey: (item: Item) => string,
): number {
  return cardsAbove + findAgain(place, before, after, readKey) - place;
}

/** The card's present place, or that of the one that followed it. */
function findAgain<Item>(
  place: number,
  before: readonly Item[],
  after: readonly Item[],
  readKey: (item: Item) => string,
): number {
  const [start, end] = countSameEnds(before, after);
  const held = before[place];
  if (place < start || !held) return place;
  if (place >= before.length - end) return place + after.length - before.length;
  const key = readKey(held);
  const found = after.findIndex((item) => readKey(item) === key);
  return found < 0 ? place : found;
}
