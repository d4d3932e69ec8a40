import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { toPlainTextExcerpt } from "../../../core/rules/richText/plainTextExcerpt";
import { sanitizeImageSource } from "../../../core/rules/safeAddresses";
import { firstText, sanitizePlainText } from "../../../core/rules/text";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/** Who the store is, as its header, its covers and its footer say it. */
export type PremiumStorefrontBrand = ReturnType<typeof buildPremiumStorefrontBrand>;

type NamedStore = Partial<Pick<StorefrontCatalog, "storeName" | "storeLogo" | "about">>;

/** What the store hasn't said of its online store is as in its catalog. */
export function buildPremiumStorefrontBrand(store: NamedStore, { brand, hero }: PremiumStoreConfig) {
  const name = sanitizePlainText(firstText(brand.name, store.storeName, "Tienda Quorvi"), 90);
  const { colors } = brand;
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
