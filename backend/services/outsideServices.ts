import type { GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { OutsideService } from "../../src/core/rules/outsideServices";
import type { ChosenTemplate } from "../../src/integrations/whatsapp/whatsappPreferences";
import type { WhatsappEmbeddedSignup, WhatsappMessageTemplate } from "../../src/integrations/whatsapp/whatsappRecords";
import type { CloudOcrReply } from "../../src/suppliers/invoiceScanner/cloudReading";
import type { PlainRecord } from "../firestore/values";
import type { StorePlace } from "../storePlace";
import type { Carriers, Connectors } from "./carriers";

/**
 * The services of others that Quorvi uses, with nothing more than it needs of them. The local backend simulates them
 * all (`playServices.ts`), so that a whole shop can be tried. A project has those that are really connected in
 * `cloud/connectedServices.ts`. Functions that need another one refuse, since an invented guide, payment or refund
 * would be taken for a real one.
 *
 * Services take time to answer, so functions ask them between two steps. A `ServiceError` is a refusal whose text
 * people read. After any other error, nobody knows whether the service has done what it was asked for.
 */
export interface OutsideServices extends Record<OutsideService, unknown> {
  carriers: Carriers;
  connectors: Connectors;
  gateways: Gateways;
  maps: Maps;
  marketplace: Marketplace;
  photoReader: PhotoReader;
  whatsapp: Whatsapp;
}

export interface Maps {
  /** Returns undefined for a text that names no street. */
  findAddress(address: string, near: MappedPlace & { address: string }): Promise<FoundAddress | undefined>;
  /** Measures the way along the streets. */
  measureRouteKm(from: MappedPlace, to: MappedPlace): Promise<number>;
}

export interface MappedPlace {
  latitude: number;
  longitude: number;
}

export interface FoundAddress {
  point: MappedPlace;
  /** True if the house was found by its number, and not only the street. */
  isExact: boolean;
}

export interface PhotoReader {
  /** Reads all words of a photo, which is at this path in the application's bucket. */
  readPhoto(path: string): Promise<CloudOcrReply>;
}

export interface Gateways {
  /** Refuses keys that the gateway doesn't know. */
  checkKeys(account: GatewayAccount): Promise<void>;
  /** Returns what the buyer's page needs to pay there. If it is called again, it is for the same payment. */
  openPayment(payment: GatewayPayment, account: GatewayAccount): Promise<CatalogCheckout>;
  /**
   * Tells the gateway to take no more money for a payment that its buyer has given up, as far as it can be told. It may
   * have taken some already, and its notice comes all the same.
   */
  closePayment(payment: GatewayPayment, account: GatewayAccount): Promise<void>;
  /**
   * Gives all of the money back to the buyer. If it is called again, no more than that is given back. The store may
   * have left the gateway in the meantime.
   */
  refund(payment: Pick<GatewayPayment, "sessionId" | "amount" | "currency">, account?: GatewayAccount): Promise<void>;
  /**
   * Reads a notice. Anybody can have sent it, so one that isn't signed with the secret of the payment that it names is
   * refused. Returns its result at once and not as a promise, since the notice is read in the same change that it leads
   * to.
   */
  readNotice(notice: ReceivedNotice, findSecret: (sessionId: string) => string): GatewayNotice;
}

export interface GatewayAccount {
  provider: GatewayId;
  environment: "sandbox" | "production";
  /** The store's keys, by their names in `paymentProviders`. */
  keys: Readonly<Record<string, string>>;
}

export interface GatewayPayment {
  /** The id by which the gateway's notices name the payment. */
  sessionId: string;
  orderNumber: string;
  amount: number;
  currency: string;
  /** The time after which others can buy the goods, as an ISO text. */
  expiresAt: string;
  /** The page to which the buyer returns. */
  returnUrl: string;
}

export interface ReceivedNotice {
  provider: string;
  body: string;
  readHeader(name: string): string | undefined;
}

export type GatewayOutcome = "approved" | "declined" | "failed" | "cancelled" | "expired" | "refunded" | "chargeback";

export interface GatewayNotice {
  /** The notice's id. It is the same when the notice comes again. */
  id: string;
  sessionId: string;
  outcome: GatewayOutcome;
  amount: number;
  currency: string;
  /** The amount that the gateway keeps. */
  feeAmount: number;
}

/**
 * Meta, which sends a store's notices from the store's own number at WhatsApp. It refuses as "UNAVAILABLE" what can be
 * asked again a little later, and for the reason `PERMISSION_LOST` (`../whatsapp/connections.ts`) what comes with a
 * token that isn't accepted any more.
 */
export interface Whatsapp {
  /** The application by which Quorvi asks stores for their number, in Meta's own window. */
  signup: Pick<WhatsappEmbeddedSignup, "appId" | "configurationId">;
  /** Exchanges the code from that window for a token. A code works once, and only for the number that was chosen. */
  openAccount(code: string, chosen: WhatsappNumber): Promise<{ account: WhatsappAccount; token: string }>;
  findAccount(access: WhatsappAccess): Promise<WhatsappAccount>;
  sendMessage(message: WhatsappMessage, access: WhatsappAccess): Promise<void>;
  /** Gives the token back. Nobody can write with it from then on. */
  returnToken(access: WhatsappAccess): Promise<void>;
}

/** A number, by its ids at Meta. */
export interface WhatsappNumber {
  wabaId: string;
  phoneNumberId: string;
}

export interface WhatsappAccess extends WhatsappNumber {
  token: string;
}

export interface WhatsappAccount extends WhatsappNumber {
  /** The name that customers see. */
  name: string;
  /** Only digits, with the country's code. */
  phone: string;
  qualityRating: string;
  /** True if Meta reports what becomes of each message. */
  webhookSubscribed: boolean;
  templates: WhatsappMessageTemplate[];
}

export interface WhatsappMessage {
  /** The phone number: only digits, with the country's code. */
  to: string;
  template: ChosenTemplate;
  /** What the template's gaps are filled with, in their order. */
  parameters: readonly string[];
}

/**
 * Mercado Libre, where stores sell from accounts of their own. The connection itself keeps what a seller's permission
 * consists of, since that is renewed all the time.
 */
export interface Marketplace {
  /**
   * Returns the address of the page that asks a seller for permission. It sends them on to `PERMISSION_PATH` of
   * `../mercadoLibre/marketplaceCalls.ts`, with their answer and with this id as `state`.
   */
  getPermissionUrl(attemptId: string): string;
  /** Returns the id of the seller who came back with this answer. Empty if they refused. */
  takePermission(store: StorePlace, answer: URLSearchParams): Promise<string>;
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
   * Lists all that was bought or paid out since then, in this order. Some of it may have come before. Its times are ISO
   * texts in UTC.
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
