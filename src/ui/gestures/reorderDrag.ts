/*
 * Follows one press until it ends, and turns the finger's path into moves of an item. A finger
 * event past the threshold only notes the newest point and asks for a frame; the frame scrolls,
 * moves the floating copy and then looks for the target. With a layout, a new target merely shifts
 * the items by their styles, and onMove is called once at the release. Without one, onMove is
 * called at each new target, and the release has nothing left to report.
 */
import { type DropTarget, findItemUnder, findNearestPlace, findPlacement } from "./dropTarget";
import { followFinger } from "./followFinger";
import { type PressEvent, type PressPoint, readContact } from "./longPressInput";
import { findScrollers, type Scrollers, scrollNearEdge } from "./reorderAutoscroll";
import { hideItem, type ReorderLayout, restoreItems, showMove } from "./reorderLayout";
import { findReorderItems, readItemId, selectReorderItem } from "./reorderMarkup";
import { createReorderPreview, notePlaces, type ReorderPreview } from "./reorderMotion";
import type { ReorderSettings } from "./touchReorderOptions";

interface DragStart {
  id: string;
  event: PressEvent;
  point: PressPoint;
  isActive: boolean;
  /** Given when the move is only shown until the release. */
  layout?: ReorderLayout;
  getSettings(): ReorderSettings;
  onActive(): void;
  onOver(): void;
}

/**
 * One drag, from the press to its end. Returns what ends it:
 *
 *   pressed ── moved 7 px ──> active ──> released
 *      └──── cancelled, Escape ────┘
 */
export function beginReorderDrag(start: DragStart): (reason: string) => void {
  const { id, event, layout, getSettings } = start;
  let point = start.point;
  let target: DropTarget = { id };
  let isActive = false;
  let preview: ReorderPreview | undefined;
  let scrollers: Scrollers = {};
  let frame = 0;

  const contact = readContact(event);
  // A pending frame means that the latest point hasn't been aimed at yet. Without this, a quick
  // release would drop the item on the target of the frame before.
  const release = () => {
    if (frame) aim();
    end("release");
  };
  const takeOver = ({ type }: PressEvent) => {
    // The capture is also lost when the order changes and the item moves within the page.
    if (type !== "lostpointercapture") end("cancel");
  };
  const stopFollowing = followFinger(contact, contact.pressType === "touch", { move, release, takeOver });
  const listening = new AbortController();
  const { signal } = listening;
  // preventDefault works only in a listener that isn't passive, and browsers may make touch
  // listeners on the window passive unless told otherwise.
  window.addEventListener("touchmove", keepPageStill, { capture: true, passive: false, signal });
  window.addEventListener("keydown", cancelByKey, { capture: true, signal });
  if (start.isActive) activate();
  return end;

  function move(event: PressEvent, newPoint: PressPoint): void {
    point = newPoint;
    const distance = Math.hypot(point.x - start.point.x, point.y - start.point.y);
    // With a threshold of 7, a finger that went 3 px across and 4 px down (5 px) is still only
    // pressing.
    if (!isActive && distance < getSettings().threshold) return;
    if (!isActive) activate();
    event.stopPropagation();
    frame ||= requestAnimationFrame(draw);
  }

  function activate(): void {
    isActive = true;
    const settings = getSettings();
    const item = document.querySelector<HTMLElement>(selectReorderItem(settings.listId, id));
    scrollers = findScrollers(item, settings);
    if (item && settings.floatingPreview) {
      // Copied before the item is hidden, or the copy would take over its opacity of 0.
      preview = createReorderPreview(item, start.point);
      if (layout) hideItem(layout, id);
    }
    start.onActive();
  }

  function draw(): void {
    frame = 0;
    const { x, y } = scrollNearEdge(scrollers, point, getSettings());
    // Goes on while something really scrolls, even under a finger at rest, and stops by itself
    // where the content ends.
    if (x || y) frame = requestAnimationFrame(draw);
    if (layout) layout.scrolled = { x: layout.scrolled.x + x, y: layout.scrolled.y + y };
    preview?.follow(point);
    aim();
  }

  function aim(): void {
    const next = findTarget();
    // When no target is found the last one stays, and the same one isn't reported again in every
    // frame.
    if (!next || (next.id === target.id && next.placement === target.placement)) return;
    target = next;
    if (layout) showMove(layout, id, target.id);
    else if (target.id !== id) reportMove();
  }

  function findTarget(): DropTarget | undefined {
    const settings = getSettings();
    if (layout) return findNearestPlace(layout, point);
    return settings.precisePlacement ? findPlacement(settings, id, point) : findItemUnder(settings.listId, point);
  }

  function reportMove(): void {
    const { listId, animateLayout, onMove } = getSettings();
    const others = animateLayout ? findReorderItems(listId).filter((item) => readItemId(item) !== id) : [];
    // Noted before onMove changes the order; a frame later the items glide from there.
    const glide = notePlaces(others);
    onMove?.(id, target.id, target.placement);
    requestAnimationFrame(glide);
  }

  function end(reason: string): void {
    cancelAnimationFrame(frame);
    stopFollowing();
    listening.abort();
    // Shifted items go back before onMove, so that the owner's new order isn't drawn with the
    // shifts on top.
    if (layout) restoreItems(layout);
    preview?.remove();
    start.onOver();
    const { onMove, onDragEnd } = getSettings();
    if (reason === "release" && isActive && layout && target.id !== id) onMove?.(id, target.id);
    if (reason !== "unmount") onDragEnd?.({ id, reason, wasActive: isActive });
  }

  function keepPageStill(event: TouchEvent): void {
    if (!isActive) return;
    if (event.cancelable) event.preventDefault();
    event.stopPropagation();
  }

  /** Escape ends only the drag: the window or the mode around it stays open. */
  function cancelByKey(event: KeyboardEvent): void {
    if (event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    end("cancel");
  }
}
