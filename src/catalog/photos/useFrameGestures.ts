import { type RefObject, useRef } from "react";
import { measureSpread, type Point } from "../../ui/images/photoText/layerPlacement";
import { isSpread, readTurn } from "./photoZoom";
import { measureWay, preventScrolling, useTouches } from "./useTouches";

interface FrameGestures {
  /** Two fingers parted: once for each time they are put down. */
  onSpread: () => void;
  /** By 1 to the next photo, by -1 to the one before. */
  onTurn: (step: -1 | 1) => void;
}

interface Spread {
  startPx: number;
  isOpened: boolean;
}

const TURN = { leastPx: 44, slant: 1.35 };

/**
 * Fingers on a photo that stands in a page, which scrolls under them as ever. Gives a function that tells, once, whether a
 * click only followed such a gesture.
 */
export function useFrameGestures(frame: RefObject<HTMLElement | null>, { onSpread, onTurn }: FrameGestures) {
  const spread = useRef<Spread>(undefined);
  const start = useRef<Point>(undefined);
  const isClickDue = useRef(false);

  useTouches(frame, {
    start(fingers) {
      // A click that an earlier gesture left behind has come by now.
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
