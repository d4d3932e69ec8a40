import type { ReorderPlacement } from "./touchReorderOptions";

/**
 * The order after one item was dragged onto another: it goes before or after it, or takes its place when neither is said.
 * The same list comes back when nothing changes.
 */
export function moveToTarget(
  ids: string[],
  draggedId: string,
  targetId: string,
  placement?: ReorderPlacement,
): string[] {
  const targetIndex = ids.indexOf(targetId);
  if (draggedId === targetId || targetIndex < 0 || !ids.includes(draggedId)) return ids;
  const moved = ids.filter((id) => id !== draggedId);
  const index = placement ? moved.indexOf(targetId) + Number(placement === "after") : targetIndex;
  moved.splice(index, 0, draggedId);
  return moved.every((id, place) => id === ids[place]) ? ids : moved;
}
