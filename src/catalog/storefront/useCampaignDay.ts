import { useEffect, useState } from "react";
import { getColombianNoon, readWallClock } from "../../core/rules/wallClock";

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/**
 * Returns the time by which campaigns are evaluated: their days are the store's own, also for buyers in another country.
 * It changes when a new day begins, for those who have the catalog open at midnight.
 */
export function useCampaignDay(hasCampaigns: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!hasCampaigns) return;
    const passedMs = (readWallClock(new Date(now), "America/Bogota").getTime() % DAY_MS) + (now % MINUTE_MS);
    const nextDay = now - passedMs + DAY_MS + 1_000;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(1_000, nextDay - Date.now()));
    return () => clearTimeout(timer);
  }, [hasCampaigns, now]);
  return getColombianNoon(new Date(now)).getTime();
}
