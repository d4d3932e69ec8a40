import { type MouseEvent, type PointerEvent, useRef } from "react";
import { capturePointer, releasePointer } from "../../../ui/gestures/pointerCapture";
import type { CardSide } from "./cardPlaces";

const FIRST_MOVE_PX = 8;
/** So much further to the side than up or down. */
const SIDEWAYS_DOMINANCE = 1.2;
const ENOUGH_PX = 52;
const ENOUGH_OF_WIDTH = 0.16;

/** What a finger means once it has moved so far: undefined until it can be told. */
export function readSwipeAxis(moveX: number, moveY: number): "sideways" | "page" | undefined {
  const [x, y] = [Math.abs(moveX), Math.abs(moveY)];
  if (y > FIRST_MOVE_PX && y >= x) return "page";
  return x >= FIRST_MOVE_PX && x > SIDEWAYS_DOMINANCE * y ? "sideways" : undefined;
}

/** To the left brings the next card (1), to the right the one before (-1). After less, the card springs back (0). */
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

/** One finger, or the mouse, that draws the cards to the side. Up and down it moves the page. */
export function useCardSwipe({ isEnabled, onDrag, onRelease }: CardSwipeOptions) {
  const swipe = useRef<Swipe>(undefined);
  /** The click that ends a swipe is meant for no card. */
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
        // A mouse can have been released beside the card.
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
      // A keyboard or a screen reader clicks without a finger.
      if (!swallowsClick.current || event.detail === 0) return;
      swallowsClick.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
