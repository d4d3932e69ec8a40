import { type Fields, toFields } from "../../core/rules/cloudValues";
import { readCheckoutMethods } from "../payments/checkoutMethods";
import type { CatalogCheckoutMethod } from "../snapshot/snapshotRecord";

/** How buyers can order right now. A store that changes it doesn't publish its products anew. */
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

/** Null where the document says nothing of it: then what was published with the products holds. */
export function readLiveCheckoutSettings(indexDoc: Fields): CatalogLiveCheckoutSettings | null {
  if (!SETTINGS.some((name) => Object.hasOwn(indexDoc, name))) return null;
  return {
    paymentsEnabled: indexDoc.catalogCheckoutEnabled === true || indexDoc.catalogPaymentsEnabled === true,
    methods: readCheckoutMethods(indexDoc.catalogCheckoutMethods ?? toFields(indexDoc.settings).catalogCheckoutMethods),
    whatsappEnabled: indexDoc.catalogWhatsAppCheckoutEnabled !== false,
    pickupEnabled: indexDoc.catalogPickupEnabled !== false,
  };
}
