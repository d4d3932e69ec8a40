import { type RefObject, useEffect, useEffectEvent } from "react";
import { attachModalSwipe, type SwipeStateMark } from "./modalSwipeController";

/** Closes a panel on a phone when a finger drags it down. The class `quorvi-swipe-panel` makes it follow the finger. */
export function useSwipeToClose(
  panel: RefObject<HTMLElement | null>,
  onClose: (() => void) | undefined,
  mark?: SwipeStateMark,
): void {
  const close = useEffectEvent(() => onClose?.());
  const canClose = onClose !== undefined;
  useEffect(() => {
    if (canClose && panel.current) return attachModalSwipe(panel.current, () => close(), mark);
  }, [canClose, panel, mark]);
}
