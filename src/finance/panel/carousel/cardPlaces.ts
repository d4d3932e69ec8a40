/** A card's position in widths of a card: 0 is in sight, -1 to its left, 1 to its right. */
export type CardSide = -1 | 1;

interface CarouselState {
  activeIndex: number;
  count: number;
  /**
   * Where the second of only two cards lies: on the side that the finger uncovers, or to which the last step moved it.
   */
  otherSide: CardSide;
}

/** The cards form a ring: the last one lies to the left of the first. */
export function getCardPosition(index: number, { activeIndex, count, otherSide }: CarouselState): number {
  const slot = (index - activeIndex + count) % count;
  if (slot === 0) return 0;
  if (count === 2) return otherSide;
  return slot === count - 1 ? -1 : slot;
}

/**
 * `offset` is how far the finger has dragged the cards, in percent of a card's width. The card in the middle is
 * slightly larger.
 */
export function getCardStyle(position: number, offset: number) {
  const distance = Math.abs(position + offset / 100);
  return {
    transform: `translateX(${position * 100 + offset}%) scale(${1 - Math.min(distance, 1) * 0.025})`,
    opacity: Math.max(0, 1 - distance * 0.18),
    visibility: Math.abs(position) <= 1 ? ("visible" as const) : ("hidden" as const),
  };
}
