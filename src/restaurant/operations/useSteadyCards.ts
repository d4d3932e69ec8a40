import { useLayoutEffect, useRef } from "react";

/** Until somebody can have seen that another card has come under their finger. */
const LOOK_MS = 500;

/** An order that goes makes room for the next: a hand that presses once more, or shakes off water, must not move that one on too. */
export function useSteadyCards(order: string) {
  const cards = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each new order of the cards
  useLayoutEffect(() => {
    const { style } = cards.current ?? {};
    if (!style) return undefined;
    style.pointerEvents = "none";
    const release = () => {
      style.pointerEvents = "";
    };
    const timer = setTimeout(release, LOOK_MS);
    return () => {
      clearTimeout(timer);
      release();
    };
  }, [order]);
  return cards;
}
