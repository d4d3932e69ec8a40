import { createSampleGateways } from "../catalogPayments/played/sampleGateways";
import type { RunChange } from "../draft";
import { samplePhotoReader } from "../invoiceScans/played/samplePhotoReader";
import { createSampleMarketplace } from "../mercadoLibre/played/sampleMarketplace";
import { createStreetMap } from "../restaurantDelivery/played/streetMap";
import { createSampleCarriers } from "../shipping/played/sampleCarriers";
import { createSampleConnectors } from "../shipping/played/sampleConnectors";
import { createSampleWhatsapp } from "../whatsapp/played/sampleWhatsapp";
import type { OutsideServices } from "./outsideServices";

interface Play {
  /** Runs a change of the backend's database, in which the services keep their data, too. */
  change: RunChange;
  /** The address at which people find the pages that replace the services' own. */
  backendUrl?: string;
  /** The answer that a test wants from a service this time, in the function's own words. */
  wantedOutcome?: string;
}

/** Creates all outside services, as the local backend simulates them. */
export const playServices = ({ change, backendUrl = "", wantedOutcome = "" }: Play): OutsideServices => ({
  carriers: createSampleCarriers({ change, backendUrl, wantedOutcome }),
  connectors: createSampleConnectors({ change, backendUrl }),
  gateways: createSampleGateways({ change, backendUrl, wantedOutcome }),
  maps: createStreetMap(wantedOutcome),
  marketplace: createSampleMarketplace({ change, backendUrl, wantedOutcome }),
  photoReader: samplePhotoReader,
  whatsapp: createSampleWhatsapp(change),
});
