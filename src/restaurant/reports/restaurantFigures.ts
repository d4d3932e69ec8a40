import type { RestaurantShift } from "../account/cashShift";
import type { RestaurantAnalyticsSummary, RestaurantMultiSiteSummary } from "./restaurantSummaries";

/** Figures on the till's page, besides the orders. They are read when somebody asks. */
export interface RestaurantFigures {
  /** Undefined until the shift was read; `null` if there has never been one. */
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

/** The shell's store for the figures. */
export interface FiguresStore {
  getState(): RestaurantFigures;
  setState(figures: Partial<RestaurantFigures>): void;
}
