import { type RefObject, useRef } from "react";
import { measureSpread, type Point } from "../../ui/images/photoText/layerPlacement";
import { isSpread, readTurn } from "./photoZoom";
import { measureWay, preventScrolling, useTouches } from "./useTouches";

interface FrameGestures {
  /** Called when two fingers move apart, once for each time they touch the photo. */
  onSpread: () => void;
  /** Turns to the next photo with 1, and to the previous one with -1. */
  onTurn: (step: -1 | 1) => void;
}

interface Spread {
  startPx: number;
  isOpened: boolean;
}

const TURN = { leastPx: 44, slant: 1.35 };

/**
 * Handles gestures on a photo within a page, which can still be scrolled. The returned function says whether the last
 * click was only caused by a gesture, and then forgets that.
 */
export function useFrameGestures(frame: RefObject<HTMLElement | null>, { onSpread, onTurn }: FrameGestures) {
  const spread = useRef<Spread>(undefined);
  const start = useRef<Point>(undefined);
  const isClickDue = useRef(false);

  useTouches(frame, {
    start(fingers) {
      // A click from an earlier gesture would have arrived by now.
      isClickDue.current = false;
      spread.current = fingers.length > 1 ? { startPx: measureSpread(fingers).length, isOpened: false } : undefined;
      start.current = spread.current ? undefined : fingers[0];
    },
    move(fingers, event) {
      const current = spread.current;
      if (!current || current.isOpened || fingers.length < 2) return;
      preventScrolling(event);
      if (!isSpread(current.startPx, measureSpread(fingers).length)) return;
      current.isOpened = true;
      isClickDue.current = true;
      onSpread();
    },
    end(fingers, lifted) {
      const step = start.current && lifted ? readTurn(measureWay(start.current, lifted), TURN) : 0;
      start.current = undefined;
      if (fingers.length < 2) spread.current = undefined;
      if (!step) return;
      isClickDue.current = true;
      onTurn(step);
    },
    cancel() {
      spread.current = undefined;
      start.current = undefined;
    },
  });

  return function takeGestureClick(): boolean {
    const isFromGesture = isClickDue.current;
    isClickDue.current = false;
    return isFromGesture;
  };
}
