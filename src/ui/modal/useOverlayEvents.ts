import { type MouseEvent, type PointerEvent, type SyntheticEvent, useRef } from "react";

const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();
const isOnBackdrop = ({ target, currentTarget }: SyntheticEvent) => target === currentTarget;

/**
 * A modal opened from a card must not act on that card, though it is drawn as a part of it; nor may its form send the one
 * around it.
 */
const keepInside = {
  onPointerMove: stopPropagation,
  onTouchStart: stopPropagation,
  onTouchMove: stopPropagation,
  onTouchEnd: stopPropagation,
  onTouchCancel: stopPropagation,
  onWheel: stopPropagation,
  onSubmit: stopPropagation,
};

/** Closes for a press that begins and ends on the backdrop; a text selection dragged out of the panel doesn't. */
export function useOverlayEvents(close: (() => void) | undefined) {
  const press = useRef<{ pointerId: number; isWhole: boolean }>(undefined);
  return {
    ...keepInside,
    onPointerDown(event: PointerEvent) {
      event.stopPropagation();
      press.current = isOnBackdrop(event) ? { pointerId: event.pointerId, isWhole: false } : undefined;
    },
    onPointerUp(event: PointerEvent) {
      event.stopPropagation();
      const isSame = isOnBackdrop(event) && press.current?.pointerId === event.pointerId;
      press.current = isSame ? { pointerId: event.pointerId, isWhole: true } : undefined;
    },
    onPointerCancel(event: PointerEvent) {
      event.stopPropagation();
      press.current = undefined;
    },
    onClick(event: MouseEvent) {
      event.stopPropagation();
      // A click without a press comes from a keyboard or an assistive device.
      const isWhole = press.current?.isWhole || event.detail === 0;
      press.current = undefined;
      if (!isOnBackdrop(event) || !isWhole) return;
      event.preventDefault();
      close?.();
    },
  };
}
