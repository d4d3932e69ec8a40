import type { CatalogAnalyticsTracker } from "../../analytics/tracker";

/**
 * What buyers do with their cart, for the store's figures. The code that counts comes after the page: until then the steps
 * wait for it.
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
