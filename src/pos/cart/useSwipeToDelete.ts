import { type PointerEvent, useRef, useState } from "react";

interface Gesture {
  key: string;
  x: number;
  y: number;
}

const MOVED_PX = 8;
const SIDEWAYS_PX = 22;
const SHOW_PX = 30;
const SHOW_AT_END_PX = 34;
const HIDE_PX = 24;
/** So much height, against its width, makes a movement a scroll. */
const STEEPEST = 0.85;

/** A row that is pushed to the left shows its delete button; one at a time. */
export function useSwipeToDelete() {
  const [revealedKey, setRevealedKey] = useState("");
  const gesture = useRef<Gesture>(undefined);
  const hasMoved = useRef(false);

  const measure = ({ clientX, clientY }: PointerEvent) => {
    const { x, y } = gesture.current ?? { x: clientX, y: clientY };
    const [sideways, along] = [clientX - x, Math.abs(clientY - y)];
    return { sideways, along, isSideways: along <= STEEPEST * Math.abs(sideways) };
  };
  const hide = (key: string) => setRevealedKey((revealed) => (revealed === key ? "" : revealed));

  const getSwipeProps = (key: string) => ({
    onPointerDown(event: PointerEvent<HTMLElement>) {
      hasMoved.current = false;
      if (event.button !== 0 || (event.target as Element).closest("[data-cart-line-controls]")) return;
      gesture.current = { key, x: event.clientX, y: event.clientY };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      if (gesture.current?.key !== key) return;
      const { sideways, along, isSideways } = measure(event);
      if (Math.max(Math.abs(sideways), along) <= MOVED_PX) return;
      if (!hasMoved.current) event.currentTarget.setPointerCapture(event.pointerId);
      hasMoved.current = true;
      if (!isSideways || Math.abs(sideways) <= SIDEWAYS_PX) return;
      if (sideways < -SHOW_PX) setRevealedKey(key);
      else if (sideways > HIDE_PX) hide(key);
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      if (gesture.current?.key !== key) return;
      const { sideways, isSideways } = measure(event);
      gesture.current = undefined;
      if (isSideways && sideways < -SHOW_AT_END_PX) setRevealedKey(key);
      else if (sideways > HIDE_PX || Math.abs(sideways) < MOVED_PX) hide(key);
    },
    onPointerCancel() {
      gesture.current = undefined;
    },
  });

  return {
    revealedKey,
    hideAll: () => setRevealedKey(""),
    /** A swipe ends with a click on what lies under the finger. */
    endedSwipe: () => hasMoved.current,
    getSwipeProps,
  };
}
