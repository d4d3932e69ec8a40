/*
 * Decides whether an online store may be public and explains what stands in the way. The checklist
 * judges the normalized configuration together with contact and product fields of the store
 * itself; readiness then combines its result with the switches for enabled and published, the slug
 * and pilot access. Both work from the values passed in and store nothing.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { isPremiumStorePilotStore } from "../pilotStores";
import { normalizePremiumStoreConfig } from "../storeConfig";

/** One point that is checked before an online store can be public. */
interface PremiumStoreChecklistItem {
  id: string;
  label: string;
  complete: boolean;
  /** True when the products weren't counted. This doesn't prevent the publication. */
  unknown?: boolean;
}

export interface PremiumStoreChecklist {
  items: PremiumStoreChecklistItem[];
  complete: boolean;
  /** The ids of the points that prevent the publication. */
  missing: string[];
  unknown: string[];
}

interface ChecklistOptions {
  visibleProductsCount?: number;
  /** True to accept a store whose products weren't counted. */
  skipProductCount?: boolean;
}

export function buildPremiumStoreChecklist(store: Fields, options: ChecklistOptions = {}): PremiumStoreChecklist {
  const { slug, brand, seo, publicOrdering, social } = normalizePremiumStoreConfig(store.premiumStoreConfig, store);
  const hasContact = firstText(store.catalogWhatsapp, store.whatsapp, store.phone, store.storePhone) !== "";
  // A network that is switched off passes without addresses; one that is switched on needs at
  // least one.
  const hasPosts =
    (!social.showTikTok || social.tiktokUrls.length > 0) && (!social.showInstagram || social.instagramUrls.length > 0);
  const items: PremiumStoreChecklistItem[] = [
    { id: "store_name", label: "Nombre de tienda", complete: firstText(store.name, store.storeName) !== "" },
    { id: "slug", label: "Slug premium", complete: slug !== "" },
    { id: "description", label: "Descripcion premium", complete: brand.description !== "" },
    { id: "contact", label: "Contacto o WhatsApp", complete: hasContact },
    { id: "seo_title", label: "SEO titulo", complete: seo.title !== "" },
    { id: "seo_description", label: "SEO descripcion", complete: seo.description !== "" },
    {
      id: "customer_form",
      label: "Formulario cliente configurado",
      complete: publicOrdering.requireCustomerFormBeforeWhatsApp,
    },
    { id: "visible_products", label: "Al menos 1 producto visible", ...judgeProducts(store, options) },
    { id: "social_urls", label: "URLs sociales validas si estan activas", complete: hasPosts },
  ];
  const listIds = (isListed: (item: PremiumStoreChecklistItem) => boolean) =>
    items.filter(isListed).map(({ id }) => id);
  // An incomplete point with an unknown result is left out here and listed separately, so it can't
  // make the checklist incomplete.
  const missing = listIds(({ complete, unknown }) => !complete && !unknown);
  return { items, complete: missing.length === 0, missing, unknown: listIds(({ unknown }) => unknown === true) };
}

/**
 * Takes the first count that isn't null or undefined, with the caller's count before the stored
 * ones. A 0 therefore stops the search: with a caller's 0 and a stored 12 the point is incomplete.
 * Without a finite number the count is unknown, or accepted when `skipProductCount` is set.
 */
function judgeProducts(store: Fields, { visibleProductsCount, skipProductCount = false }: ChecklistOptions) {
  const { catalogVisibleProductsCount, publicCatalogProductsCount, productCount } = store;
  const stored = visibleProductsCount ?? catalogVisibleProductsCount ?? publicCatalogProductsCount ?? productCount;
  const count = Number(stored ?? Number.NaN);
  if (Number.isFinite(count)) return { complete: count > 0, unknown: false };
  return { complete: skipProductCount, unknown: !skipProductCount };
}

/** Returns whether an online store may be public, and the reasons if it may not. */
export function getPremiumStoreReadiness(store: Fields, options: ChecklistOptions = {}) {
  const { enabled, published, slug } = normalizePremiumStoreConfig(store.premiumStoreConfig, store);
  // The caller's options come last and can turn the skipping off. An uncounted store is then
  // listed as unknown, but still isn't held up.
  const checklist = buildPremiumStoreChecklist(store, { skipProductCount: true, ...options });
  const hasPremiumAccess = isPremiumStorePilotStore(store);
  // Reasons add up instead of stopping at the first. An empty slug gives both "missing_slug" and
  // "incomplete_config", because the checklist has a point for it too.
  const reasons = [
    ...(enabled ? [] : ["premium_disabled"]),
    ...(hasPremiumAccess ? [] : ["pilot_only"]),
    ...(published ? [] : ["not_published"]),
    ...(slug ? [] : ["missing_slug"]),
    ...(checklist.complete ? [] : ["incomplete_config"]),
  ];
  const ok = reasons.length === 0;
  // For a store that may not be public, lacking pilot access decides the status, whatever other
  // reasons there are.
  const blockedStatus = hasPremiumAccess ? "blocked" : "pilot_only";
  return { ok, reasons, noindex: !ok, status: ok ? "published" : blockedStatus, checklist, hasPremiumAccess };
}
