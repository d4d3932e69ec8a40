import { useEffect, useState } from "react";
import { useBetweenPresses } from "../../ui/gestures/useBetweenPresses";

/** Kitchen timers count minutes: to draw them anew each second would only tire the device. */
const STEP_MS = 30_000;

/** A line that becomes late takes more room: it waits for who is pressing below it. */
export function useBoardClock(serverLeadMs: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return useBetweenPresses(now) + serverLeadMs;
}
