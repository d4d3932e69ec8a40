/*
 * Compares where a touch began with where it ended, and calls onSwipe for a long, fairly straight
 * pull down. The start lives in a ref, so storing it causes no rendering.
 */
import { type TouchEvent, useRef } from "react";

const TOP_TOLERANCE_PX = 8;
const LEAST_DOWN_PX = 76;
const MOST_SIDEWAYS_PX = 72;

/** Closes a panel by pulling it down. Scrolling it, or pressing something in it, doesn't count. */
export function useSwipeDown(onSwipe: () => void) {
  const start = useRef<{ x: number; y: number; scrollTop: number } | null>(null);
  return {
    onTouchStart({ target, currentTarget, touches }: TouchEvent<HTMLElement>) {
      const touch = touches[0];
      const isOnControl = (target as Element).closest("button, a, input, textarea, select") !== null;
      // Null makes the end of this touch count for nothing.
      start.current =
        touch && !isOnControl ? { x: touch.clientX, y: touch.clientY, scrollTop: currentTarget.scrollTop } : null;
    },
    onTouchEnd({ changedTouches }: TouchEvent<HTMLElement>) {
      const touch = changedTouches[0];
      const from = start.current;
      start.current = null;
      if (!touch || !from || from.scrollTop > TOP_TOLERANCE_PX) return;
      // From 100 to 176 is exactly 76 and not enough; 177 is.
      const isDown = touch.clientY - from.y > LEAST_DOWN_PX;
      if (isDown && Math.abs(touch.clientX - from.x) < MOST_SIDEWAYS_PX) onSwipe();
    },
  };
}
