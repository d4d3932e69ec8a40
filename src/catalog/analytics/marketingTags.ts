import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** The store's own tags at the networks where it advertises. An unused one is empty. */
export interface CatalogMarketingIntegrations {
  googleAdsTagId: string;
  googleAdsConversionLabel: string;
  metaPixelId: string;
  tiktokPixelId: string;
}

/**
 * Reads the tags. Networks give shops a whole piece of code to paste, from which only the ids are taken and stored.
 * Accepts the tags themselves, or the record of a store or a catalog that contains them.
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

/** Returns whether there are tags that need the buyer's consent. */
export function hasCatalogMarketingIntegrations(source: unknown): boolean {
  const { googleAdsTagId, metaPixelId, tiktokPixelId } = normalizeCatalogMarketingIntegrations(source);
  return Boolean(googleAdsTagId || metaPixelId || tiktokPixelId);
}

function parseGoogleAdsTagId(pasted: string): string {
  return /\bAW-\d{5,20}\b/i.exec(pasted)?.[0].toUpperCase() ?? "";
}

/** Finds the label, which follows the tag in "AW-123456789/AbC-D_efG". */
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
