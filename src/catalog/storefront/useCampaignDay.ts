import { useEffect, useState } from "react";

/**
 * Returns the time by which campaigns are evaluated. It changes when a new day begins, for buyers who have the catalog
 * open at midnight.
 */
export function useCampaignDay(hasCampaigns: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!hasCampaigns) return;
    const nextDay = new Date(now);
    nextDay.setHours(24, 0, 1, 0);
    const timer = setTimeout(() => setNow(Date.now()), Math.max(1_000, nextDay.getTime() - Date.now()));
    return () => clearTimeout(timer);
  }, [hasCampaigns, now]);
  return now;
}
