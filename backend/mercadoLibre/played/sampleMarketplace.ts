import type { Draft, RunChange } from "../../draft";
import { refuse } from "../../errors";
import { isRecord } from "../../exchange";
import { readNumber, readText } from "../../plainData";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import type {
  Marketplace,
  PurchaseCharges,
  SellerAccount,
  Listing as ShownListing,
  ListingPlace as ShownPlace,
} from "../../services/marketplace";
import { findPlace, takesStock } from "../listings";
import { chargeSeller } from "./charges";
import { changePlace, findListing, type Listing, type ListingPlace, listListings } from "./listings";
import { AUTHORIZATION_PATH, getItemPath, getPicturePath } from "./paths";
import { findPurchase, listPurchasesSince } from "./purchases";
import { findSeller, type Seller } from "./sellers";

interface Surroundings {
  change: RunChange;
  backendUrl: string;
  wantedOutcome: string;
}

/**
 * Creates the marketplace as the local backend simulates it, with pages for its sellers and buyers
 * (`marketplacePages.ts`). A test can want other reactions to new stock than the usual one: "divergent", "blocked" or
 * "pending".
 */
export function createSampleMarketplace({ change, backendUrl, wantedOutcome }: Surroundings): Marketplace {
  /** Answers for a seller, unless the line to Quorvi is cut. */
  const answerFor = <Answer>({ sellerId }: SellerAccount, answer: (draft: Draft, seller: Seller) => Answer) =>
    change((draft) => {
      const seller = findSeller(draft, sellerId);
      if (!seller || seller.isCutOff) throw new Error(`There is no line to the seller ${sellerId}.`);
      return answer(draft, seller);
    });
  const toPictureAddress = (picture: string) => picture && backendUrl + getPicturePath(picture);
  const showPlace = (listing: Listing, place: ListingPlace): ShownPlace => ({
    ...place,
    picture: toPictureAddress(place.picture),
    version: describeVersion(listing, place),
  });
  const showListing = (listing: Listing): ShownListing => ({
    ...listing,
    picture: toPictureAddress(listing.picture),
    places: listing.places.map((place) => showPlace(listing, place)),
  });

  return {
    getPermissionUrl: (attemptId) => `${backendUrl}${AUTHORIZATION_PATH}?state=${attemptId}`,
    takePermission: async (_store, answer) => answer.get("code") ?? "",
    // A seller's id is all that this marketplace asks for, so there is nothing to delete.
    forgetPermission: async () => {},
    readNotice: (notice) => readText(notice, "sellerId"),
    describeSeller: (account) => answerFor(account, (_draft, { nickname, warehouses }) => ({ nickname, warehouses })),
    getListingUrl: (itemId) => backendUrl + getItemPath(itemId),
    listListings: (account, { status, offset, limit }) =>
      answerFor(account, (draft) => {
        const found = listListings(draft, account.sellerId, status);
        return { listings: found.slice(offset, offset + limit).map(showListing), total: found.length };
      }),
    findListings: (account, itemIds) =>
      answerFor(account, (draft) =>
        itemIds
          .flatMap((id) => findListing(draft, id) ?? [])
          .filter(({ sellerId }) => sellerId === account.sellerId)
          .map(showListing),
      ),
    setUnits: (account, { itemId, variationId, version }, units) =>
      answerFor(account, (draft) => {
        const listing = findListing(draft, itemId);
        const place = listing && findPlace(listing, variationId);
        if (!listing || !place || !takesStock(listing) || wantedOutcome === "blocked") {
          throw refuse("Esta publicación no admite cambios de stock.");
        }
        if (describeVersion(listing, place) !== version) return "outdated";
        // One unit less than was sent, as if somebody were just buying it. If there are none, one more, as if a buyer had
        // given it up.
        const keep = (sent: number) => (wantedOutcome === "divergent" ? Math.abs(sent - 1) : sent);
        const kept = Object.entries(units).map(([id, sent]) => [id, keep(sent)]);
        const changed = { ...place, units: { ...place.units, ...Object.fromEntries(kept) } };
        changePlace(draft, listing, changed);
        return wantedOutcome === "pending" ? "unconfirmed" : showPlace(listing, changed);
      }),
    listPurchases: (account, since) =>
      answerFor(account, (draft) =>
        listPurchasesSince(draft, account.sellerId, since).map(({ sellerId, isPaidOut, ...purchase }) => ({
          ...purchase,
          charges: chargeSeller(purchase.price * purchase.quantity, isPaidOut),
        })),
      ),
    findCharges: (account, purchaseId) =>
      change((draft) => {
        const purchase = findPurchase(draft, purchaseId);
        if (!purchase) return chargeSampleOrder(draft, account, purchaseId);
        return chargeSeller(purchase.price * purchase.quantity, purchase.isPaidOut);
      }),
  };
}

const describeVersion = ({ soldQuantity }: Listing, { units, full }: ListingPlace): string =>
  JSON.stringify([soldQuantity, full, units]);

/**
 * Nobody bought the sample store's orders here. The first answer estimates what such an order brings, and the next one
 * has paid it out.
 */
function chargeSampleOrder(draft: Draft, { ownerUid }: SellerAccount, orderId: string): PurchaseCharges {
  const order = new PlainDocuments(draft, accountDataPath(ownerUid)).get("orders", orderId) ?? {};
  const known = isRecord(order.marketplace) ? order.marketplace : {};
  return chargeSeller(readNumber(order, "total"), readText(known, "netReceivableSource") !== "");
}
