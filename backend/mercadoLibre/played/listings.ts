/*
 * Builds the marketplace's listings, and reads and changes them in one table keyed by listing id.
 * publishListing only returns a listing and leaves storing it to the caller, while changePlace
 * writes to the draft. Stock is held in a listing's places, which are told apart by variationId.
 */
import type { Draft, RowReader } from "../../draft";
import type { ListingPlace as ShownPlace, Warehouse } from "../../services/marketplace";
import { toNumberId } from "./numberIds";
import type { OfferedGoods } from "./offeredGoods";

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

/** The units of a listing, or of one of its variations. The picture is named, without its address. */
export type ListingPlace = Omit<ShownPlace, "version">;

export const LISTING_TABLE = "marketplace-listings";

export const findListing = (reader: RowReader, id: string): Listing | undefined =>
  reader.get<Listing>(LISTING_TABLE, id);

export function listListings(reader: RowReader, sellerId: string, status: string): Listing[] {
  // Spreading an empty status adds nothing, so "" finds the seller's listings in every state.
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
    // Gives 2 to 10 units, the same on each run: position 3 and index 1 make 24, 24 % 9 is 6, so
    // each warehouse gets 8.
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

/**
 * Writes the whole listing from the given copy, so an outdated copy would undo earlier changes. If
 * no place has the variationId, the places stay as they were, but `sold` is still added.
 */
export function changePlace(draft: Draft, listing: Listing, changed: ListingPlace, sold = 0): void {
  const places = listing.places.map((place) => (place.variationId === changed.variationId ? changed : place));
  draft.set(LISTING_TABLE, listing.id, { ...listing, places, soldQuantity: listing.soldQuantity + sold });
}
