/*
 * Keeps the index of the photo on show and changes it by arrow key or swipe. Both ways end in the
 * same step function, and both are inactive unless there are several photos. The caller spreads
 * the swipe handlers on the element that shows the photo.
 */
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { getFilterSwipeDirection } from "../../ui/gestures/filterSwipeRules";

const MIN_SWIPE_PX = 44;
const SWIPE_DOMINANCE = 1.15;

/**
 * Here the arrow keys move the cursor or change a value.
 */
const TYPING_PLACES = "input, textarea, select, [contenteditable]:not([contenteditable=false])";

/** Shows one of several photos at a time. Arrows, keys and swipes go round, so the first photo follows the last one. */
export function usePhotoGallery(count: number) {
  const [chosen, setPhotoIndex] = useState(0);
  // Photos can disappear while one is chosen: with index 2 and two photos left, this gives 1, and
  // 0 with none.
  const photoIndex = Math.min(chosen, Math.max(0, count - 1));
  // Adding the count keeps the remainder from being negative: back from 0 of 3 gives 2.
  const showNext = (step: 1 | -1) => setPhotoIndex((photoIndex + step + count) % count);

  const answerKey = useEffectEvent((event: KeyboardEvent) => {
    const step = event.key === "ArrowRight" ? 1 : event.key === "ArrowLeft" ? -1 : undefined;
    const isForOthers = event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!step || isForOthers || document.activeElement?.matches(TYPING_PLACES)) return;
    event.preventDefault();
    showNext(step);
  });
  const hasSeveral = count > 1;
  useEffect(() => {
    if (!hasSeveral) return;
    window.addEventListener("keydown", answerKey);
    return () => window.removeEventListener("keydown", answerKey);
  }, [hasSeveral]);

  const start = useRef<{ pointerId: number; x: number; y: number } | null>(null);
  const end = () => {
    start.current = null;
  };
  const swipe = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      event.stopPropagation();
      const isOnButton = event.target instanceof Element && event.target.closest("button");
      if (!hasSeveral || event.pointerType === "mouse" || event.button !== 0 || isOnButton) return;
      start.current = { pointerId: event.pointerId, x: event.clientX, y: event.clientY };
      // The release then arrives here even if the finger has left the element.
      event.currentTarget.setPointerCapture?.(event.pointerId);
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      event.stopPropagation();
      // Ignores the release of a pointer that didn't start the swipe.
      if (start.current?.pointerId !== event.pointerId) return;
      const { x, y } = start.current;
      end();
      const [right, down] = [event.clientX - x, event.clientY - y];
      const direction = getFilterSwipeDirection(right, down, MIN_SWIPE_PX, SWIPE_DOMINANCE);
      if (direction) showNext(direction);
    },
    onPointerCancel: end,
  };
  return { photoIndex, setPhotoIndex, showNext, swipe };
}
