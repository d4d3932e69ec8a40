/*
 * Turns a store's raw fields into the flags, reasons, address and text lines that describe its
 * online store. The configuration is normalised first, and readiness is judged separately from the
 * same fields.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import { getPremiumStoreReadiness } from "../../store-design/platformReview/readiness";
import { normalizePremiumStoreConfig } from "../../store-design/storeConfig";
import { buildPremiumStoreUrl } from "../../store-design/storeLinks";

/** Summarises how far the designed online store is, as a text that Quorvi's staff can copy and send to each other. */
export function summarizeOnlineStore(store: Fields) {
  const config = normalizePremiumStoreConfig(store.premiumStoreConfig, store);
  const { reasons, noindex } = getPremiumStoreReadiness(store, { skipProductCount: true });
  const name = firstText(store.name, store.storeName) || "Tienda";
  // A configured slug wins. Otherwise it is made from the name, so "La Luna" gives "la-luna", and
  // a nameless store gets the slug of "tienda".
  const slug = config.slug || normalizeStoreSlug(firstText(store.name, store.storeName) || "tienda");
  const address = buildPremiumStoreUrl(slug);
  const say = (isTrue: boolean) => (isTrue ? "si" : "no");
  // The test fixes the number and order of these lines.
  const lines = [
    `Tienda: ${name}`,
    `Slug: ${slug}`,
    `Estado: ${config.premiumStoreApproval.status}`,
    `Publicado: ${say(config.published)}`,
    `Noindex: ${say(noindex)}`,
    `Preview: ${address}`,
  ];
  return { isEnabled: config.enabled, reasons, noindex, address, lines };
}
