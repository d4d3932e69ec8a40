import { createSampleGateways } from "../catalogPayments/sampleGateways";
import type { RunChange } from "../draft";
import { samplePhotoReader } from "../invoiceScans/samplePhotoReader";
import { createStreetMap } from "../restaurantDelivery/streetMap";
import { createSampleCarriers } from "../shipping/sampleCarriers";
import type { OutsideServices } from "./outsideServices";

interface Play {
  /** What services keep, they keep among the backend's own rows. */
  change: RunChange;
  /** Where people find the pages that stand in for the services' own. */
  backendUrl?: string;
  /** What a test wants a service to answer this time, in the function's own words. */
  wantedOutcome?: string;
}

/** All services, as the local backend plays them. */
export const playServices = ({ change, backendUrl = "", wantedOutcome = "" }: Play): OutsideServices => ({
  carriers: createSampleCarriers({ change, backendUrl, wantedOutcome }),
  connectors: "played within the functions",
  gateways: createSampleGateways({ change, backendUrl, wantedOutcome }),
  maps: createStreetMap(wantedOutcome),
  marketplace: "played within the functions",
  photoReader: samplePhotoReader,
  whatsapp: "played within the functions",
});
