import { type RefObject, useEffect } from "react";
import { canAnimate } from "../../../ui/gestures/animationSupport";

const START_AFTER_MS = 1_400;
const PIXELS_PER_SECOND = 18;
/** After a long pause it goes on where it was instead of jumping. */
const LONGEST_STEP_MS = 50;

/** Anything that a person does, wherever on the page: from then on it is theirs to move. */
const SIGNS_OF_LIFE = ["pointerdown", "wheel", "keydown", "touchstart"] as const;

/** Shows that there is more: a row of products moves on by itself, until its end or the first touch. */
export function useSlowScroll(scroller: RefObject<HTMLElement | null>, itemCount: number): void {
  useEffect(() => {
    const row = scroller.current;
    if (!row || itemCount < 2 || !canAnimate(row)) return;
    const listening = new AbortController();
    let frame = 0;
    const start = setTimeout(() => {
      // Browsers round what is read back from the row, and a frame's way is less than a pixel.
      let position = row.scrollLeft;
      let lastTime: number | undefined;
      const move = (time: number) => {
        const end = row.scrollWidth - row.clientWidth;
        if (end <= 1 || position >= end - 1) return;
        const elapsed = Math.min(LONGEST_STEP_MS, time - (lastTime ?? time));
        lastTime = time;
        position = Math.min(end, position + (PIXELS_PER_SECOND * elapsed) / 1_000);
        row.scrollLeft = position;
        frame = requestAnimationFrame(move);
      };
      frame = requestAnimationFrame(move);
    }, START_AFTER_MS);
    const stop = () => {
      clearTimeout(start);
      cancelAnimationFrame(frame);
      listening.abort();
    };
    const { signal } = listening;
    for (const sign of SIGNS_OF_LIFE) window.addEventListener(sign, stop, { capture: true, passive: true, signal });
    row.addEventListener("focusin", stop, { signal });
    return stop;
  }, [scroller, itemCount]);
}
