import { compareTexts } from "../../../src/core/rules/text";
import type { Draft, RowReader } from "../../draft";
import { refuse } from "../../errors";
import type { Purchase as ShownPurchase, Warehouse } from "../../services/marketplace";
import { countPlace, findPlace } from "../listings";
import { changePlace, findListing, type ListingPlace } from "./listings";
import { findSeller } from "./sellers";

export interface Purchase extends Omit<ShownPurchase, "charges"> {
  sellerId: string;
  /** True when the seller has received the money. */
  isPaidOut: boolean;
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
    throw refuse("Esta publicación no tiene tantas unidades a la venta.");
  }
  const { left, sent } = takeUnits(place, quantity, findSeller(draft, listing.sellerId)?.warehouses ?? []);
  changePlace(draft, listing, left, quantity);
  const id = `2000${draft.draw(6).readUIntBE(0, 6) % 10 ** 9}`;
  const { sellerId, price, title } = listing;
  const purchase: Purchase = {
    id,
    sellerId,
    itemId,
    variationId,
    title,
    quantity,
    price,
    buyerName: BUYERS[Number(id) % BUYERS.length] ?? "",
    sent,
    createdAt: draft.now,
    changedAt: draft.now,
    isPaidOut: false,
  };
  draft.set(PURCHASE_TABLE, id, purchase);
  return purchase;
}

/**
 * Takes the units that a buyer gets: first those that the marketplace keeps itself, then those of the seller's
 * warehouses in their order.
 */
function takeUnits(
  place: ListingPlace,
  quantity: number,
  warehouses: readonly Warehouse[],
): { left: ListingPlace } & Pick<Purchase, "sent"> {
  let wanted = quantity;
  const take = (there: number) => {
    const taken = Math.min(there, wanted);
    wanted -= taken;
    return taken;
  };
  const full = place.full - take(place.full);
  // The warehouses' own order counts, not that of the record's keys: JavaScript sorts keys that look like small numbers
  // first.
  const taken = warehouses.map(({ id }) => {
    const there = place.units[id] ?? 0;
    return { id, there, units: take(there) };
  });
  return {
    left: { ...place, full, units: Object.fromEntries(taken.map(({ id, there, units }) => [id, there - units])) },
    sent: Object.fromEntries(taken.map(({ id, units }) => [id, units])),
  };
}

/** Pays the seller, after the buyer has received the goods. */
export function payOut(draft: Draft, id: string): void {
  const purchase = draft.get<Purchase>(PURCHASE_TABLE, id);
  if (purchase) draft.set(PURCHASE_TABLE, id, { ...purchase, isPaidOut: true, changedAt: draft.now });
}

export const listPurchases = (reader: RowReader, sellerId: string): Purchase[] =>
  reader
    .findPage<Purchase>(PURCHASE_TABLE, { sellerId }, { newestBy: "createdAt", limit: MOST_PURCHASES })
    .map(([, purchase]) => purchase);

export const findPurchase = (reader: RowReader, id: string): Purchase | undefined =>
  reader.get<Purchase>(PURCHASE_TABLE, id);

/** Lists the purchases that were made or paid out since then, in this order. */
export const listPurchasesSince = (reader: RowReader, sellerId: string, since: string): Purchase[] =>
  reader
    .find<Purchase>(PURCHASE_TABLE, { sellerId })
    .map(([, purchase]) => purchase)
    .filter(({ changedAt }) => changedAt >= since)
    .sort((one, other) => compareTexts(one.changedAt, other.changedAt));
