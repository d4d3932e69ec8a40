import { useEffect, useRef, useState } from "react";

/** The longest time that adding the shipping to the collected amount can take, with the answers of all carriers. */
const LONGEST_INCLUSION_MS = 120_000;

/**
 * Scrolls to new offers once everything has finished loading. Offers that were there when the panel opened don't count.
 * Call `stayForNextOffers` before changing a single offer, so that the person stays where they are.
 */
export function useOffersInSight(signature: string, isWaiting: boolean) {
  const offers = useRef<HTMLDivElement>(null);
  const seen = useRef<string>(undefined);
  const [stay] = useState(createStay);
  useEffect(() => () => void stay.end(), [stay]);
  useEffect(() => {
    if (isWaiting) return;
    const before = seen.current;
    seen.current = signature;
    if (!signature || before === undefined || before === signature || stay.end()) return;
    const frame = requestAnimationFrame(() => offers.current?.scrollIntoView({ behavior: "smooth", block: "start" }));
    return () => cancelAnimationFrame(frame);
  }, [signature, isWaiting, stay]);
  return { offers, stayForNextOffers: stay.begin };
}

function createStay() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Returns true when the next offers were to be ignored. */
  const end = (): boolean => {
    const wasStaying = timer !== undefined;
    clearTimeout(timer);
    timer = undefined;
    return wasStaying;
  };
  const begin = () => {
    end();
    timer = setTimeout(end, LONGEST_INCLUSION_MS);
  };
  return { begin, end };
}
