import { useEffect, useRef, useState } from "react";

/** As long as putting the shipping into the collection can take, with all the carriers' answers to it. */
const LONGEST_INCLUSION_MS = 120_000;

/**
 * Leads the eye to new offers, once nothing runs any more. Those that were there when the panel opened aren't new, and who
 * changes one of them stays where they are: they call `stayForNextOffers`.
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
  /** Whether there was one. */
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
