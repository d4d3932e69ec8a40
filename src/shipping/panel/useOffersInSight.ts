import { useEffect, useRef } from "react";

/** As long as putting the shipping into the collection can take, with all the carriers' answers to it. */
const LONGEST_INCLUSION_MS = 120_000;

/**
 * Leads the eye to new offers, once nothing runs any more. Those that were there when the panel opened aren't new, and who
 * changes one of them stays where they are: they call `stayForNextOffers`.
 */
export function useOffersInSight(signature: string, isWaiting: boolean) {
  const offers = useRef<HTMLDivElement>(null);
  const seen = useRef<string>(undefined);
  const stay = useRef<ReturnType<typeof setTimeout>>(undefined);
  const endStay = () => {
    clearTimeout(stay.current);
    stay.current = undefined;
  };
  useEffect(() => () => clearTimeout(stay.current), []);
  useEffect(() => {
    if (isWaiting) return;
    const before = seen.current;
    seen.current = signature;
    if (!signature || before === undefined || before === signature) return;
    if (stay.current !== undefined) {
      clearTimeout(stay.current);
      stay.current = undefined;
      return;
    }
    const frame = requestAnimationFrame(() => offers.current?.scrollIntoView({ behavior: "smooth", block: "start" }));
    return () => cancelAnimationFrame(frame);
  }, [signature, isWaiting]);
  const stayForNextOffers = () => {
    endStay();
    stay.current = setTimeout(endStay, LONGEST_INCLUSION_MS);
  };
  return { offers, stayForNextOffers };
}
