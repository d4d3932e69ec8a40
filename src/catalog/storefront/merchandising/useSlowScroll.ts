import { type RefObject, useEffect } from "react";
import { canAnimate } from "../../../ui/gestures/animationSupport";

const START_AFTER_MS = 1_400;
const PIXELS_PER_SECOND = 18;
/** Limits the step after a long pause, so that the row continues where it was instead of jumping. */
const LONGEST_STEP_MS = 50;

/** Any of these actions, anywhere on the page, stops the movement. From then on only the buyer moves the row. */
const SIGNS_OF_LIFE = ["pointerdown", "wheel", "keydown", "touchstart"] as const;

/** Moves a row of products slowly to show that there is more, until its end or the first action of the buyer. */
export function useSlowScroll(scroller: RefObject<HTMLElement | null>, itemCount: number): void {
  useEffect(() => {
    const row = scroller.current;
    if (!row || itemCount < 2 || !canAnimate(row)) return;
    const listening = new AbortController();
    let frame = 0;
    const start = setTimeout(() => {
      // The position is kept here, because browsers round the row's own value, and a frame moves it by less than a
      // pixel.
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
