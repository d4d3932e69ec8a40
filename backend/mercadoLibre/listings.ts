import type { Listing, ListingPlace } from "../services/marketplace";

type Units = Pick<ListingPlace, "units" | "full">;

export const countPlace = ({ units, full }: Units): number =>
  Object.values(units).reduce((sum, quantity) => sum + quantity, full);

export const countListing = ({ places }: { places: readonly Units[] }): number =>
  places.reduce((sum, place) => sum + countPlace(place), 0);

/** Returns undefined for a variation that doesn't exist. */
export const findPlace = <Place extends Pick<ListingPlace, "variationId">>(
  { places }: { places: readonly Place[] },
  variationId: string,
): Place | undefined => places.find((place) => place.variationId === variationId);

/**
 * Returns true when the listing's stock can be changed. The marketplace refuses that while it reviews a listing, and
 * after the listing has ended.
 */
export const takesStock = ({ status }: Pick<Listing, "status">): boolean => status === "active" || status === "paused";
