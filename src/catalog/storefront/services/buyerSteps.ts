import type { CatalogAnalyticsTracker } from "../../analytics/tracker";

/**
 * Reports what buyers do with their cart, for the store's statistics. The code that counts is loaded after the page.
 * Until then the steps are collected here.
 */
type BuyerStep = Parameters<CatalogAnalyticsTracker["track"]>;

const waiting: BuyerStep[] = [];
let tracker: Pick<CatalogAnalyticsTracker, "track"> | undefined;

export function countBuyerStep(...step: BuyerStep): void {
  if (tracker) tracker.track(...step);
  else waiting.push(step);
}

export function followBuyerSteps(next: NonNullable<typeof tracker>): () => void {
  tracker = next;
  for (const step of waiting.splice(0)) next.track(...step);
  return () => {
    if (tracker === next) tracker = undefined;
  };
}
