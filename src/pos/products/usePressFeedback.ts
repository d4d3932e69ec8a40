import { type RefObject, useEffect, useRef } from "react";
import { canAnimate } from "../../ui/gestures/animationSupport";

const PRESS = [{ scale: 1 }, { scale: 0.92, offset: 0.45 }, { scale: 1 }];
const TIMING = { duration: 260, easing: "cubic-bezier(0.22, 1, 0.36, 1)" };

/** A card gives way under the finger when a unit of it went into the cart. One that is taken out shows only in the count. */
export function usePressFeedback(card: RefObject<HTMLElement | null>, cartQuantity: number): void {
  const previousQuantity = useRef(cartQuantity);
  useEffect(() => {
    const isMore = cartQuantity > previousQuantity.current;
    previousQuantity.current = cartQuantity;
    if (!isMore || !card.current || !canAnimate(card.current)) return;
    const press = card.current.animate(PRESS, TIMING);
    return () => press.cancel();
  }, [card, cartQuantity]);
}
