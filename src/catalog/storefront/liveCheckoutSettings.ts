import { type Fields, toFields } from "../../core/rules/cloudValues";
import { readCheckoutMethods } from "../payments/checkoutMethods";
import type { CatalogCheckoutMethod } from "../snapshot/snapshotRecord";

/** How buyers can order right now. A store can change it without publishing its products again. */
export interface CatalogLiveCheckoutSettings {
  paymentsEnabled: boolean;
  methods: CatalogCheckoutMethod[];
  whatsappEnabled: boolean;
  pickupEnabled: boolean;
}

const SETTINGS = [
  "catalogPaymentsEnabled",
  "catalogCheckoutEnabled",
  "catalogWhatsAppCheckoutEnabled",
  "catalogPickupEnabled",
];

/** Returns null if the document has none of these settings. Then those that were published with the products apply. */
export function readLiveCheckoutSettings(indexDoc: Fields): CatalogLiveCheckoutSettings | null {
  if (!SETTINGS.some((name) => Object.hasOwn(indexDoc, name))) return null;
  return {
    paymentsEnabled: indexDoc.catalogCheckoutEnabled === true || indexDoc.catalogPaymentsEnabled === true,
    methods: readCheckoutMethods(indexDoc.catalogCheckoutMethods ?? toFields(indexDoc.settings).catalogCheckoutMethods),
    whatsappEnabled: indexDoc.catalogWhatsAppCheckoutEnabled !== false,
    pickupEnabled: indexDoc.catalogPickupEnabled !== false,
  };
}
