import { useEffect, useState } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import { getNextReservationStaleTime } from "../cart/staleReservations";

const SHORTEST_WAIT_MS = 250;
/** The longest delay of a browser's timer. */
const LONGEST_WAIT_MS = 2_147_483_000;

/** The time, as far as the age of reserved goods asks for it: it moves when the next of them has waited for too long. */
export function useReservationClock(rows: readonly StoreRow[]): number {
  const [nowMs, setNowMs] = useState(() => Date.now());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function tick(): void {
      const now = Date.now();
      setNowMs(now);
      const staleAt = getNextReservationStaleTime(rows, now);
      const wait = staleAt - now + SHORTEST_WAIT_MS;
      if (staleAt) timer = setTimeout(tick, Math.min(LONGEST_WAIT_MS, Math.max(SHORTEST_WAIT_MS, wait)));
    }
    tick();
    return () => clearTimeout(timer);
  }, [rows]);
  return nowMs;
}
