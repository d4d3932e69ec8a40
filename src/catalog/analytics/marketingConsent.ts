import { sanitizePlainText } from "../../core/rules/text";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** Whether a buyer lets a store's advertising tags measure the visit. Until they say so, none is loaded. */
export const CATALOG_MARKETING_CONSENT = { ACCEPTED: "accepted", DECLINED: "declined", UNSET: "unset" } as const;

export type CatalogMarketingConsent = (typeof CATALOG_MARKETING_CONSENT)[keyof typeof CATALOG_MARKETING_CONSENT];

const { ACCEPTED, DECLINED, UNSET } = CATALOG_MARKETING_CONSENT;

export function readCatalogMarketingConsent(catalogId: string): CatalogMarketingConsent {
  const stored = catalogId && readStored(getKey(catalogId));
  return stored === ACCEPTED || stored === DECLINED ? stored : UNSET;
}

/** Each store asks for itself. */
export function writeCatalogMarketingConsent(catalogId: string, consent: CatalogMarketingConsent): void {
  if (!catalogId) return;
  if (consent === UNSET) removeStored(getKey(catalogId));
  else writeStored(getKey(catalogId), consent);
}

const getKey = (catalogId: string) => `quorvi:catalog-marketing-consent:v1:${sanitizePlainText(catalogId, 180)}`;
