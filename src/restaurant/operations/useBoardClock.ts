import { useEffect, useState } from "react";

/** Kitchen timers count minutes: to draw them anew each second would only tire the device. */
const STEP_MS = 30_000;

export function useBoardClock(serverLeadMs: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return now + serverLeadMs;
}
