import type { Draft, RowReader } from "../../draft";
import { toNumberId } from "./numberIds";
import type { OfferedGoods } from "./offeredGoods";

/** A place where a seller keeps goods. */
export interface Warehouse {
  id: string;
  description: string;
}

export interface Listing {
  id: string;
  sellerId: string;
  /** The listing's position among those of its seller. */
  position: number;
  title: string;
  status: OfferedGoods["status"];
  price: number;
  soldQuantity: number;
  picture: string;
  hasVariations: boolean;
  /** One place for each variation, or a single one. */
  places: ListingPlace[];
}

/** The units of a listing, or of one of its variations. */
export interface ListingPlace {
  /** The id of the variation. Empty for a listing without variations. */
  variationId: string;
  name: string;
  sku: string;
  picture: string;
  /** The seller's own units, by warehouse. */
  units: Record<string, number>;
  /** Units that the marketplace keeps and sends itself. Nobody else changes them. */
  full: number;
}

export const LISTING_TABLE = "marketplace-listings";

export const findListing = (reader: RowReader, id: string): Listing | undefined =>
  reader.get<Listing>(LISTING_TABLE, id);

export function listListings(reader: RowReader, sellerId: string, status: string): Listing[] {
  const wanted = { sellerId, ...(status && { status }) };
  return reader
    .find<Listing>(LISTING_TABLE, wanted)
    .map(([, listing]) => listing)
    .sort((a, b) => a.position - b.position);
}

export function publishListing({
  id,
  sellerId,
  position,
  goods,
  warehouses,
}: {
  id: string;
  sellerId: string;
  position: number;
  goods: OfferedGoods;
  warehouses: readonly Warehouse[];
}): Listing {
  const { title, status, price, picture, variations, full } = goods;
  const places = (variations.length > 0 ? variations : [goods]).map(({ name, sku, picture }, index): ListingPlace => {
    const units = 2 + ((position * 7 + index * 3) % 9);
    return {
      variationId: variations.length > 0 ? toNumberId(`${id}/${name}`) : "",
      name,
      sku,
      picture,
      full,
      units: Object.fromEntries(warehouses.map((warehouse) => [warehouse.id, status === "closed" ? 0 : units])),
    };
  });
  const hasVariations = variations.length > 0;
  const soldQuantity = (position * 13) % 40;
  return { id, sellerId, position, title, status, price, soldQuantity, picture, hasVariations, places };
}

export const countPlace = ({ units, full }: ListingPlace): number =>
  Object.values(units).reduce((sum, quantity) => sum + quantity, full);

export const countListing = ({ places }: Listing): number => places.reduce((sum, place) => sum + countPlace(place), 0);

/**
 * Returns true when the listing's stock can be changed. The marketplace refuses that while it reviews a listing, and
 * after the listing has ended.
 */
export const takesStock = ({ status }: Listing): boolean => status === "active" || status === "paused";

/** Returns undefined for a variation that doesn't exist. */
export const findPlace = ({ places }: Listing, variationId: string): ListingPlace | undefined =>
  places.find((place) => place.variationId === variationId);

export function changePlace(draft: Draft, listing: Listing, changed: ListingPlace, sold = 0): void {
  const places = listing.places.map((place) => (place.variationId === changed.variationId ? changed : place));
  draft.set(LISTING_TABLE, listing.id, { ...listing, places, soldQuantity: listing.soldQuantity + sold });
}
