import type { ConnectorParcelState } from "../../src/shipping/center/shippingTexts";
import type { Envios99PreShipmentRequest } from "../../src/shipping/guides/preShipmentRequest";
import type { PlainRecord } from "../firestore/values";

/** The aggregator 99Envios, through which stores send with many carriers. */
export interface Carriers {
  /**
   * Refuses a wrong password. Returns what is shown to 99Envios for the account from then on, which is stored
   * encrypted.
   */
  openAccount(email: string, password: string): Promise<string>;
  /** Returns what each carrier asks for a parcel. The request is an `Envios99QuoteRequest` that nobody has checked. */
  quoteParcel(quoteRequest: PlainRecord, access: string): Promise<ParcelQuotes>;
  /** Lists where buyers can fetch a parcel in a city. */
  listPickupOffices(carrier: string, cityDane: string): Promise<PickupOffices>;
  /** Makes a guide, or begins to. It costs money, so it is asked for only once. `parcel` says more about its order. */
  createGuide(request: Envios99PreShipmentRequest, parcel: ParcelOrder, access: string): Promise<GuideAnswer>;
  /** Returns what has become of a guide that was queued. */
  findGuide(jobId: string, access: string): Promise<GuideAnswer>;
  /** Tells whether there is such a guide. One that was cancelled counts as gone, since nobody pays for it. */
  hasGuide(guideNumber: string, access: string): Promise<boolean>;
  findParcelState(guideNumber: string, access: string): Promise<ShipmentState>;
  getLabel(guideNumber: string, access: string): Promise<GuideLabel>;
}

/** The carriers' offers for a parcel. The chosen one is saved with its order. */
export type ParcelQuotes = {
  /** These three say that the prices are real. With any others, the guide counts as a trial. */
  mode: "real-backend";
  realRequest: true;
  dryRun: false;
  /** The id by which 99Envios knows the answer. */
  rawProviderRef: string;
  /** The request as it came. */
  request: PlainRecord;
  quotes: CarrierQuote[];
};

/** What one carrier offers. Amounts are in pesos. */
export type CarrierQuote = {
  id: string;
  /** The carrier's name for people. `carrierBrands` has the logos of those that are known. */
  carrierName: string;
  /** The carrier's name for 99Envios, which the request for a guide repeats. */
  transportadora: { pais: string; nombre: string };
  serviceName: string;
  estimatedPrice: number;
  /** The parts of the price. Those that aren't known are 0. */
  priceBreakdown: PriceBreakdown;
  /** How long the parcel takes, in words. */
  estimatedDelivery: string;
  /** How many parcels in a hundred arrive, if known. */
  effectiveness?: number;
  /** The time until which the price counts, as an ISO text. */
  expiresAt: string;
};

export type PriceBreakdown = {
  freight: number;
  /** For collecting the money at the buyer's door. */
  cashOnDelivery: number;
  /** For the declared value. */
  declaredSurcharge: number;
  returnInsurance: number;
  internalCommission: number;
  total: number;
};

export type PickupOffices = {
  status: "ready" | "no_offices" | "carrier_not_supported" | "contract_pending";
  offices: PickupOffice[];
};

export type PickupOffice = {
  officeId: string;
  /** The code by which the carrier finds the office. */
  operationalCode: string;
  name: string;
  address: string;
  /** When the office is open, in words. */
  schedule?: string;
  /** False where the carrier keeps no parcels for buyers. */
  pickupEnabled: boolean;
};

/** A parcel that needs a guide. */
export interface ParcelOrder {
  /** The email address of the account that pays. */
  accountEmail: string;
  /** The carrier's names, as its quote has them in `transportadora` and `carrierName`. */
  carrierKey: string;
  carrierName: string;
  orderNumber: string;
  recipient: { name: string; document: string; phone: string; address: string; cityCode: string; city: string };
  origin: { city: string };
  contents: string;
  observation: string;
  kg: number;
  declaredValue: number;
  isCollected: boolean;
  price: number;
}

export interface GuideAnswer {
  state: "created" | "queued" | "failed";
  guideNumber: string;
  /** The id of the job that makes a queued guide. */
  jobId: string;
}

/** The states of a parcel in the order in which it goes through them. The last one ends its way before the time. */
export type ShipmentState = "guide_created" | "in_transit" | "out_for_delivery" | "delivered" | "canceled";

export interface GuideLabel {
  /** The address of the file, which is there for a while. */
  downloadUrl: string;
  /** The file itself. Missing if only its address is known. */
  pdf?: Uint8Array;
}

/** The aggregators that stores open with an API key. `connectorRegistry` says which there are. */
export interface Connectors {
  /**
   * Refuses a key that the aggregator doesn't know. Returns what is shown to it for the account from then on, which is
   * stored encrypted.
   */
  openAccount(providerId: string, apiKey: string): Promise<string>;
  findParcelState(parcel: ConnectorParcel, access: string): Promise<ConnectorParcelState>;
  /** Refuses when it is too late for that. */
  cancelParcel(parcel: ConnectorParcel, access: string): Promise<void>;
  /** Returns the address of the label's PDF, which is there for a while. */
  getLabel(parcel: ConnectorParcel, access: string): Promise<string>;
}

export interface ConnectorParcel {
  /** The aggregator's id in `connectorRegistry`. */
  providerId: string;
  /** The id by which the aggregator knows the parcel. */
  shipmentId: string;
  order: PlainRecord;
}
