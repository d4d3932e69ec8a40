import type { MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import { firstText } from "../../../core/rules/text";

/** A place on the marketplace that can follow a row's stock: a variation, or a listing without any. */
export interface ListingLinkTarget {
  key: string;
  itemId: string;
  /** Empty for a listing without variations. */
  variationId: string;
  label: string;
  detail: string;
  thumbnail: string;
  /** What tells it from the others: the variation's name, or the listing's title. */
  name: string;
  skus: string[];
}

/** Where the rows of a product can go. Variants that the marketplace sells as listings of their own take one each. */
export function listMappingTargets(
  listing: MercadoLibreListing,
  knownListings: readonly MercadoLibreListing[],
  { rowCount, editedProductId }: { rowCount: number; editedProductId: string },
): ListingLinkTarget[] {
  if (isTaken(listing, editedProductId)) return [];
  if (listing.variations.length > 0 || rowCount <= 1) return listListingLinkTargets([listing], editedProductId);
  const others = knownListings.filter(({ id, variations }) => id !== listing.id && variations.length === 0);
  return listListingLinkTargets([listing, ...others], editedProductId);
}

/** All places of these listings, without those that another product has. */
export function listListingLinkTargets(
  listings: readonly MercadoLibreListing[],
  editedProductId: string,
): ListingLinkTarget[] {
  return listings
    .filter((listing) => !isTaken(listing, editedProductId))
    .flatMap((listing) => {
      const { id: itemId, title, thumbnail, sellerSkus, variations } = listing;
      if (variations.length === 0) {
        const base = { itemId, variationId: "", label: title, name: title, thumbnail, skus: sellerSkus };
        return [{ ...base, key: `${itemId}:__base__`, detail: describe(itemId, sellerSkus[0]) }];
      }
      return variations.map(({ id, name, sellerSku, thumbnail: ownThumbnail }) => ({
        key: `${itemId}:${id}`,
        itemId,
        variationId: id,
        label: `${title} - ${name}`,
        detail: describe(itemId, sellerSku),
        thumbnail: firstText(ownThumbnail, thumbnail),
        name,
        skus: [sellerSku],
      }));
    });
}

const isTaken = ({ linked, linkedProductId }: MercadoLibreListing, editedProductId: string): boolean =>
  linked && linkedProductId !== editedProductId;

const describe = (itemId: string, sku: string | undefined): string => `${itemId} - ${sku ? `SKU ${sku}` : "Sin SKU"}`;
