import { type MouseEvent, type PointerEvent, useRef } from "react";
import { capturePointer, releasePointer } from "../../../ui/gestures/pointerCapture";
import type { CardSide } from "./cardPlaces";

const FIRST_MOVE_PX = 8;
/** A movement counts as sideways when it is this many times wider than high. */
const SIDEWAYS_DOMINANCE = 1.2;
const ENOUGH_PX = 52;
const ENOUGH_OF_WIDTH = 0.16;

/** Decides whether a finger moves the cards or scrolls the page. Undefined until it has moved far enough to tell. */
export function readSwipeAxis(moveX: number, moveY: number): "sideways" | "page" | undefined {
  const [x, y] = [Math.abs(moveX), Math.abs(moveY)];
  if (y > FIRST_MOVE_PX && y >= x) return "page";
  return x >= FIRST_MOVE_PX && x > SIDEWAYS_DOMINANCE * y ? "sideways" : undefined;
}

/**
 * Returns 1 for the next card after a swipe to the left, -1 for the previous one after a swipe to the right, and 0 when
 * it was too short.
 */
export function getSwipeStep(moveX: number, cardWidth: number): CardSide | 0 {
  if (Math.abs(moveX) < Math.min(ENOUGH_PX, cardWidth * ENOUGH_OF_WIDTH)) return 0;
  return moveX < 0 ? 1 : -1;
}

interface Swipe {
  pointerId: number;
  startX: number;
  startY: number;
  cardWidth: number;
  isSideways: boolean;
}

interface CardSwipeOptions {
  isEnabled: boolean;
  /** In percent of a card's width. */
  onDrag: (offset: number) => void;
  onRelease: (step: CardSide | 0) => void;
}

const CONTROLS = "button, a, input, select, textarea";

/** Drags the cards with one finger or the mouse. Vertical movements scroll the page. */
export function useCardSwipe({ isEnabled, onDrag, onRelease }: CardSwipeOptions) {
  const swipe = useRef<Swipe>(undefined);
  /** True after a swipe, whose final click must not press anything. */
  const swallowsClick = useRef(false);

  function finish(event: PointerEvent, getStep: (swipe: Swipe) => CardSide | 0): void {
    const ended = swipe.current;
    if (ended?.pointerId !== event.pointerId) return;
    swipe.current = undefined;
    releasePointer(event.nativeEvent);
    if (ended.isSideways) onRelease(getStep(ended));
  }

  return {
    onPointerDown(event: PointerEvent) {
      swallowsClick.current = false;
      const isOnControl = event.target instanceof Element && event.target.closest(CONTROLS) !== null;
      if (!isEnabled || !event.isPrimary || event.button !== 0 || isOnControl) return;
      swipe.current = {
        pointerId: event.pointerId,
        startX: event.clientX,
        startY: event.clientY,
        cardWidth: Math.max(1, event.currentTarget.clientWidth),
        isSideways: false,
      };
    },
    onPointerMove(event: PointerEvent) {
      const current = swipe.current;
      if (current?.pointerId !== event.pointerId) return;
      const moveX = event.clientX - current.startX;
      if (!current.isSideways) {
        const axis = readSwipeAxis(moveX, event.clientY - current.startY);
        // The mouse button may have been released outside the card.
        if (axis === "page" || event.buttons === 0) swipe.current = undefined;
        if (axis !== "sideways" || !swipe.current) return;
        current.isSideways = true;
        capturePointer(event.nativeEvent);
      }
      swallowsClick.current = true;
      onDrag(Math.max(-100, Math.min(100, (moveX / current.cardWidth) * 100)));
    },
    onPointerUp: (event: PointerEvent) =>
      finish(event, ({ startX, cardWidth }) => getSwipeStep(event.clientX - startX, cardWidth)),
    onPointerCancel: (event: PointerEvent) => finish(event, () => 0),
    onClickCapture(event: MouseEvent) {
      // Clicks from a keyboard or a screen reader have no `detail` and always count.
      if (!swallowsClick.current || event.detail === 0) return;
      swallowsClick.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
