/*
 * Holds the settings of one list and at most one drag at a time. A press on a handle goes through
 * beginDrag, which ends the drag before it and gives the new one a getter, so that options passed
 * to update also reach a drag under way. Arrow keys skip the drag and move the item directly.
 * Measuring ahead starts with update, not with creation, and dispose ends both the drag and a
 * measurement still waiting for its frame.
 */
import "./reorder.css";
import { hasPointerEvents, type PressEvent, readContact } from "./longPressInput";
import { reorderByKey } from "./reorderByKey";
import { beginReorderDrag } from "./reorderDrag";
import { bringUpToDate, measureLayout, type ReorderLayout } from "./reorderLayout";
import {
  type BeginDragExtra,
  type ReorderHandleProps,
  type ReorderSettings,
  type TouchReorderOptions,
  touchReorderDefaults,
} from "./touchReorderOptions";

const HANDLE = '[data-quorvi-reorder-handle="true"]';
const CONTROLS = 'input, textarea, select, button, a, [contenteditable="true"], [data-quorvi-reorder-ignore="true"]';

/** Lets a person put the items of one list in order. The list's owner hears of each move and changes the order. */
export function createTouchReorderController(
  initialOptions: TouchReorderOptions,
  onDraggingChange: (id: string) => void,
) {
  let settings: ReorderSettings = { ...touchReorderDefaults, ...initialOptions };
  let endDrag: ((reason: string) => void) | undefined;
  // No state has this empty key, so the first update isn't skipped, and neither is one after
  // dispose.
  let preparedFor = "";
  let preparation = 0;
  let preparedLayout: ReorderLayout | undefined;

  function update(options: TouchReorderOptions): void {
    const next = { ...touchReorderDefaults, ...options };
    // Ended while the old settings still hold, so that a caller who was told of the drag also
    // hears that it is over.
    if (next.trackDraggingState !== settings.trackDraggingState) endDrag?.("unmount");
    settings = next;
    prepareLayout();
  }

  /** Measures the list once for each of its states, after the browser has drawn it. */
  function prepareLayout(): void {
    const { listId, disabled, deferMoveUntilRelease, prepareLayoutOnEnable, layoutVersion } = settings;
    const isWanted = Boolean(listId && !disabled && deferMoveUntilRelease && prepareLayoutOnEnable);
    const wantedFor = JSON.stringify([isWanted, listId, layoutVersion]);
    if (wantedFor === preparedFor) return;
    preparedFor = wantedFor;
    cancelAnimationFrame(preparation);
    preparedLayout = undefined;
    if (!isWanted) return;
    preparation = requestAnimationFrame(() => {
      preparedLayout = measureLayout(listId);
    });
  }

  function beginDrag(id: string, event: PressEvent, extra: BeginDragExtra = {}): void {
    const { listId, disabled, activateOnPress, deferMoveUntilRelease } = settings;
    const { force = false, activateImmediately = activateOnPress, point } = extra;
    const contact = readContact(event);
    // force skips the checks of the press, but not those for an id and a list.
    const isMeant = force || (!disabled && contact.isPrimary && contact.button === 0 && !isOnControl(event));
    if (!id || !listId || !isMeant) return;
    endDrag?.("restart");
    endDrag = beginReorderDrag({
      id,
      event,
      point: point ?? contact.point,
      isActive: activateImmediately ?? false,
      layout: deferMoveUntilRelease ? takeLayout(id) : undefined,
      getSettings: () => settings,
      onActive() {
        settings.onDragStart?.(id);
        tellDragging(id);
      },
      onOver() {
        endDrag = undefined;
        tellDragging("");
      },
    });
  }

  function takeLayout(id: string): ReorderLayout {
    const layout = preparedLayout && bringUpToDate(preparedLayout, id);
    // Serves one drag only. Later ones measure at the press, until a changed list or layoutVersion
    // makes update prepare again.
    preparedLayout = undefined;
    return layout ?? measureLayout(settings.listId);
  }

  function tellDragging(id: string): void {
    if (settings.trackDraggingState) onDraggingChange(id);
  }

  // Without touchAction "none" the browser could take the touch for scrolling and cancel the
  // pointer.
  function getHandleProps(id: string): ReorderHandleProps {
    return {
      "data-quorvi-reorder-handle": "true",
      style: { touchAction: "none" },
      onPointerDown: ({ nativeEvent }) => beginDrag(id, nativeEvent),
      onTouchStart: ({ nativeEvent }) => {
        // Browsers with pointer events send both kinds for one touch, and the second would restart
        // the drag.
        if (!hasPointerEvents()) beginDrag(id, nativeEvent);
      },
      onKeyDown(event) {
        // The key is also kept from the page at either end of the list, where reorderByKey moves
        // nothing but returns true.
        if (!settings.disabled && !endDrag && reorderByKey(id, event.key, settings)) event.preventDefault();
      },
    };
  }

  return {
    update,
    beginDrag,
    cancelDrag: (reason = "cancel") => endDrag?.(reason),
    getHandleProps,
    dispose(): void {
      endDrag?.("unmount");
      cancelAnimationFrame(preparation);
      preparedFor = "";
    },
  };
}

/** A press on a field or a button of the item is meant for it, and not for a drag. */
function isOnControl({ target }: Event): boolean {
  // A handle may be a button itself, so a press within one doesn't count as a press on a control.
  return target instanceof Element && !target.closest(HANDLE) && target.closest(CONTROLS) !== null;
}
