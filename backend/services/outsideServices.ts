import type { GatewayId } from "../../src/catalog/payments/paymentProviders";
import type { CatalogCheckout } from "../../src/core/backend/checkoutLaunchers";
import type { OutsideService } from "../../src/core/rules/outsideServices";
import type { CloudOcrReply } from "../../src/suppliers/invoiceScanner/cloudReading";
import type { PlainRecord } from "../firestore/values";
import type { ParcelOrder, ShipmentState } from "../shipping/shipments";

/**
 * What Quorvi asks of others, and no more than that. The local backend plays them all (`playServices.ts`), so that a shop can be tried
 * whole. A project has those whose real connection stands in `cloud/connectedServices.ts`. Whatever needs another one refuses, since a
 * made-up guide, payment or refund would be taken for a real one.
 *
 * Their answers take time: functions ask between two steps. A `ServiceError` is a refusal that people read; after any other error, nobody
 * knows whether what was asked for is done.
 */
export interface OutsideServices extends Record<OutsideService, unknown> {
  carriers: Carriers;
  connectors: PlayedWithin;
  gateways: Gateways;
  maps: Maps;
  marketplace: PlayedWithin;
  photoReader: PhotoReader;
  whatsapp: PlayedWithin;
}

/** The functions play it by themselves: what they ask has to be separated from that first. */
export type PlayedWithin = "played within the functions";

export interface Maps {
  /** Undefined for what names no street. */
  findAddress(address: string, near: MappedPlace & { address: string }): Promise<FoundAddress | undefined>;
  /** On its streets. */
  measureRouteKm(from: MappedPlace, to: MappedPlace): Promise<number>;
}

export interface MappedPlace {
  latitude: number;
  longitude: number;
}

export interface FoundAddress {
  point: MappedPlace;
  /** With the number of the house, and not only the street. */
  isExact: boolean;
}

export interface PhotoReader {
  /** All words of a photo, which lies at this path in the application's bucket. */
  readPhoto(path: string): Promise<CloudOcrReply>;
}

export interface Gateways {
  /** Refuses keys that the gateway doesn't know. */
  checkKeys(account: GatewayAccount): Promise<void>;
  /** What the buyer's page needs to pay there. Asked again, it is for the same payment. */
  openPayment(payment: GatewayPayment, account: GatewayAccount): Promise<CatalogCheckout>;
  /**
   * Takes no more money for what its buyer has given up, as far as the gateway can be told. It may have some already, and its notice comes
   * all the same.
   */
  closePayment(payment: GatewayPayment, account: GatewayAccount): Promise<void>;
  /** Gives the buyer all of the money back; asked again, no more than that. The store may have left the gateway since. */
  refund(payment: Pick<GatewayPayment, "sessionId" | "amount" | "currency">, account?: GatewayAccount): Promise<void>;
  /**
   * What a notice says. Anybody can have sent it: refuses one that isn't signed with the secret of the payment that it names. Gives its
   * answer at once, since the notice is read in the same change that it brings about.
   */
  readNotice(notice: ReceivedNotice, findSecret: (sessionId: string) => string): GatewayNotice;
}

export interface GatewayAccount {
  provider: GatewayId;
  environment: "sandbox" | "production";
  /** By their names in `paymentProviders`. */
  keys: Readonly<Record<string, string>>;
}

export interface GatewayPayment {
  /** How the gateway's notices name it. */
  sessionId: string;
  orderNumber: string;
  amount: number;
  currency: string;
  /** ISO. After it the goods are for others. */
  expiresAt: string;
  /** Where the buyer goes back to. */
  returnUrl: string;
}

export interface ReceivedNotice {
  provider: string;
  body: string;
  readHeader(name: string): string | undefined;
}

export type GatewayOutcome = "approved" | "declined" | "failed" | "cancelled" | "expired" | "refunded" | "chargeback";

export interface GatewayNotice {
  /** The same when the notice comes again. */
  id: string;
  sessionId: string;
  outcome: GatewayOutcome;
  amount: number;
  currency: string;
  /** What the gateway keeps. */
  feeAmount: number;
}

/** The aggregator 99Envios, through which stores send with many carriers. */
export interface Carriers {
  /** Refuses a wrong password. Gives what is shown for the account from then on; it is kept enciphered. */
  openAccount(email: string, password: string): Promise<string>;
  /** What each carrier asks for a parcel. Request and answer are as 99Envios has them. */
  quoteParcel(quoteRequest: PlainRecord, access: string): Promise<PlainRecord>;
  /** Where buyers can fetch a parcel in a city. */
  listPickupOffices(carrier: string, cityDane: string): Promise<PlainRecord>;
  /** Makes a guide, or begins to: it costs money, and is asked for once. */
  createGuide(parcel: ParcelOrder, access: string): Promise<GuideAnswer>;
  /** What became by now of one that was queued. */
  findGuide(jobId: string, access: string): Promise<GuideAnswer>;
  findParcelState(guideNumber: string, access: string): Promise<ShipmentState>;
  getLabel(guideNumber: string, access: string): Promise<GuideLabel>;
}

export interface GuideAnswer {
  state: "created" | "queued" | "failed";
  guideNumber: string;
  /** Of a queued one. */
  jobId: string;
}

export interface GuideLabel {
  /** Where the file is for a while. */
  downloadUrl: string;
  /** Missing where only the address is known. */
  pdf?: Uint8Array;
}
