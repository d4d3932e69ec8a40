import type { PressPoint } from "./longPressInput";
import { findReorderItems, readItemId } from "./reorderMarkup";

/** Where the items of a list lie, measured once, so that a drag over a long list only moves what it must. */
export interface ReorderLayout {
  items: LayoutItem[];
  /** How far the list has scrolled since it was measured. */
  scrolled: PressPoint;
}

interface LayoutItem {
  id: string;
  element: HTMLElement;
  box: DOMRect;
  ownStyle: { translate: string; transition: string; opacity: string };
}

const SHIFT_TRANSITION = "translate var(--quorvi-reorder-shift-time) cubic-bezier(0.2, 0.8, 0.2, 1)";
/** Less can't be seen. */
const MIN_SHIFT_PX = 0.5;

export function measureLayout(listId: string): ReorderLayout {
  const items = findReorderItems(listId).map((element) => {
    const { translate, transition, opacity } = element.style;
    const ownStyle = { translate, transition, opacity };
    return { id: readItemId(element), element, box: element.getBoundingClientRect(), ownStyle };
  });
  return { items, scrolled: { x: 0, y: 0 } };
}

/** A layout that was measured ahead, as long as the dragged item still has its size. The list may have scrolled. */
export function bringUpToDate(layout: ReorderLayout, draggedId: string): ReorderLayout | undefined {
  const item = layout.items.find(({ id }) => id === draggedId);
  if (!item?.element.isConnected) return undefined;
  const box = item.element.getBoundingClientRect();
  const hasSameSize = Math.abs(box.width - item.box.width) <= 1 && Math.abs(box.height - item.box.height) <= 1;
  if (!hasSameSize) return undefined;
  return { ...layout, scrolled: { x: item.box.left - box.left, y: item.box.top - box.top } };
}

/** The finger carries a copy of it. It stays in place, and keeps the focus. */
export function hideItem({ items }: ReorderLayout, draggedId: string): void {
  const item = items.find(({ id }) => id === draggedId);
  if (item) item.element.style.opacity = "0";
}

/** Moves the other items to where they would be if the dragged one were dropped on the target. */
export function showMove({ items }: ReorderLayout, draggedId: string, targetId: string): void {
  const from = items.findIndex(({ id }) => id === draggedId);
  const to = items.findIndex(({ id }) => id === targetId);
  items.forEach(({ element, box, ownStyle }, index) => {
    if (index === from) return;
    const step = Number(to <= index && index < from) - Number(from < index && index <= to);
    const place = items[index + step]?.box ?? box;
    const [x, y] = [place.left - box.left, place.top - box.top];
    const isShifted = Math.max(Math.abs(x), Math.abs(y)) >= MIN_SHIFT_PX;
    const translate = isShifted ? `${x}px ${y}px` : ownStyle.translate;
    if (element.style.translate !== translate) {
      Object.assign(element.style, { translate, transition: SHIFT_TRANSITION });
    }
  });
}

/** Puts the items back without an animation, which would start from a place where they no longer are. */
export function restoreItems({ items }: ReorderLayout): void {
  for (const { element, ownStyle } of items) Object.assign(element.style, ownStyle, { transition: "none" });
  // Laying out the page between the two changes keeps the items' own transition out of this.
  items[0]?.element.getBoundingClientRect();
  for (const { element, ownStyle } of items) element.style.transition = ownStyle.transition;
}
