import type { OutsideService } from "../../src/core/rules/outsideServices";
import type { CloudOcrReply } from "../../src/suppliers/invoiceScanner/cloudReading";
import type { Carriers, Connectors } from "./carriers";
import type { Gateways } from "./gateways";
import type { Marketplace } from "./marketplace";
import type { Whatsapp } from "./whatsapp";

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
