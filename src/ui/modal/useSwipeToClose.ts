import { type RefObject, useEffect, useEffectEvent } from "react";
import { attachModalSwipe, type SwipeStateMark } from "./modalSwipeController";

/** On a phone a finger that drags the panel down closes it. The panel follows it by the class `quorvi-swipe-panel`. */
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
