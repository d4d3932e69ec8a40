import { canAnimate } from "./animationSupport";
import type { SwipeDirection } from "./filterSwipeRules";

const SLIDE = { id: "quorvi-filter-slide", easing: "cubic-bezier(0.22, 1, 0.36, 1)" };
const DRAG_SHARE = 0.72;
const MAX_DRAG_PX = 72;
const DRAG_FADE = 0.12;

/** The list under a swipe: it follows the finger, leaves to one side, and comes back from the other. */
export function createSlidingContent(getElement: () => HTMLElement | null) {
  const findElement = () => {
    const element = getElement();
    return element && canAnimate(element) ? element : undefined;
  };

  /** Slides the content from wherever it is now. */
  function slideTo(x: number, opacity: number, duration: number): Animation | undefined {
    const end = { translate: `${x}px 0`, opacity };
    return findElement()?.animate(end, { ...SLIDE, duration, fill: "forwards" });
  }

  const findSlides = () => (findElement()?.getAnimations() ?? []).filter(({ id }) => id === SLIDE.id);

  /** The element has its own style again. A change that was under way doesn't happen. */
  function stop(): void {
    for (const slide of findSlides()) slide.cancel();
  }

  return {
    stop,
    follow(deltaX: number): void {
      const x = Math.max(-MAX_DRAG_PX, Math.min(MAX_DRAG_PX, deltaX * DRAG_SHARE));
      slideTo(x, 1 - (DRAG_FADE * Math.abs(x)) / MAX_DRAG_PX, 0);
    },
    slideBack(): void {
      // A tap has moved nothing.
      const slide = findSlides().length ? slideTo(0, 1, 180) : undefined;
      if (slide) slide.onfinish = stop;
    },
    change(direction: SwipeDirection, showNext: () => void): void {
      const leaving = slideTo(-64 * direction, 0.24, 130);
      if (!leaving) {
        stop();
        showNext();
        return;
      }
      leaving.onfinish = () => {
        stop();
        showNext();
        const start = { translate: `${48 * direction}px 0`, opacity: 0.3 };
        findElement()?.animate([start, { translate: "0 0", opacity: 1 }], { ...SLIDE, duration: 240 });
      };
    },
  };
}
