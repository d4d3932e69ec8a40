import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** The store's own tags at the networks where it advertises. Empty where it has none. */
export interface CatalogMarketingIntegrations {
  googleAdsTagId: string;
  googleAdsConversionLabel: string;
  metaPixelId: string;
  tiktokPixelId: string;
}

/**
 * The networks give shops a whole piece of code to paste: what identifies the shop is taken out of it, and nothing else is
 * stored. Takes those settings, or the store's or catalog's record that holds them.
 */
export function normalizeCatalogMarketingIntegrations(source: unknown): CatalogMarketingIntegrations {
  const fields = toFields(source);
  const held = fields.catalogMarketingIntegrations ?? toFields(fields.settings).catalogMarketingIntegrations;
  const { googleAdsTagId, googleAdsConversionLabel, metaPixelId, tiktokPixelId } = toFields(held ?? fields);
  return {
    googleAdsTagId: parseGoogleAdsTagId(toText(googleAdsTagId)),
    googleAdsConversionLabel: parseGoogleAdsConversionLabel(toText(googleAdsConversionLabel)),
    metaPixelId: parseMetaPixelId(toText(metaPixelId)),
    tiktokPixelId: parseTikTokPixelId(toText(tiktokPixelId)),
  };
}

/** Whether there is anything to ask a buyer's leave for. */
export function hasCatalogMarketingIntegrations(source: unknown): boolean {
  const { googleAdsTagId, metaPixelId, tiktokPixelId } = normalizeCatalogMarketingIntegrations(source);
  return Boolean(googleAdsTagId || metaPixelId || tiktokPixelId);
}

function parseGoogleAdsTagId(pasted: string): string {
  return /\bAW-\d{5,20}\b/i.exec(pasted)?.[0].toUpperCase() ?? "";
}

/** It follows the tag: "AW-123456789/AbC-D_efG". */
function parseGoogleAdsConversionLabel(pasted: string): string {
  const label = /AW-\d{5,20}\/([\w-]{3,100})/i.exec(pasted)?.[1] ?? pasted.trim();
  return /^[\w-]{3,100}$/.test(label) ? label : "";
}

function parseMetaPixelId(pasted: string): string {
  const [, id] = /\bfbq\s*\(\s*["']init["']\s*,\s*["'](\d{5,32})["']/.exec(pasted) ?? [];
  return id ?? /\b\d{5,32}\b/.exec(pasted)?.[0] ?? "";
}

function parseTikTokPixelId(pasted: string): string {
  const id = /\bttq\.load\s*\(\s*["']([a-z\d]{8,40})["']/i.exec(pasted)?.[1] ?? pasted.trim();
  return /^[a-z\d]{8,40}$/i.test(id) ? id : "";
}
