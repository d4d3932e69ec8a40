import type { KeyboardEvent, PointerEvent, TouchEvent } from "react";
import type { PressEvent, PressPoint } from "./longPressInput";

export type ReorderPlacement = "before" | "after";

export interface TouchReorderOptions {
  /** Names the list in the markup. Its scroll container carries `data-quorvi-reorder-scroll` with the same name. */
  listId: string;
  disabled?: boolean;
  /** How many pixels a press moves before it is a drag. */
  threshold?: number;
  /** The distance from an edge of the container, in pixels, within which a dragged item scrolls it. */
  autoscrollEdge?: number;
  /** The speed at the very edge, in pixels per frame. */
  autoscrollMaxSpeed?: number;
  /** "y" for a column, "x" for a row, "auto" for a grid. */
  axis?: "x" | "y" | "auto";
  /** The other items glide to their new places after each move. */
  animateLayout?: boolean;
  /** The press itself is the drag already. */
  activateOnPress?: boolean;
  /** The drag only shows the move, and reports it once, at the release. A cancelled one reports none. */
  deferMoveUntilRelease?: boolean;
  /** A copy of the item follows the finger. */
  floatingPreview?: boolean;
  /**
   * Tells with each move whether the item goes before or after the target; without it, it takes the target's place. Not
   * together with `deferMoveUntilRelease`.
   */
  precisePlacement?: boolean;
  /** If false, `draggingId` stays empty, and a drag doesn't redraw its component. */
  trackDraggingState?: boolean;
  /** With `deferMoveUntilRelease`: measures the list ahead of the drag, so that a long one starts at once. */
  prepareLayoutOnEnable?: boolean;
  /** A text that changes whenever the items do. Used only with `prepareLayoutOnEnable`. */
  layoutVersion?: string;
  /** The press has moved far enough. */
  onDragStart?(id: string): void;
  /** Change the order here, with `moveToTarget` for instance. An arrow key on a handle reports its move here too. */
  onMove?(draggedId: string, targetId: string, placement?: ReorderPlacement): void;
  onDragEnd?(end: ReorderDragEnd): void;
}

interface ReorderDragEnd {
  id: string;
  /** "release", "cancel", "restart" when another drag began, or what the caller of `cancelDrag` gave. */
  reason: string;
  /** False if the press never moved far enough. */
  wasActive: boolean;
}

export interface BeginDragExtra {
  /** Begins even while the list is disabled, and from any element. */
  force?: boolean;
  activateImmediately?: boolean;
  /** The finger's place, if the event is an older one. */
  point?: PressPoint;
}

/** Spread them on each item of the list. */
interface ReorderItemProps {
  "data-quorvi-reorder-list": string;
  "data-quorvi-reorder-item": string;
  "data-quorvi-reorder-dragging"?: "true";
}

/** Spread them on the item's handle: a button with a name of its own, so that the arrow keys move the item as well. */
export interface ReorderHandleProps {
  "data-quorvi-reorder-handle": "true";
  style: { touchAction: "none" };
  onPointerDown(event: PointerEvent): void;
  onTouchStart(event: TouchEvent): void;
  onKeyDown(event: KeyboardEvent): void;
}

/** What `useTouchReorder(options)` gives to a component. */
export interface TouchReorder {
  /** The item that is being dragged, or nothing. */
  draggingId: string;
  getItemProps(id: string): ReorderItemProps;
  getHandleProps(id: string): ReorderHandleProps;
  beginDrag(id: string, event: PressEvent, extra?: BeginDragExtra): void;
  cancelDrag(reason?: string): void;
}

export const touchReorderDefaults = Object.freeze({
  threshold: 7,
  autoscrollEdge: 64,
  autoscrollMaxSpeed: 20,
  animateLayout: true,
  floatingPreview: true,
  precisePlacement: false,
  trackDraggingState: true,
});

/** The options with the defaults in them. */
export type ReorderSettings = TouchReorderOptions & {
  -readonly [Name in keyof typeof touchReorderDefaults]: Required<TouchReorderOptions>[Name];
};
