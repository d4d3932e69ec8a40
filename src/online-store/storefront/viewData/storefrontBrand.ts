/*
 * Builds the one set of texts, pictures and colours that presents a store, from its design
 * settings and its catalog. Texts are cleaned and cut to a length, picture addresses pass through
 * `sanitizeImageSource`, and colours, contacts and button labels are taken from the settings as
 * they are.
 */
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { toPlainTextExcerpt } from "../../../core/rules/richText/plainTextExcerpt";
import { sanitizeImageSource } from "../../../core/rules/safeAddresses";
import { firstText, sanitizePlainText } from "../../../core/rules/text";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/** The store's name, texts and pictures, as shown in its header, covers and footer. */
export type PremiumStorefrontBrand = ReturnType<typeof buildPremiumStorefrontBrand>;

/**
 * All fields are optional, so a store that lacks a name, logo or description can be passed too.
 */
type NamedStore = Partial<Pick<StorefrontCatalog, "storeName" | "storeLogo" | "about">>;

/** Combines the settings of the online store with its catalog, which fills what they leave out. */
export function buildPremiumStorefrontBrand(store: NamedStore, { brand, hero }: PremiumStoreConfig) {
  // The cover's title falls back on this name, so the last fallback here reaches the title as
  // well.
  const name = sanitizePlainText(firstText(brand.name, store.storeName, "Tienda Quorvi"), 90);
  const { colors } = brand;
  // For `description` the fallback is decided after cleaning: settings whose text is empty once
  // cleaned give way to the catalog's description. `heroSubtitle` turns to the slogan and then to
  // the description in the settings, not to the catalog's.
  return {
    name,
    slogan: sanitizePlainText(brand.slogan, 120),
    description: sanitizePlainText(brand.description, 260) || toPlainTextExcerpt(store.about?.description, 260),
    logoUrl: sanitizeImageSource(firstText(brand.logoUrl, store.storeLogo)),
    coverImageUrl: sanitizeImageSource(brand.coverImageUrl),
    coverImageFit: brand.coverImageFit,
    coverImageFocalPoint: brand.coverImageFocalPoint,
    primaryColor: brand.primaryColor,
    secondaryColor: brand.secondaryColor,
    accentColor: brand.accentColor,
    backgroundColor: colors.background,
    whatsapp: brand.whatsapp,
    contactEmail: brand.contactEmail,
    heroTitle: sanitizePlainText(firstText(hero.title, name), 120),
    heroSubtitle: sanitizePlainText(firstText(hero.subtitle, brand.slogan, brand.description), 220),
    ctaPrimaryLabel: hero.ctaPrimaryLabel,
    ctaSecondaryLabel: hero.ctaSecondaryLabel,
    showVerifiedBadge: hero.showVerifiedBadge,
    showStats: hero.showStats,
    heroLayout: hero.layout,
  };
}
