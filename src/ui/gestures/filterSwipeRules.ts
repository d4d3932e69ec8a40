export type SwipeDirection = 1 | -1;

export const MIN_SWIPE_PX = 48;
export const SWIPE_DOMINANCE = 1.25;

/** A finger that goes left brings the next one (1), one that goes right the previous (-1). Anything else is no swipe. */
export function getFilterSwipeDirection(
  deltaX: number,
  deltaY: number,
  minDistance = MIN_SWIPE_PX,
  dominanceRatio = SWIPE_DOMINANCE,
): SwipeDirection | 0 {
  const distance = Math.abs(deltaX);
  if (distance < minDistance || distance < Math.abs(deltaY) * dominanceRatio) return 0;
  return deltaX < 0 ? 1 : -1;
}

/** The neighbouring filter. At either end it is the active filter itself, and with fewer than two there is none. */
export function getAdjacentFilterId(ids: string[], activeId: string, direction: SwipeDirection): string {
  const known = ids.filter(Boolean);
  if (known.length < 2) return "";
  const index = Math.max(0, known.indexOf(activeId)) + direction;
  return known[Math.min(Math.max(0, index), known.length - 1)] ?? "";
}

const IGNORED = [
  "input",
  "textarea",
  "select",
  '[contenteditable="true"]',
  '[data-quorvi-modal-backdrop="true"]',
  '[data-quorvi-filter-swipe-ignore="true"]',
  "[data-quorvi-reorder-scroll]",
].join();

/** Elements that use a sideways movement of the finger themselves. */
export function isFilterSwipeIgnoredTarget(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(IGNORED) !== null;
}
