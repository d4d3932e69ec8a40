import type { Draft, RowReader } from "../../draft";
import { ServiceError } from "../../errors";
import { changePlace, countPlace, findListing, findPlace, type ListingPlace } from "./listings";

/** Somebody has bought on the marketplace, and paid there. */
export interface Purchase {
  id: string;
  sellerId: string;
  itemId: string;
  variationId: string;
  title: string;
  quantity: number;
  price: number;
  buyerName: string;
  createdAt: string;
  /** The seller has the money. */
  isPaidOut: boolean;
  /** Quorvi hasn't heard of it as it stands now. */
  isNews: boolean;
}

export const PURCHASE_TABLE = "marketplace-purchases";
const BUYERS = ["Óscar Pineda", "Liliana Duarte", "Jairo Montes", "Marcela Ríos"];
const MOST_PURCHASES = 20;

export function buyListing(
  draft: Draft,
  { itemId, variationId, quantity }: Pick<Purchase, "itemId" | "variationId" | "quantity">,
): Purchase {
  const listing = findListing(draft, itemId);
  const place = listing && findPlace(listing, variationId);
  const isForSale = listing?.status === "active" && place !== undefined && Number.isInteger(quantity) && quantity > 0;
  if (!isForSale || countPlace(place) < quantity) {
    throw new ServiceError("FAILED_PRECONDITION", "Esta publicación no tiene tantas unidades a la venta.");
  }
  changePlace(draft, listing, takeUnits(place, quantity), quantity);
  const id = `2000${draft.draw(6).readUIntBE(0, 6) % 10 ** 9}`;
  const { sellerId, price, title } = listing;
  const purchase: Purchase = {
    ...{ id, sellerId, itemId, variationId, title, quantity, price },
    buyerName: BUYERS[Number(id) % BUYERS.length] ?? "",
    createdAt: draft.now,
    isPaidOut: false,
    isNews: true,
  };
  draft.set(PURCHASE_TABLE, id, purchase);
  return purchase;
}

/** The marketplace sends its own units first. */
function takeUnits(place: ListingPlace, quantity: number): ListingPlace {
  let left = quantity;
  const take = (there: number) => {
    const taken = Math.min(there, left);
    left -= taken;
    return there - taken;
  };
  const full = take(place.full);
  return {
    ...place,
    full,
    units: Object.fromEntries(Object.entries(place.units).map(([id, units]) => [id, take(units)])),
  };
}

/** The buyer has the goods, and the seller gets the money. */
export function payOut(draft: Draft, id: string): void {
  const purchase = draft.get<Purchase>(PURCHASE_TABLE, id);
  if (purchase) draft.set(PURCHASE_TABLE, id, { ...purchase, isPaidOut: true, isNews: true });
}

export const findUntoldPurchase = (reader: RowReader, sellerId: string): Purchase | undefined =>
  reader.findPage<Purchase>(PURCHASE_TABLE, { sellerId, isNews: true }, { oldestBy: "createdAt", limit: 1 })[0]?.[1];

export const listPurchases = (reader: RowReader, sellerId: string): Purchase[] =>
  reader
    .findPage<Purchase>(PURCHASE_TABLE, { sellerId }, { newestBy: "createdAt", limit: MOST_PURCHASES })
    .map(([, purchase]) => purchase);
