import { type KeyboardEvent, useState } from "react";
import { mergeFilterOrder, readFilterOrder, writeFilterOrder } from "./filterOrder";
import { moveToTarget } from "./moveToTarget";
import { reorderByKey } from "./reorderByKey";
import type { TouchReorderOptions } from "./touchReorderOptions";
import { useLongPress } from "./useLongPress";
import { useTouchReorder } from "./useTouchReorder";

interface FilterBarOptions<Item> {
  items: Item[];
  listId: string;
  /** The key under which this device keeps the order: one for each screen, store and profile. */
  storageKey: string;
  axis?: TouchReorderOptions["axis"];
  onModeChange?(isReorderMode: boolean): void;
}

/**
 * A row of filters in the order that the person gives it: hold a chip, then drag it; or press Shift with an arrow key.
 *
 *   <div data-quorvi-reorder-scroll={listId} data-quorvi-filter-reorder-mode={isReorderMode}>
 *     <button {...getItemProps(id)} data-quorvi-filter-option={id} />
 */
export function useReorderableFilterBar<Item extends { id: string }>({
  items,
  listId,
  storageKey,
  axis = "x",
  onModeChange,
}: FilterBarOptions<Item>) {
  const [saved, setSaved] = useState({ storageKey, ids: readFilterOrder(storageKey) });
  if (saved.storageKey !== storageKey) setSaved({ storageKey, ids: readFilterOrder(storageKey) });

  const byId = new Map(items.filter(({ id }) => id).map((item) => [item.id, item]));
  const order = mergeFilterOrder(saved.ids, [...byId.keys()]);
  const reorderOptions: TouchReorderOptions = {
    listId,
    axis,
    precisePlacement: true,
    // Only a long press begins a drag: otherwise the strip couldn't be scrolled.
    disabled: true,
    onMove(draggedId, targetId, placement) {
      const ids = moveToTarget(order, draggedId, targetId, placement);
      if (ids === order) return;
      writeFilterOrder(storageKey, ids);
      setSaved({ storageKey, ids });
    },
    onDragEnd: () => onModeChange?.(false),
  };
  const reorder = useTouchReorder(reorderOptions);
  const { draggingId } = reorder;

  const { getLongPressProps } = useLongPress<{ id: string }>({
    source: `${listId}LongPress`,
    disablePointerCapture: true,
    onLongPress({ context, event, point }) {
      reorder.beginDrag(context.id, event, { force: true, activateImmediately: true, point });
      onModeChange?.(true);
    },
  });

  const moveByKey = (id: string, event: KeyboardEvent) => {
    if (event.shiftKey && reorderByKey(id, event.key, reorderOptions)) event.preventDefault();
  };
  const getItemProps = (id: string) => ({
    ...reorder.getItemProps(id),
    ...getLongPressProps({ id }),
    "aria-grabbed": id === draggingId || undefined,
    "aria-keyshortcuts": axis === "y" ? "Shift+ArrowUp Shift+ArrowDown" : "Shift+ArrowLeft Shift+ArrowRight",
    onKeyDown: (event: KeyboardEvent) => moveByKey(id, event),
  });

  return {
    orderedItems: order.flatMap((id) => byId.get(id) ?? []),
    getItemProps,
    /** True from the long press to the end of its drag. A click on a chip then chooses nothing. */
    isReorderMode: draggingId !== "",
    draggingId,
    finishReorder: () => reorder.cancelDrag(),
  };
}
