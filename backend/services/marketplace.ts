import type { PlainRecord } from "../firestore/values";
import type { StorePlace } from "../storePlace";

/**
 * Mercado Libre, where stores sell from accounts of their own. The connection itself keeps what a seller's permission
 * consists of, since that is renewed all the time. It does so encrypted, in a table of `../deletion/belongings.ts`,
 * which is deleted with the store.
 */
export interface Marketplace {
  /**
   * Returns the address of the page that asks a seller for permission. It sends them on to `PERMISSION_PATH` of
   * `../mercadoLibre/marketplaceCalls.ts`, with their answer and with this id as `state`.
   */
  getPermissionUrl(attemptId: string): string;
  /** Returns the id of the seller who came back with this answer. Empty if they refused. */
  takePermission(store: StorePlace, answer: URLSearchParams): Promise<string>;
  /** Deletes what is kept of a permission, since the store leaves the account. */
  forgetPermission(account: SellerAccount): Promise<void>;
  /** Returns the id of the seller for whom a notice says that something is new. Anybody can have sent it. */
  readNotice(notice: PlainRecord): string;
  describeSeller(account: SellerAccount): Promise<SellerDescription>;
  /** Returns the address at which buyers see a listing. */
  getListingUrl(itemId: string): string;
  /** Lists a part of what the seller has published. An empty status stands for any. */
  listListings(
    account: SellerAccount,
    part: { status: string; offset: number; limit: number },
  ): Promise<{ listings: Listing[]; total: number }>;
  /** Finds some of the seller's listings, and leaves out what isn't theirs. */
  findListings(account: SellerAccount, itemIds: readonly string[]): Promise<Listing[]>;
  /**
   * Sets how many units of a listing's place are in these warehouses, and returns what the place has then. Sets nothing
   * if the place has changed since it was read ("outdated"), as by a purchase. "unconfirmed" means that the marketplace
   * has taken the numbers and doesn't show them yet.
   */
  setUnits(
    account: SellerAccount,
    place: { itemId: string; variationId: string; version: string },
    units: Readonly<Record<string, number>>,
  ): Promise<ListingPlace | "outdated" | "unconfirmed">;
  /**
   * Lists all that was bought or paid out since then, in this order. Nobody asks again for what is missing. So a list
   * that lags behind has to begin earlier: what has come before changes nothing. Its times are ISO texts in UTC.
   */
  listPurchases(account: SellerAccount, since: string): Promise<Purchase[]>;
  /** Returns what the marketplace keeps of a purchase. `sellerId` is empty if the store has left the account since. */
  findCharges(account: SellerAccount, purchaseId: string): Promise<PurchaseCharges>;
}

/** A seller's account, and the store for which they gave permission. */
export interface SellerAccount extends StorePlace {
  sellerId: string;
}

export interface SellerDescription {
  nickname: string;
  warehouses: Warehouse[];
}

/** A place where a seller keeps goods. */
export interface Warehouse {
  id: string;
  description: string;
}

export interface Listing {
  id: string;
  title: string;
  /** "active", "paused", "under_review", "closed", or whatever else the marketplace calls it. */
  status: string;
  price: number;
  soldQuantity: number;
  /** The address of the picture. Empty if there is none. */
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
  units: Readonly<Record<string, number>>;
  /** Units that the marketplace keeps and sends itself. Nobody else changes them. */
  full: number;
  /** Stands for this state of the place. It is another one after each purchase. */
  version: string;
}

/** What somebody has bought and paid for on the marketplace. */
export interface Purchase {
  id: string;
  itemId: string;
  variationId: string;
  title: string;
  quantity: number;
  price: number;
  buyerName: string;
  /** The units that left each of the seller's warehouses. The marketplace sent the others from its own. */
  sent: Readonly<Record<string, number>>;
  createdAt: string;
  /** When it was bought or, later, paid out. */
  changedAt: string;
  charges: PurchaseCharges;
}

/** What the marketplace keeps of a purchase's money. */
export interface PurchaseCharges {
  commission: number;
  shipping: number;
  withheldTaxes: number;
  /** True when the seller has received the money. Until then, the charges are an estimate. */
  isPaidOut: boolean;
}
