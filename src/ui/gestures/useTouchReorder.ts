import { useEffect, useLayoutEffect, useState } from "react";
import { createTouchReorderController } from "./touchReorderController";
import type { TouchReorder, TouchReorderOptions } from "./touchReorderOptions";

/**
 * Lets a person put a list in order, by finger, mouse or arrow keys:
 *
 *   <ul data-quorvi-reorder-scroll={listId}>
 *     <li {...getItemProps(id)}><button aria-label="Mover Café" {...getHandleProps(id)} /> Café</li>
 */
export function useTouchReorder(options: TouchReorderOptions): TouchReorder {
  const [draggingId, setDraggingId] = useState("");
  const [controller] = useState(() => createTouchReorderController(options, setDraggingId));
  useLayoutEffect(() => controller.update(options));
  useEffect(() => controller.dispose, [controller]);

  const { beginDrag, cancelDrag, getHandleProps } = controller;
  const getItemProps: TouchReorder["getItemProps"] = (id) => ({
    "data-quorvi-reorder-list": options.listId,
    "data-quorvi-reorder-item": id,
    "data-quorvi-reorder-dragging": id === draggingId ? "true" : undefined,
  });
  return { draggingId, getItemProps, getHandleProps, beginDrag, cancelDrag };
}
