/*
 * Finds out which item of a reorderable list a dragged finger points at, in three ways: by the
 * nearest stored place, by the element really under the point, or by the nearest other item along
 * one axis. The first and the last share one search for the smallest distance. Each gives
 * undefined when there is no item to choose.
 */
import type { PressPoint } from "./longPressInput";
import type { ReorderLayout } from "./reorderLayout";
import { findReorderItems, readItemId, selectReorderItem } from "./reorderMarkup";
import type { ReorderPlacement, TouchReorderOptions } from "./touchReorderOptions";

export interface DropTarget {
  id: string;
  placement?: ReorderPlacement;
}

/** The item whose place is nearest, which can be the dragged one's own. */
export function findNearestPlace({ items, scrolled }: ReorderLayout, point: PressPoint): DropTarget | undefined {
  // The boxes come from the layout and are not measured again here, so the point is moved by
  // `scrolled` to match them.
  const measuredPoint = { x: point.x + scrolled.x, y: point.y + scrolled.y };
  return findLeast(items, ({ box }) => {
    const center = { x: box.left + box.width / 2, y: box.top + box.height / 2 };
    return Math.hypot(center.x - measuredPoint.x, center.y - measuredPoint.y);
  });
}

export function findItemUnder(listId: string, { x, y }: PressPoint): DropTarget | undefined {
  const item = document.elementFromPoint(x, y)?.closest<HTMLElement>(selectReorderItem(listId));
  return item ? { id: readItemId(item) } : undefined;
}

/** The nearest other item along the axis, and on which side of it the point lies. */
export function findPlacement(
  { listId, axis }: TouchReorderOptions,
  draggedId: string,
  point: PressPoint,
): DropTarget | undefined {
  const others = findReorderItems(listId).flatMap((item) => {
    const { left, top, width, height } = item.getBoundingClientRect();
    // Measured from the item's middle: with top 100 and height 40, a point at y 130 gives 10,
    // hence "after". Exactly 0 is "after" too.
    const distance = axis === "y" ? point.y - top - height / 2 : point.x - left - width / 2;
    const id = readItemId(item);
    return id === draggedId ? [] : [{ id, distance }];
  });
  const nearest = findLeast(others, ({ distance }) => Math.abs(distance));
  return nearest && { id: nearest.id, placement: nearest.distance < 0 ? "before" : "after" };
}

function findLeast<Item>(items: Item[], measure: (item: Item) => number): Item | undefined {
  let least: Item | undefined;
  let leastValue = Number.POSITIVE_INFINITY;
  for (const item of items) {
    const value = measure(item);
    // Strictly less, so of two equally near items the earlier one stays.
    if (value < leastValue) [least, leastValue] = [item, value];
  }
  return least;
}
