import { useRef, useState } from "react";
import { moveToTarget } from "./moveToTarget";
import { useTouchReorder } from "./useTouchReorder";

interface DraggedOrderOptions {
  listId: string;
  ids: string[];
  /** Hears of a drag at its end, and of each arrow key. */
  arrange: (ids: string[]) => void;
}

/**
 * For a column of which only the rows in sight are in the page, such as a `LongList`: its rows change places under the finger,
 * while everything around the list waits for the end of the drag.
 */
export function useDraggedOrder({ listId, ids, arrange }: DraggedOrderOptions) {
  const [shownIds, setShownIds] = useState<string[]>();
  /** A quick finger is gone before the last place is drawn. */
  const draggedIds = useRef<string[]>(undefined);
  const show = (next?: string[]) => {
    draggedIds.current = next;
    setShownIds(next);
  };
  const reorder = useTouchReorder({
    listId,
    axis: "y",
    onDragStart: () => show(ids),
    onMove(id, target) {
      const moved = moveToTarget(draggedIds.current ?? ids, id, target);
      if (draggedIds.current) show(moved);
      else arrange(moved);
    },
    onDragEnd({ reason }) {
      const moved = draggedIds.current ?? ids;
      show(undefined);
      if (reason === "release" && moved.some((id, place) => id !== ids[place])) arrange(moved);
    },
  });
  return { ...reorder, ids: shownIds ?? ids };
}
