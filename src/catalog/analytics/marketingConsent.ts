import { sanitizePlainText } from "../../core/rules/text";
import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** Whether a buyer allows a store's advertising tags to measure the visit. No tag is loaded before they agree. */
export const CATALOG_MARKETING_CONSENT = { ACCEPTED: "accepted", DECLINED: "declined", UNSET: "unset" } as const;

export type CatalogMarketingConsent = (typeof CATALOG_MARKETING_CONSENT)[keyof typeof CATALOG_MARKETING_CONSENT];

const { ACCEPTED, DECLINED, UNSET } = CATALOG_MARKETING_CONSENT;

export function readCatalogMarketingConsent(catalogId: string): CatalogMarketingConsent {
  const stored = catalogId && readStored(getKey(catalogId));
  return stored === ACCEPTED || stored === DECLINED ? stored : UNSET;
}

/** Saves the buyer's answer. Each store has its own. */
export function writeCatalogMarketingConsent(catalogId: string, consent: CatalogMarketingConsent): void {
  if (!catalogId) return;
  if (consent === UNSET) removeStored(getKey(catalogId));
  else writeStored(getKey(catalogId), consent);
}

const getKey = (catalogId: string) => `quorvi:catalog-marketing-consent:v1:${sanitizePlainText(catalogId, 180)}`;
