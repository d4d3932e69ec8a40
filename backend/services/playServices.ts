import { createSampleGateways } from "../catalogPayments/sampleGateways";
import { samplePhotoReader } from "../invoiceScans/samplePhotoReader";
import { createStreetMap } from "../restaurantDelivery/streetMap";
import type { OutsideServices } from "./outsideServices";

interface Play {
  /** Where people find the pages that stand in for the services' own. */
  backendUrl?: string;
  /** What a test wants a service to answer this time, in the function's own words. */
  wantedOutcome?: string;
}

/** All services, as the local backend plays them. */
export const playServices = ({ backendUrl = "", wantedOutcome = "" }: Play = {}): OutsideServices => ({
  carriers: "played within the functions",
  gateways: createSampleGateways(backendUrl, wantedOutcome),
  maps: createStreetMap(wantedOutcome),
  marketplace: "played within the functions",
  photoReader: samplePhotoReader,
  whatsapp: "played within the functions",
});
