import type { MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import { firstText } from "../../../core/rules/text";

/** Something on the marketplace that can use a row's stock: a variation, or a listing without variations. */
export interface ListingLinkTarget {
  key: string;
  itemId: string;
  /** The id of the variation. Empty for a listing without variations. */
  variationId: string;
  label: string;
  detail: string;
  thumbnail: string;
  /** What distinguishes it from the others: the name of the variation or the title of the listing. */
  name: string;
  skus: string[];
}

/**
 * Lists the possible targets for the rows of a product. If the marketplace sells its variants as separate listings,
 * other listings are included too.
 */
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

/** Lists the targets in these listings, without those that are linked to another product. */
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
