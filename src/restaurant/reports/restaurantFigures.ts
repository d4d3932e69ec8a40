import type { RestaurantShift } from "../account/cashShift";
import type { RestaurantAnalyticsSummary, RestaurantMultiSiteSummary } from "./restaurantSummaries";

/** What the till's page knows besides the orders. All of it comes when somebody asks. */
export interface RestaurantFigures {
  /** Undefined until it was read; `null` where there has never been one. */
  shift: RestaurantShift | null | undefined;
  isShiftBusy: boolean;
  analytics: RestaurantAnalyticsSummary | undefined;
  isSummingUp: boolean;
  sites: RestaurantMultiSiteSummary | undefined;
  isComparing: boolean;
}

export const noFigures: RestaurantFigures = {
  shift: undefined,
  isShiftBusy: false,
  analytics: undefined,
  isSummingUp: false,
  sites: undefined,
  isComparing: false,
};

/** Where the shell keeps them. */
export interface FiguresStore {
  getState(): RestaurantFigures;
  setState(figures: Partial<RestaurantFigures>): void;
}
