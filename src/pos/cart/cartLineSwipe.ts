import { type PointerEvent, type RefObject, useMemo, useRef, useState } from "react";

interface Gesture {
  key: string;
  x: number;
  y: number;
  hasMoved: boolean;
}

const MOVED_PX = 8;
const SIDEWAYS_PX = 22;
const SHOW_PX = 30;
const SHOW_AT_END_PX = 34;
const HIDE_PX = 24;
/** A movement that is steeper than this, height against width, is a scroll. */
const STEEPEST = 0.85;

export type CartLineSwipe = ReturnType<typeof createSwipe>;

/** A row that is pushed to the left shows its delete button; one at a time. */
export function useCartLineSwipe() {
  const [revealedKey, setRevealedKey] = useState("");
  const gesture = useRef<Gesture>(undefined);
  const handlers = useMemo(() => createSwipe(gesture, setRevealedKey), []);
  return { revealedKey, handlers };
}

/** Created once, so that unchanged rows aren't redrawn. */
function createSwipe(
  gesture: RefObject<Gesture | undefined>,
  setRevealedKey: (next: (revealed: string) => string) => void,
) {
  const show = (key: string) => setRevealedKey(() => key);
  const hideAll = () => setRevealedKey(() => "");
  const hide = (key: string) => setRevealedKey((revealed) => (revealed === key ? "" : revealed));
  const measure = ({ clientX, clientY }: PointerEvent, { x, y }: Gesture) => {
    const [sideways, along] = [clientX - x, Math.abs(clientY - y)];
    return { sideways, along, isSideways: along <= STEEPEST * Math.abs(sideways) };
  };

  /** A tap, and a push to the right, hide whichever button is shown. */
  function finishCartLineSwipe(event: PointerEvent, key: string): void {
    const current = gesture.current;
    gesture.current = undefined;
    if (current?.key !== key) return;
    const { sideways, isSideways } = measure(event, current);
    if (isSideways && sideways < -SHOW_AT_END_PX) show(key);
    else if (sideways > HIDE_PX || Math.abs(sideways) < MOVED_PX) hideAll();
  }

  const getSwipeProps = (key: string) => ({
    onPointerDown({ button, target, clientX, clientY }: PointerEvent<HTMLElement>) {
      if (button !== 0 || (target as Element).closest("[data-cart-line-controls]")) return;
      gesture.current = { key, x: clientX, y: clientY, hasMoved: false };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const current = gesture.current;
      if (current?.key !== key) return;
      const { sideways, along, isSideways } = measure(event, current);
      if (!current.hasMoved && Math.max(Math.abs(sideways), along) > MOVED_PX) {
        // From here on the row receives the end of the movement, and no button beneath it receives the click.
        event.currentTarget.setPointerCapture(event.pointerId);
        current.hasMoved = true;
      }
      if (!isSideways || Math.abs(sideways) <= SIDEWAYS_PX) return;
      if (sideways < -SHOW_PX) show(key);
      else if (sideways > HIDE_PX) hide(key);
    },
    onPointerUp: (event: PointerEvent<HTMLElement>) => finishCartLineSwipe(event, key),
    onPointerCancel() {
      gesture.current = undefined;
    },
  });
  return { getSwipeProps, hideAll };
}
